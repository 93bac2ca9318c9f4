import type { AppContext } from '../../app/context';
import { ask } from '../../ui/ask';

type Gate = Pick<AppContext, 'session'>;

/** Private conversations are for friends and the network's services; what was opened once stays open. */
export function canOpenDmWith({ session }: Gate, userId: string): boolean {
  if (userId === session.userId) return false;
  return session.dmCheck(userId).ok || session.rooms().some((room) => room.dmUserId === userId && !room.dmRefused);
}

/** Whether to offer a conversation, be it after a friendship request. A bot would never accept one. */
export const offersDmWith = (app: Gate, userId: string): boolean =>
  canOpenDmWith(app, userId) || !app.session.isMachine(userId);

/** The conversation with a person; null when there may be none yet, after offering the friendship that it takes. */
export async function ensureDm(app: AppContext, userId: string, name: string): Promise<string | null> {
  const { session, api } = app;
  if (userId === session.userId) return null;
  // The other person may have accepted just now.
  if (!canOpenDmWith(app, userId)) await session.refreshFriends(api).catch(() => {});
  if (canOpenDmWith(app, userId)) return session.openDm(userId);

  const state = session.friendState(userId);
  if (state !== 'outgoing') {
    const [text, confirm] =
      state === 'incoming'
        ? [`${name} pediu a sua amizade. Aceite para conversar em particular.`, 'Aceitar pedido']
        : [
            `Para conversar em particular com ${name}, vocês precisam ser amigos. Quer enviar um pedido de amizade?`,
            'Enviar pedido',
          ];
    const wanted = await ask({ title: 'Conversa privada só entre amigos', text, confirm, cancel: 'Agora não' });
    if (wanted === null) return null;
    // Where the other has asked too, this accepts.
    await api.requestFriend(userId);
    await session.refreshFriends(api).catch(() => {});
    if (state === 'incoming' || canOpenDmWith(app, userId)) return session.openDm(userId);
  }
  await notice('Pedido de amizade enviado', `Quando ${name} aceitar, vocês podem conversar em particular.`);
  return null;
}

export async function openDmFor(app: AppContext, userId: string, name: string): Promise<void> {
  const roomId = await ensureDm(app, userId, name);
  if (roomId) app.nav.openRoom(roomId);
}

/** Tells something that only has to be read. */
export const notice = (title: string, message: string): Promise<unknown> =>
  ask({ title, text: message, confirm: 'OK', cancel: null });
