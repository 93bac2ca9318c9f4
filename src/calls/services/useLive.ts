/*
 * Binds one live controller to a mounted component and renders from the controller's state.
 * Effects open and close the live, report whether it holds the stage, and give way to a call: the
 * controller is told of it, and the live's audio is started only while no call is on.
 */
import { useEffect, useMemo, useSyncExternalStore } from 'react';
import { LIVEKIT_URL } from '../../api/endpoints';
import type { AppContext } from '../../app/context';
import { addHolder } from '../../base/holders';
import { ignore } from '../../base/ignore';
import { startAudio, stopAudio } from '../../platform/calls/callMedia';
import type { SocialPost } from '../../social/posts';
import { useKept } from '../../ui/useKept';
import { isLive } from '../callState';
import type { LiveState } from '../live';
import { LiveController } from './LiveController';
import { phoneOf } from './Phone';
import { useCall } from './useCall';

export interface Live {
  ctl: LiveController;
  st: LiveState;
}

/**
 * Joins the post's live while the component is mounted. Unmounting leaves the live, but doesn't end it. Who comes back
 * has the same camera again: `front` counts only the first time.
 */
export function useLive(app: AppContext, { id, author }: SocialPost, front = true): Live & { open(): void } {
  const { api, session } = app;
  const { call } = phoneOf(app);
  const ctl = useMemo(() => new LiveController(api, LIVEKIT_URL), [api]);
  const st = useSyncExternalStore(ctl.subscribe, () => ctl.current);
  const isInCall = useCall(call, isLive);
  const [isFront] = useKept(session, `live front ${id}`, front);
  const facingMode = isFront ? 'user' : 'environment';

  // Another post, author or camera direction closes the live and opens it again on the same
  // controller.
  useEffect(() => {
    ignore(ctl.open(id, { author, facingMode }));
    return () => ignore(ctl.close(false));
  }, [ctl, id, author, facingMode]);

  // Reads the state when asked, so the effect needn't run again when the user enters or leaves the
  // stage.
  useEffect(() => addHolder(() => ctl.current.onStage), [ctl]);

  useEffect(() => {
    ignore(ctl.holdMic(isInCall));
    if (isInCall) return;
    ignore(startAudio());
    // This cleanup also runs when a call begins. It asks for the state of that moment, since
    // `isInCall` is still false here and stopping would silence the new call.
    return () => ignore(isLive(call.getState()) ? undefined : stopAudio());
  }, [ctl, call, isInCall]);

  return { ctl, st, open: () => ignore(ctl.open(id, { author, facingMode })) };
}
