import { useMemo } from 'react';
import type { AppContext } from '../../app/context';
import { ehSalaExterna } from '../../session/rooms/externalRooms';
import { usePolled } from '../../ui/usePolled';

const POLLED = 8;
const POLL_MS = 30_000;

/** The channels with people in their call. Each one polled costs a request, so only the first of `roomIds` are. */
export function useLiveChannels({ api }: AppContext, roomIds: string[]): ReadonlySet<string> {
  const polled = roomIds
    .filter((id) => !ehSalaExterna(id))
    .slice(0, POLLED)
    .join(' ');
  const ask = async () => {
    const rooms = polled.split(' ');
    const calls = await Promise.all(rooms.map((room) => api.callParticipants(room).catch(() => [])));
    return rooms.filter((_, index) => calls[index]!.length);
  };
  const { value } = usePolled(ask, POLL_MS, undefined, polled || false);
  return useMemo(() => new Set(polled ? value : []), [polled, value]);
}
