import { EventStatus, MatrixError, type MatrixEvent, MatrixEventEvent } from 'matrix-js-sdk';
import { refusalOf } from '../../base/failures';
import { ignore } from '../../base/ignore';
import { type Json, number, text } from '../../base/json';
import { keptWith } from '../../base/keptWith';
import { within } from '../../base/promises';
import { untilText } from '../../channels/timedMutes';
import { bareReaction, replyFallback } from '../../text/conversation';
import { stripFormat } from '../../text/format';
import { localpart } from '../../text/nick';
import type { ChatSession } from '../ChatSession';
import { FORWARDED } from '../eventTypes';
import { notSent } from '../lines/serverLines';
import { members } from '../members';
import type { ChatLine } from '../records';
import { roomNameOf } from '../rooms/names';
import { txnIdOf } from '../rooms/roomEvents';
import { channelLabel } from '../rooms/roomState';

const DIRECT_TALK = 'uma conversa direta';
/** Timeout for a reply, an edit or a pin that waits until the message it refers to is sent. */
const SENDING_MS = 5000;

/** Events for which `sendText` got no answer, by room and text, so that a retry sends the same event. */
const unansweredOf = keptWith((_: ChatSession) => new Map<string, MatrixEvent>());

/** What people do with one line of a conversation. */
export const messageActions = members({
  /**
   * Replies to a line. When the server refuses the reply, its local echo is removed and this throws, so that the text
   * returns to the composer. After a network error it stays in the timeline as failed.
   */
  async reply(roomId: string, lineId: string, text: string, msgtype = 'm.text'): Promise<void> {
    const eventId = await sentId(this, roomId, lineId);
    const line = lineOf(this, roomId, eventId);
    const answer = this.colored(roomId, text);
    const content = {
      msgtype,
      body: line ? replyFallback(line.sender, stripFormat(line.body), answer) : answer,
      ...replyTo(eventId),
    };
    const txnId = this.client.makeTxnId();
    await send(this, roomId, content, txnId).catch((error) => {
      if (!(error instanceof MatrixError)) return tellUnsent(this, roomId, txnId, notSent(error));
      if (error.event) this.client.cancelPendingEvent(error.event);
      throw new Error(refusalOf(error, 'o servidor recusou'), { cause: error });
    });
  },

  /**
   * Sends a text from outside the room, where nobody would see its line fail: so this waits for the answer, and throws.
   * Idempotent: the same text after a lost answer is a retry of the same event.
   */
  async sendText(roomId: string, text: string): Promise<void> {
    const refusal = heldBack(this, roomId);
    if (refusal) throw new Error(refusal);
    const room = this.client.getRoom(roomId);
    const [unanswered, key, txnId] = [unansweredOf(this), `${roomId} ${text}`, this.client.makeTxnId()];
    const earlier = unanswered.get(key);
    unanswered.delete(key);
    const isAgain = earlier?.status === EventStatus.NOT_SENT;
    const isGone = earlier?.status === EventStatus.CANCELLED || earlier?.isRedacted();
    if (earlier && !isAgain && !isGone) return;
    const sending = isAgain
      ? this.client.resendEvent(earlier, room!)
      : send(this, roomId, { msgtype: 'm.text', body: this.colored(roomId, text) }, txnId);
    await sending.catch((error) => {
      const event = isAgain ? earlier : room?.getEventForTxnId(txnId);
      // Race: the sync has brought the event meanwhile, so it was sent.
      if (room && event?.status !== EventStatus.NOT_SENT) return;
      if (event && error instanceof MatrixError) this.client.cancelPendingEvent(event);
      else if (event) unanswered.set(key, event);
      throw error;
    });
  },

  /** Sends a copy of a message to each room, one after the other. Dormant: no screen forwards a message yet. */
  async forward(roomId: string, eventId: string, targetRoomIds: string[]): Promise<void> {
    const event = this.client.getRoom(roomId)?.findEventById(eventId);
    if (!event || event.isRedacted() || this.lineEvent(event).locked) throw new Error('mensagem não encontrada');
    const { 'm.relates_to': _, ...content } = event.getOriginalContent();
    const line = lineOf(this, roomId, eventId);
    if (line && content.msgtype !== 'm.audio') {
      content.body = line.body;
      delete content.format;
      delete content.formatted_body;
    }
    const sender = event.getSender() ?? '';
    content[FORWARDED] = {
      room_id: roomId,
      event_id: eventId,
      sender,
      sender_name: line?.senderName ?? localpart(sender),
      place: placeOf(this, roomId),
    };
    for (const target of targetRoomIds) await send(this, target, content);
  },

  /** Dormant: no screen edits a message yet. */
  async editMessage(roomId: string, eventId: string, body: string): Promise<void> {
    await send(this, roomId, {
      msgtype: 'm.text',
      body: `* ${body}`,
      'm.new_content': { msgtype: 'm.text', body },
      'm.relates_to': { rel_type: 'm.replace', event_id: await sentId(this, roomId, eventId) },
    });
  },

  canRemove(roomId: string, line: ChatLine): boolean {
    if (line.failed) return true;
    if (line.removed || line.pending || /^(local:|~)/.test(line.id)) return false;
    if (line.sender === this.userId) return true;
    const level = this.powerOf(roomId, this.userId);
    return level >= redactLevel(this, roomId) && level > this.powerOf(roomId, line.sender);
  },

  canRedactOthers(roomId: string, userId: string): boolean {
    return (userId === this.userId && this.oper) || this.powerOf(roomId, userId) >= redactLevel(this, roomId);
  },

  /**
   * Removes a message from the room. One that failed to send is only dropped here, unless the sync brings it after all,
   * because just the server's answer was lost.
   */
  async removeMessage(roomId: string, lineId: string): Promise<void> {
    const unsent = unsentOf(this, roomId, lineId);
    if (!unsent) {
      // The sync may have brought the line since somebody chose it.
      const id = lineId.startsWith('~') ? await sentId(this, roomId, lineId) : lineId;
      return void (await this.client.redactEvent(roomId, id));
    }
    const arrival = new Promise((resolve) => unsent.once(MatrixEventEvent.LocalEventIdReplaced, resolve));
    ignore(arrival.then(() => this.removeMessage(roomId, unsent.getId()!)));
    this.client.cancelPendingEvent(unsent);
  },

  /** Toggles the user's reaction on a line. Nothing happens while the line, or the reaction, is still being sent. */
  async react(roomId: string, eventId: string, key = '👍'): Promise<void> {
    if (/^(local:|~)/.test(eventId)) return;
    const mine = ownReactions(this, roomId, eventId, key);
    if (mine.some((id) => id.startsWith('~'))) return;
    const relation = { rel_type: 'm.annotation', event_id: eventId, key };
    if (mine.length) await Promise.all(mine.map((id) => this.client.redactEvent(roomId, id)));
    else await this.client.sendEvent(roomId, 'm.reaction' as never, { 'm.relates_to': relation } as never);
  },

  /**
   * Retries a failed message. It keeps its transaction id, because the server may have got it the first time
   * (idempotent).
   */
  resend(roomId: string, lineId: string): void {
    ignore(this.ext(roomId)?.resend?.(roomId, lineId));
    const room = this.client.getRoom(roomId);
    const event = unsentOf(this, roomId, lineId);
    if (!room || !event) return;
    this.client.resendEvent(event, room).catch((error) => tellUnsent(this, roomId, event.getTxnId()!, notSent(error)));
  },

  /** What a forwarded message calls the room that it comes from. */
  placeName(roomId: string): string {
    const room = this.client.getRoom(roomId);
    if (!room) return 'outra conversa';
    return channelLabel(room) || (this.dmMap().has(roomId) ? DIRECT_TALK : roomNameOf(room));
  },
});

