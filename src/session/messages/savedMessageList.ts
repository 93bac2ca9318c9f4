/*
 * Reads, searches and toggles the list of saved messages without touching a session: callers pass
 * in the stored content or the current items and get a new array back. A room id and an event id
 * together identify an entry.
 */
import { type Json, list, number, record, text } from '../../base/json';
import { cut } from '../../base/strings';

/** Account data with the messages that the user keeps at hand. */
export const SAVED_MESSAGES_EVENT = 'net.brevantis.saved_messages';
export const SAVED_MESSAGES_MAX = 200;
const BODY_MAX = 2000;

export interface SavedMessage {
  roomId: string;
  eventId: string;
  sender: string;
  senderName: string;
  body: string;
  ts: number;
  savedAt: number;
}

/** The saved messages, newest first. */
export const savedMessagesOf = (content: Json): SavedMessage[] =>
  list(content.items).map(record).filter(isWhole).map(savedMessage).slice(0, SAVED_MESSAGES_MAX);

/**
 * An empty body passes, and has to: messages of encrypted rooms are saved with an empty text.
 */
const isWhole = ({ roomId, eventId, body }: Json): boolean =>
  [roomId, eventId, body].every((field) => typeof field === 'string');

const savedMessage = ({ roomId, eventId, sender, senderName, body, ts, savedAt }: Json): SavedMessage => ({
  roomId: text(roomId),
  eventId: text(eventId),
  sender: text(sender),
  senderName: text(senderName),
  body: text(body),
  ts: number(ts),
  savedAt: number(savedAt),
});

export const isMessageSaved = (items: readonly SavedMessage[], roomId: string, eventId: string): boolean =>
  items.some((item) => item.roomId === roomId && item.eventId === eventId);

/** Takes the message out of the list, or puts it in; the oldest one makes room. */
export const toggleSavedMessage = (
  items: readonly SavedMessage[],
  entry: Omit<SavedMessage, 'savedAt'>,
  savedAt: number,
): SavedMessage[] => {
  const { roomId, eventId, body } = entry;
  if (!isMessageSaved(items, roomId, eventId)) {
    // The new entry goes in front before the cut, so a full list of 200 loses its last item, which
    // is the oldest.
    return [{ ...entry, body: cut(body, BODY_MAX), savedAt }, ...items].slice(0, SAVED_MESSAGES_MAX);
  }
  // Either id differing is enough to stay, so the same event id under another room survives.
  return items.filter((item) => item.roomId !== roomId || item.eventId !== eventId);
};
