import { type Json, record, text } from '../../base/json';
import { cut, withTurnsClosed } from '../../base/strings';
import { withAppBot } from '../../community/botCards';
import { CHANNEL_EVENT_TYPE, withAttendance } from '../../community/events';
import { parseGameCard } from '../../community/gameCards';
import { editedPoll, POLL_START, tallyPoll } from '../../community/polls';
import { ZEMBAROO_APP_ID } from '../../community/zembaroo';
import { messageBody, stripReplyFallback } from '../../text/conversation';
import { stripFormat } from '../../text/format';
import { parseContact, parseLocation } from '../messages/sharing';
import { threadRootOf } from '../messages/threads';
import type { ChatLine } from '../records';
import { channelEventOf } from './community';
import type { LineEvent } from './lineEvent';
import type { LineRoom } from './lineRoom';
import { mentionsUser } from './message';
import type { Relations } from './relations';
import { toLine } from './toLine';

const QUOTE_MAX = 140;

function contentsOf(content: Json): Partial<ChatLine> {
  const location = parseLocation(content);
  const contact = location ? null : parseContact(content);
  const gameCard = parseGameCard(content);
  return {
    ...(location && { location }),
    ...(contact && { contact }),
    // One of a question's answers may be the user's nick.
    ...(gameCard && { gameCard, ...(gameCard.round && { mention: false }) }),
  };
}

/** The line of an event with everything that its own content holds. */
export function lineWithContents(event: LineEvent, room: LineRoom): ChatLine | null {
  const line = toLine(event, room);
  if (!line) return null;
  const planned = event.type === CHANNEL_EVENT_TYPE && channelEventOf(event, room);
  return {
    ...line,
    ...(event.type === 'm.room.message' && !line.removed && contentsOf(event.content)),
    ...(planned && { event: { ...planned, going: [], mine: false } }),
    ...(room.isEncrypted() && { encryptedRoom: true }),
  };
}

export interface Viewer {
  me: string;
  nick(userId: string, fallback?: string): string;
  isAppBot(userId: string): boolean;
  /** Whether somebody may end other people's polls. */
  mayEndPolls(userId: string): boolean;
  /** What the user chose on game cards, by the line's id. */
  choices: ReadonlyMap<string, string>;
  now: number;
  hasLeft(userId: string): boolean;
}

/**
 * The line with its relations applied: edit, quote, reactions, votes, attendance. `earlier` are the lines before it.
 * The same object when nothing applies.
 */
export function lineWithRelations(
  line: ChatLine,
  event: LineEvent,
  relations: Relations,
  earlier: ReadonlyMap<string, ChatLine>,
  viewer: Viewer,
): ChatLine {
  const { type, sender, content } = event;
  const { id, removed } = line;
  const edits = removed ? [] : relations.editsOf(event);
  const edit = type === 'm.room.message' ? edits.at(-1) : undefined;
  const relation = record(content['m.relates_to']);
  // In a thread of another client each answer also names the one before it, for apps without threads.
  const root = relation.is_falling_back === true ? threadRootOf(content) : undefined;
  const answered = root ?? text(record(relation['m.in_reply_to']).event_id);
  const reactions = relations.reactions.get(id);
  const poll =
    type === POLL_START && !removed
      ? tallyPoll(
          { sender, content: edits.reduce(editedPoll, content) },
          relations.polls.get(id) ?? [],
          viewer.me,
          viewer.mayEndPolls,
          viewer.now,
        )
      : undefined;
  const attendance = line.event && relations.attendance.get(id);
  const cardChoice = line.gameCard && viewer.choices.get(id);
  let whole = line;
  if (edit || answered || reactions || poll || attendance || cardChoice) {
    const body = edit ? withTurnsClosed(messageBody(edit)) : line.body;
    whole = {
      ...line,
      ...(edit && { body, edited: true, mention: mentionsUser(viewer, sender, edit) }),
      ...(answered && { body: stripReplyFallback(body), replyTo: quote(answered, earlier.get(answered)) }),
      ...(reactions && { reactions }),
      ...(poll && { poll, body: withTurnsClosed(poll.question) }),
      ...(attendance && { event: withAttendance(line.event!, attendance, viewer.now, viewer.hasLeft) }),
      ...(cardChoice && { cardChoice }),
    };
  }
  if (viewer.isAppBot(sender)) return withAppBot(whole, content, edit);
  return isOfQuiz(whole) ? { ...whole, gameCard: undefined } : whole;
}

/**
 * Only an app's account may send the quiz's cards: a forged one could pass for a podium, or spend the viewer's answer.
 */
const isOfQuiz = ({ gameCard }: ChatLine) => gameCard?.app === ZEMBAROO_APP_ID;

const quote = (id: string, line?: ChatLine): ChatLine['replyTo'] => ({
  id,
  senderName: line?.senderName ?? 'mensagem anterior',
  body: line ? cut(stripFormat(line.body), QUOTE_MAX) : '',
});
