import type { AppContext } from '../../app/context';
import { ehSalaExterna } from '../../session/rooms/externalRooms';
import { useAnswer } from '../../ui/useAnswer';
import { useEvery } from '../../ui/useEvery';

const POLLED = 8;
const POLL_MS = 30_000;
const NONE: ReadonlySet<string> = new Set();

/** The channels with people in their call, as far as they are among the first of `roomIds`. */
export function useLiveChannels({ api }: AppContext, roomIds: string[]): ReadonlySet<string> {
  const polled = roomIds
    .filter((id) => !ehSalaExterna(id))
    .slice(0, POLLED)
    .join(' ');
  const { value = NONE, load } = useAnswer(async () => {
    const rooms = polled.split(' ');
    const calls = await Promise.all(rooms.map((room) => api.callParticipants(room).catch(() => [])));
    return new Set(rooms.filter((_, index) => calls[index]!.length));
  }, false);
  useEvery(POLL_MS, load, polled || false);
  return polled ? value : NONE;
}
