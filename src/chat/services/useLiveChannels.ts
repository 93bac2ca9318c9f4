import { useEffect, useEffectEvent } from 'react';
import type { AppContext } from '../../app/context';
import { useAnswer } from '../../ui/useAnswer';

const POLLED = 8;
const POLL_MS = 30_000;
const NONE: ReadonlySet<string> = new Set();

/** The channels with people in their call, as far as they are among the first of `roomIds`. */
export function useLiveChannels({ api }: AppContext, roomIds: string[]): ReadonlySet<string> {
  const polled = roomIds.slice(0, POLLED).join(' ');
  const { value = NONE, load } = useAnswer(async () => {
    const rooms = polled.split(' ');
    const calls = await Promise.all(rooms.map((room) => api.callParticipants(room).catch(() => [])));
    return new Set(rooms.filter((_, index) => calls[index]!.length));
  }, polled);
  const again = useEffectEvent(load);
  useEffect(() => {
    if (!polled) return;
    const timer = setInterval(() => again(), POLL_MS);
    return () => clearInterval(timer);
  }, [polled]);
  return polled ? value : NONE;
}
