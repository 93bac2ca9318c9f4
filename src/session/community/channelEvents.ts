/*
 * Schedules a channel's events, lists them, and records who goes. Events and answers are both room
 * events sent through `sendCommunity`, an answer pointing at its event by a reference relation.
 * Lists are built by reading them back with `communityEvents` and splitting them into upcoming and
 * past by the server's time. An answer is sent first and the personal reminder is adjusted after
 * it, so a failed reminder never undoes the answer.
 */
import { refusalOf } from '../../base/failures';
import {
  type AttendedEvent,
  CHANNEL_EVENT_TYPE,
  type ChannelEvent,
  EVENT_RSVP,
  type EventInput,
  eventReminderAt,
  eventReminderText,
  splitEvents,
  splitEventsRsvp,
  validateEvent,
} from '../../community/events';
import { refuseLinks } from '../account/restrictions';
import type { ChatSession } from '../ChatSession';
import { channelEventOf } from '../lines/community';
import { lineRoom } from '../lines/eventLine';
import { members } from '../members';
import { lineOf, sentId } from '../messages/messageActions';
import { fetchEvent } from '../messages/openedEvent';
import { hasLeft } from '../rooms/roomState';
import { type Depth, sendCommunity } from './communityEvents';

/** The `app_id` of reminders that belong to an attendance. */
const REMINDERS_APP = 'eventos';

interface Schedule<T> {
  upcoming: T[];
  past: T[];
}

export const channelEvents = members({
  /** Schedules an event, and gives its id. */
  async createChannelEvent(roomId: string, input: EventInput): Promise<string> {
    // Measured by the server's time, so a device with a wrong clock gets the same verdict.
    const error = validateEvent(input, this.serverNow());
    if (error) throw new Error(error);
    const { title, description, starts, ends, mode, link, place } = input;
    refuseLinks(this, title, description, link, place);
    // Optional fields are left out rather than sent empty, and the mode decides which one counts:
    // a "presencial" event given a link is sent without it.
    return sendCommunity(this, roomId, CHANNEL_EVENT_TYPE, {
      title: title.trim(),
      description: description.trim(),
      starts,
      ...(ends && { ends }),
      ...(mode && { mode }),
      ...(mode === 'online' && link && { link: link.trim() }),
      ...(mode === 'presencial' && place && { place: place.trim() }),
    });
  },

  /**
   * The channel's events; in an encrypted channel only recent ones, because to find more everything has to be
   * decrypted. `named` also loads the authors' nicks.
   */
  async channelEvents(roomId: string, named = true): Promise<Schedule<ChannelEvent>> {
    // Being `recent`, this falls back on what was read before when fetching fails.
    const events = await this.communityEvents(roomId, [CHANNEL_EVENT_TYPE], 'recent', named);
    return splitEvents(events, this.serverNow());
  },

  /** The events with their attendees. */
  async channelEventsRsvp(roomId: string, depth?: Depth): Promise<Schedule<AttendedEvent>> {
    // Answers are read along with the events because attendance is worked out from both. Without a
    // `depth` the whole history is read, and a failed fetch throws.
    const events = await this.communityEvents(roomId, [CHANNEL_EVENT_TYPE, EVENT_RSVP], depth);
    const room = this.client.getRoom(roomId);
    return splitEventsRsvp(events, this.serverNow(), this.userId, (userId) => hasLeft(room, userId));
  },

  async channelEventItem(roomId: string, id: string): Promise<ChannelEvent | null> {
    const room = this.client.getRoom(roomId);
    if (!room) return null;
    // A line already on the timeline saves a request; after the user clears the room, the event is
    // fetched instead.
    const shown = lineOf(this, roomId, id)?.event;
    if (shown) return shown;
    const event = await fetchEvent(this.client, roomId, id);
    return (event && channelEventOf(this.lineEvent(event), lineRoom(this, room))) ?? null;
  },

  /** Says whether the user goes to an event, and keeps the reminder in step. */
  async rsvpEvent(roomId: string, lineId: string, going: boolean): Promise<void> {
    // A line may still be a local echo with a temporary id; the relation and the reminder both
    // need the id the server gave.
    const eventId = await sentId(this, roomId, lineId, 'o evento ainda não foi enviado');
    const relation = { rel_type: 'm.reference', event_id: eventId };
    // If this fails, the error passes on as it is and the reminder stays untouched.
    await sendCommunity(this, roomId, EVENT_RSVP, { 'm.relates_to': relation, going });
    try {
      await keepReminder(this, roomId, eventId, going);
    } catch (error) {
      // The answer has already been sent by now, so the message says that it stands and only the
      // reminder is out of step.
      const why = refusalOf(error, 'o servidor falhou');
      throw new Error(
        going
          ? `Presença confirmada, mas o lembrete não foi marcado (${why}).`
          : `Presença tirada, mas o lembrete não foi apagado (${why}).`,
        { cause: error },
      );
    }
  },
});

/**
 * Brings the reminders for one event in line with the answer. Repeating an answer is harmless: a
 * second yes finds the existing reminder, and a no with none to delete does nothing.
 */
async function keepReminder(session: ChatSession, roomId: string, eventId: string, going: boolean): Promise<void> {
  const { product } = session;
  if (!product) return;
  // Reminders for the same event under another `app_id` are left alone.
  const reminders = (await product.reminders()).filter(
    ({ event_id, app_id }) => event_id === eventId && app_id === REMINDERS_APP,
  );
  if (!going) for (const { id } of reminders) await product.deleteReminder(id);
  // The event is looked up only when a reminder has to be made.
  const event = going && !reminders.length && (await session.channelEventItem(roomId, eventId));
  const at = event && eventReminderAt(event.starts, session.serverNow());
  if (!event || !at) return;
  await product.createReminder({
    at,
    text: eventReminderText(session.isEncrypted(roomId) ? '' : event.title, event.starts, at),
    room_id: roomId,
    event_id: eventId,
    app_id: REMINDERS_APP,
  });
}
