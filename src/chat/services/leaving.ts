/*
 * Works out which warning a user gets before losing a conversation, and carries out the loss once
 * they agree. The question depends on the kind of room and on whether the user is still in it, and
 * it is left out where nothing would be lost. The typed commands use the same questions as the
 * menu.
 */
import type { ChatSession } from '../../session/ChatSession';
import type { RoomEntry } from '../../session/records';
import { parseInput } from '../../text/commands';
import { isSure } from '../../ui/ask';
import { placeOf } from '../leftTexts';
import type { LocalCommand } from './composerContext';

/**
 * Returns an empty string for a channel that isn't invite-only, which leaveQuestion takes as no
 * need to ask.
 */
function lostByLeaving(session: ChatSession, { id, kind }: RoomEntry): string {
  if (kind === 'dm') return 'As mensagens de vocês somem para você e não voltam.';
  if (kind === 'group') return 'As mensagens somem para você, e você não consegue voltar por conta própria.';
  return session.modeFlags(id).i ? 'O canal é só para convidados: para voltar, você vai precisar de um convite.' : '';
}

/** What to confirm before the user leaves a room, or closes one that they are out of; none if they can come back. */
export function leaveQuestion(session: ChatSession, room: RoomEntry) {
  const { left } = room;
  // A room already left gives `false` here when the user can return, so closing it needs no
  // question.
  const text = left ? !left.canReturn && 'A conversa some da sua lista e não volta.' : lostByLeaving(session, room);
  const confirm = left ? 'Fechar' : 'Sair';
  return text ? { title: `${left ? 'Fechar ' : 'Sair d'}${placeOf(room)}?`, text, confirm } : undefined;
}

export const CLEARING = {
  title: 'Limpar a conversa?',
  text: 'As mensagens de até agora somem para você, em todos os seus aparelhos. As outras pessoas continuam vendo.',
  confirm: 'Limpar',
};

/** Lets "/part" and "/clear" ask what the menu asks before it does the same. */
export const losingLine: LocalCommand = ({ app: { session }, roomId, text, setText, outbox }) => {
  const room = session.room(roomId);
  if (!room || room.partner) return undefined;
  const { kind } = parseInput(text);
  const question = kind === 'part' ? leaveQuestion(session, room) : kind === 'clear' && CLEARING;
  if (!question) return undefined;
  const act = async () => {
    if (!(await isSure(question))) return;
    const done = await outbox.run(
      () => (kind === 'part' ? session.leaveRoom(roomId) : session.clear(roomId)),
      'não deu certo',
    );
    // The question and the request take time, so the field is emptied only if it still holds the
    // same command; anything typed meanwhile stays.
    if (done) setText((now) => (now === text ? '' : now));
  };
  return { open: () => void act() };
};
