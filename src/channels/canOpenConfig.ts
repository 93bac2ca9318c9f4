import type { AppContext } from '../app/context';

/** Settings are for those who may edit a registered channel or one of the network's own, and for global operators. */
export function canOpenConfig({ session }: Pick<AppContext, 'session'>, roomId: string): boolean {
  const room = session.room(roomId);
  if (room?.kind !== 'channel') return false;
  return session.oper || ((room.registered || room.system) && session.canEditChannel(roomId));
}
