import type { Room } from 'matrix-js-sdk';
import { type Json, record, text } from '../../base/json';
import { idExterno, nomeExibicao } from '../../irc/channelLinks';
import type { ChatSession } from '../ChatSession';
import { bridgedAuthor, isServiceAccount } from '../people/accounts';
import type { ChatLine } from '../records';
import { memberNick } from '../rooms/names';
import { WEBHOOK } from './message';
import { isForOthers } from './privateReplies';

/** Who says a message: the bridge and the services also write in the name of others. */
export function authorOf(room: Room, sender: string, content: Json): Pick<ChatLine, 'sender' | 'senderName'> {
  const bridged = bridgedAuthor(sender, content, room.myUserId);
  if (bridged) return { sender: idExterno(bridged), senderName: nomeExibicao(bridged) };
  const integration = isServiceAccount(sender, room.myUserId) && text(record(content[WEBHOOK]).name);
  return { sender, senderName: integration || (sender && memberNick(room, sender)) };
}

/** Whether the user isn't to see this: it is for others, or said over the bridge by somebody whom the user blocked. */
export function isUnseen(session: ChatSession, sender: string, content: Json): boolean {
  const bridged = bridgedAuthor(sender, content, session.userId);
  return isForOthers(session, sender, content) || (!!bridged && session.hasBlocked(idExterno(bridged)));
}
