import { MatrixEvent, UNSTABLE_MSC4140_DELAYED_EVENTS } from 'matrix-js-sdk';
import { DAY, MINUTE } from '../../base/calendar';
import { type Json, list, number, record, text } from '../../base/json';
import { keptWith } from '../../base/keptWith';
import type { ScheduledMessage } from '../../notify/agenda';
import { refuseLinks } from '../account/restrictions';
import type { ChatSession } from '../ChatSession';
import { requireCrypto } from '../channel/channelSettings';
import { lockedMessage } from '../lines/message';
import { engineOf } from '../matrixInternals';
import { members } from '../members';
import { readyToSend } from '../rooms/arrival';
import { replyTo, sentId } from './messageActions';
import { openedEvent } from './openedEvent';

const SOONEST_MS = 30_000;
const LATEST_MS = 30 * DAY;

const requestsOf = keptWith((_: ChatSession) => ({
  /** For when messages were scheduled whose request got no answer, by room and text. */
  unanswered: new Map<string, number>(),
  /** The ids that the user knows of, from an answer or the list. */
  known: new Set<string>(),
}));

/** Messages that the homeserver sends later, also while the app is closed (MSC4140). */
export const scheduled = members({
  /**
   * Gives the id by which the message can be cancelled. A retry after a lost answer replaces what the first attempt
   * scheduled all the same.
   */
  async scheduleMessage(roomId: string, at: number, typed: string, answered?: string): Promise<string> {
    const delay = Math.round(at - this.serverNow());
    const body = typed.trim();
    if (!body) throw new Error('escreva a mensagem');
    refuseLinks(this, body);
    if (delay < SOONEST_MS) throw new Error('agende para daqui a pelo menos 1 minuto');
    if (delay > LATEST_MS) throw new Error('no máximo 30 dias para frente');
    if (!(await canSchedule(this))) throw new Error('Este servidor não envia mensagens agendadas.');
    const content = { msgtype: 'm.text', body, ...(answered && replyTo(await sentId(this, roomId, answered))) };
    const event = new MatrixEvent({ type: 'm.room.message', room_id: roomId, content });
    await readyToSend(this, roomId);
    if (this.partnerLeft(roomId)) await this.askBack(roomId);
    if (this.isEncrypted(roomId)) await encrypt(this, event);
    const { unanswered, known } = requestsOf(this);
    const key = `${roomId} ${body}`;
    const earlier = unanswered.get(key);
    if (earlier) await cancelAttempt(this, roomId, body, earlier);
    unanswered.set(key, at);
    const { delay_id } = await this.client._unstable_sendDelayedEvent(
      roomId,
      { delay },
      null,
      event.getWireType() as never,
      event.getWireContent() as never,
    );
    unanswered.delete(key);
    known.add(delay_id);
    return delay_id;
  },

  /** The user's scheduled messages of one room, or of all, the next one first. */
  async scheduledMessages(roomId?: string): Promise<ScheduledMessage[]> {
    const messages = await readAll(this, roomId);
    for (const { id } of messages) requestsOf(this).known.add(id);
    return messages;
  },

  async cancelScheduled(delayId: string): Promise<void> {
    await this.client._unstable_cancelScheduledDelayedEvent(delayId);
  },
});

/** Feature detection: homeservers have delayed events (MSC4140) switched off by default. */
const canSchedule = ({ client }: ChatSession): Promise<boolean> =>
  client.doesServerSupportUnstableFeature(UNSTABLE_MSC4140_DELAYED_EVENTS);

/**
 * The delay counts from when the server got the request, so its message may be due a little later than `at`. The same
 * text may also have been scheduled twice on purpose: what the user knows of stays.
 */
async function cancelAttempt(session: ChatSession, roomId: string, body: string, at: number): Promise<void> {
  const scheduled = await readAll(session, roomId);
  const { known } = requestsOf(session);
  const attempts = scheduled.filter((one) => one.text === body && Math.abs(one.at - at) < MINUTE && !known.has(one.id));
  for (const { id } of attempts) await session.cancelScheduled(id);
}

/** The Matrix library sends delayed events unencrypted, so they are encrypted here. */
async function encrypt(session: ChatSession, event: MatrixEvent): Promise<void> {
  requireCrypto(session);
  const room = session.client.getRoom(event.getRoomId())!;
  await engineOf(session.client)!.encryptEvent(event, room);
}

async function readAll(session: ChatSession, roomId?: string): Promise<ScheduledMessage[]> {
  if (!(await canSchedule(session))) return [];
  const events = (await scheduledEvents(session)).filter(({ room_id }) => !roomId || room_id === roomId);
  const messages = await Promise.all(events.map((event) => readScheduled(session, event)));
  return messages.sort((a, b) => a.at - b.at);
}

async function scheduledEvents({ client }: ChatSession): Promise<Json[]> {
  const events: Json[] = [];
  let from: string | undefined;
  do {
    const page = record(await client._unstable_getDelayedEvents('scheduled', undefined, from));
    // Servers that follow an earlier draft name the list otherwise.
    events.push(...list(page.scheduled ?? page.delayed_events).map(record));
    from = text(page.next_batch) || undefined;
  } while (from);
  return events;
}

async function readScheduled(session: ChatSession, delayed: Json): Promise<ScheduledMessage> {
  const [id, roomId, since] = [text(delayed.delay_id), text(delayed.room_id), number(delayed.running_since)];
  const event = await openedEvent(session.client, {
    type: text(delayed.type),
    content: record(delayed.content),
    sender: session.userId,
    // Made up: the crypto module refuses anything that doesn't look like an event id.
    event_id: `$${id}`,
    room_id: roomId,
    origin_server_ts: since,
  });
  const { locked, content } = session.lineEvent(event);
  return {
    id,
    at: since + number(delayed.delay),
    text: locked ? lockedMessage(locked).body! : text(content.body),
    roomId,
    replyTo: text(record(record(content['m.relates_to'])['m.in_reply_to']).event_id) || undefined,
  };
}