export const lineOf = (session: ChatSession, roomId: string, eventId: string): ChatLine | undefined =>
  session.timeline(roomId).find((line) => line.id === eventId);

/** The user's reactions to a line with that key. There are two when two devices react at the same moment. */
function ownReactions(session: ChatSession, roomId: string, eventId: string, key: string): string[] {
  const isOne = (event: MatrixEvent) => {
    const relation = event.getType() === 'm.reaction' && event.getSender() === session.userId && event.getRelation();
    return (
      relation &&
      relation.event_id === eventId &&
      bareReaction(text(relation.key)) === bareReaction(key) &&
      !event.isRedacted()
    );
  };
  return session
    .eventsOf(session.client.getRoom(roomId)!)
    .filter(isOne)
    .map((event) => event.getId()!);
}

/** The event of a line that failed to send. */
const unsentOf = ({ echoes }: ChatSession, roomId: string, lineId: string): MatrixEvent | undefined =>
  [...(echoes.get(roomId) ?? [])].find((echo) => echo.getId() === lineId && echo.status === EventStatus.NOT_SENT);

/** The event relation that makes a message a reply. */
export const replyTo = (eventId: string): Json => ({ 'm.relates_to': { 'm.in_reply_to': { event_id: eventId } } });

/**
 * The server's event id for a line. `lineId` may be that of a local echo ("~…"): this waits until the message is sent,
 * and throws if it isn't.
 */
