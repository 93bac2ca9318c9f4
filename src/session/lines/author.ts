import type { Room } from 'matrix-js-sdk';
import { type Json, record, text } from '../../base/json';
import { idExterno, nomeExibicao } from '../../irc/channelLinks';
import type { ChatSession } from '../ChatSession';
import { bridgedAuthor, isServiceAccount } from '../people/accounts';
import type { ChatLine } from '../records';
import { memberNick } from '../rooms/names';
import type { LineEvent } from './lineEvent';
import type { LineRoom } from './lineRoom';
import { WEBHOOK } from './message';
import { isForOthers } from './privateReplies';

/** Who says a message: the bridge and the services also write in the name of others. */
export function authorOf(room: Room, sender: string, content: Json): Pick<ChatLine, 'sender' | 'senderName'> {
  const bridged = bridgedAuthor(sender, content, room.myUserId);
  if (bridged) return { sender: idExterno(bridged), senderName: nomeExibicao(bridged) };
  const integration = isServiceAccount(sender, room.myUserId) && text(record(content[WEBHOOK]).name);
  return { sender, senderName: integration || (sender && memberNick(room, sender)) };
}

type Message = Pick<LineEvent, 'sender' | 'content'>;

/**
 * Whether the user has blocked the author. The homeserver's ignore list holds back only later events, and knows nobody
 * behind the bridge. In a direct conversation the earlier messages stay: they may be wanted for a report.
 */
export function isFromBlocked(
  { sender, content }: Message,
  room: Pick<LineRoom, 'me' | 'hasBlocked' | 'isDirect'>,
): boolean {
  const bridged = bridgedAuthor(sender, content, room.me);
  return bridged ? room.hasBlocked(idExterno(bridged)) : room.hasBlocked(sender) && !room.isDirect();
}

/** Whether a message is hidden from the user: an app's private reply to others, or from somebody blocked. */
export const isUnseen = (session: ChatSession, roomId: string, message: Message): boolean =>
  isForOthers(session, message.sender, message.content) ||
  isFromBlocked(message, {
    me: session.userId,
    hasBlocked: (personId) => session.hasBlocked(personId),
    isDirect: () => session.dmMap().has(roomId),
  });
