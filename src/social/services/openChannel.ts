import type { AppContext } from '../../app/context';

/** Opens a channel. For one that the user isn't in, the search has the way into it. */
export function openChannel({ session, nav }: AppContext, roomId: string, name?: string): void {
  if (session.room(roomId)) nav.openRoom(roomId);
  else nav.push({ k: 'search', typed: name });
}