export async function sentId(
  session: ChatSession,
  roomId: string,
  lineId: string,
  refusal = 'a mensagem ainda não foi enviada',
): Promise<string> {
  const room = session.client.getRoom(roomId);
  if (!room || !lineId.startsWith('~')) return lineId;
  const event = session.eventsOf(room).find((one) => `~${roomId}:${txnIdOf(one)}` === lineId);
  if (event?.getId() === lineId && event.status !== EventStatus.NOT_SENT) {
    await within(SENDING_MS, new Promise((resolve) => event.once(MatrixEventEvent.LocalEventIdReplaced, resolve)));
  }
  const id = event?.getId() ?? lineId;
  if (id === lineId) throw new Error(refusal);
  return id;
}

/** How the refusal of `silenced` begins. */
export const SILENCED = 'você está silenciado neste canal';

/** Until when the user is silenced in the channel, as a refusal; empty when they aren't. */
export function silenced(session: ChatSession, roomId: string): string {
  const [until = 0, now] = [session.mutedUntil(roomId, session.userId), session.serverNow()];
  const isMuted = until > now && session.powerOf(roomId, session.userId) < session.levels(roomId).talk;
  return isMuted ? `${SILENCED} ${untilText(until, now)}` : '';
}

/** Why the channel takes no message of the user yet; empty when it does. */
export function heldBack(session: ChatSession, roomId: string): string {
  const seconds = session.slowWait(roomId);
  const wait = seconds > 0 ? `modo lento: espere ${seconds}s para mandar outra mensagem` : '';
  return silenced(session, roomId) || wait;
}

const send = (session: ChatSession, roomId: string, content: object, txnId?: string) =>
  session.client.sendMessage(roomId, content as never, txnId);

/** Tells why a line was not sent. Race: the sync may have brought it meanwhile, and then it was. */
function tellUnsent(session: ChatSession, roomId: string, txnId: string, text: string): void {
  const event = session.client.getRoom(roomId)?.getEventForTxnId(txnId);
  if (event?.status === EventStatus.NOT_SENT) session.sayOf(txnId, roomId, text);
}

/**
 * Sends a message with a local echo, and never throws: a failed one stays in the timeline to be retried, and a local
 * line below it tells why.
 */
export const sendLine = async (
  session: ChatSession,
  roomId: string,
  content: object,
  failure?: string,
): Promise<void> => {
  const txnId = session.client.makeTxnId();
  await send(session, roomId, content, txnId).catch((error) =>
    tellUnsent(session, roomId, txnId, notSent(error, failure)),
  );
};

/**
 * The power level for removing messages of others. In a direct conversation nobody may, though its creator has the
 * level.
 */
const redactLevel = (session: ChatSession, roomId: string): number =>
  session.dmMap().has(roomId) ? Number.POSITIVE_INFINITY : number(session.powerLevels(roomId).redact, 50);

function placeOf(session: ChatSession, roomId: string): string {
  const room = session.room(roomId);
  if (!room) return '';
  return { channel: `#${room.name}`, dm: DIRECT_TALK, group: room.name }[room.kind];
}
