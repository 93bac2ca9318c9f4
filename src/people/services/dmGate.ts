import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import { ask } from '../../ui/ask';

// Private conversations are for friends; bots answer everybody, and what was opened once stays open.

export const DM_NEEDS_FRIEND_TITLE = 'Conversa privada só entre amigos';

export const dmNeedsFriendText = (name: string): string =>
  `Para conversar em particular com ${name}, vocês precisam ser amigos. Quer enviar um pedido de amizade?`;

export function canOpenDmWith({ session }: Pick<AppContext, 'session'>, userId: string): boolean {
  if (session.isBot(userId)) return true;
  if (userId === session.userId) return false;
  return session.isFriend(userId) || session.rooms().some((room) => room.dmUserId === userId && !room.dmRefused);
}

export async function sendFriendRequest({ session, api }: AppContext, userId: string): Promise<void> {
  await api.requestFriend(userId);
  ignore(session.refreshFriends(api));
}

/** The conversation with a person; null when there may be none, after offering to ask for the friendship. */
export async function ensureDm(app: AppContext, userId: string, name: string): Promise<string | null> {
  const { session, api } = app;
  if (userId === session.userId) return null;
  // The other person may have accepted just now.
  if (!canOpenDmWith(app, userId)) await session.refreshFriends(api).catch(() => {});
  if (canOpenDmWith(app, userId)) return session.openDm(userId);
  const wanted = await ask({
    title: DM_NEEDS_FRIEND_TITLE,
    text: dmNeedsFriendText(name),
    confirm: 'Enviar pedido',
    cancel: 'Agora não',
  });
  if (wanted !== null) await sendFriendRequest(app, userId);
  return null;
}

export async function openDmFor(app: AppContext, userId: string, name: string): Promise<void> {
  const roomId = await ensureDm(app, userId, name);
  if (roomId) app.nav.openRoom(roomId);
}

/** Tells something that only has to be read. */
export const notice = (title: string, message: string): Promise<unknown> =>
  ask({ title, text: message, confirm: 'OK', cancel: null });
