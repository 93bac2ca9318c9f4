import type { ChatSession } from '../../session/ChatSession';
import type { RoomEntry } from '../../session/records';
import { placeOf } from '../leftTexts';

function lostByLeaving(session: ChatSession, { id, kind }: RoomEntry): string {
  if (kind === 'dm') return 'As mensagens de vocês somem para você e não voltam.';
  if (kind === 'group') return 'As mensagens somem para você, e você não consegue voltar por conta própria.';
  return session.modeFlags(id).i ? 'O canal é só para convidados: para voltar, você vai precisar de um convite.' : '';
}

/** What to confirm before the user leaves a room, or closes one that they are out of; none if they can come back. */
export function leaveQuestion(session: ChatSession, room: RoomEntry) {
  const { left } = room;
  const text = left ? !left.canReturn && 'A conversa some da sua lista e não volta.' : lostByLeaving(session, room);
  const confirm = left ? 'Fechar' : 'Sair';
  return text ? { title: `${left ? 'Fechar ' : 'Sair d'}${placeOf(room)}?`, text, confirm } : undefined;
}
