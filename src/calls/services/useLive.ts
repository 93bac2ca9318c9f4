import { useEffect, useMemo, useSyncExternalStore } from 'react';
import type { AppContext } from '../../app/context';
import { LIVEKIT_URL } from '../../app/endpoints';
import { ignore } from '../../base/ignore';
import { startAudio, stopAudio } from '../../platform/callMedia';
import type { SocialPost } from '../../social/posts';
import { isLive } from '../callState';
import type { LiveState } from '../live';
import { LiveController } from './LiveController';
import { useCall } from './useCall';

export interface Live {
  ctl: LiveController;
  st: LiveState;
}

/** The post's live, for as long as the screen shows. Leaving does not end it. */
export function useLive({ api, call }: AppContext, { id, author }: SocialPost): Live & { open(): void } {
  const ctl = useMemo(() => new LiveController(api, LIVEKIT_URL), [api]);
  const st = useSyncExternalStore(ctl.subscribe, () => ctl.current);
  const isInCall = useCall(call, isLive);

  useEffect(() => {
    ignore(ctl.open(id, { author }));
    return () => ignore(ctl.close(false));
  }, [ctl, id, author]);

  useEffect(() => {
    // What is said in a call is not for the live's audience.
    if (isInCall) return ignore(ctl.current.mic ? ctl.toggleMic() : undefined);
    ignore(startAudio());
    return () => ignore(isLive(call.getState()) ? undefined : stopAudio());
  }, [ctl, call, isInCall]);

  return { ctl, st, open: () => ignore(ctl.open(id, { author })) };
}
