/*
 * Turns one event into the line that a conversation shows for it, or null where it has none. The
 * event's type picks a rule from one of two tables, for state and for messages, and the rule
 * returns the parts that are particular to its kind. `toLine` then adds what lines have in common.
 */
import { shorten, withTurnsClosed } from '../../base/strings';
import { GRADE_EVENT } from '../../calls/programme';
import { RADIO_EVENT } from '../../calls/radio';
import { TV_EVENT } from '../../calls/tv';
import { isSys } from '../../chat/timelineRows';
import { CHANNEL_EVENT_TYPE } from '../../community/events';
import { FORUM_POST, FORUM_REPLY } from '../../community/forum';
import { POLL_START } from '../../community/polls';
import { NUDGE_EVENT } from '../../notify/nudge';
import { MODES_EVENT } from '../../text/modesState';
import { CALL_EVENT, CHANNEL_EVENT } from '../eventTypes';
import type { ChatLine } from '../records';
import { isFromBlocked } from './author';
import {
  channelModes,
  joinRules,
  pins,
  powerLevels,
  programme,
  radio,
  settingsLine,
  topic,
  tv,
} from './channelChanges';
import { call, channelEvent, forumPost, forumReply, nudge, poll } from './community';
import type { LineEvent } from './lineEvent';
import type { LineRoom, LineRule } from './lineRoom';
import { membership } from './membership';
import { lockedMessage, message, sticker } from './message';

/** State events that have a line. */
const CHANGES = new Map<string, LineRule>([
  ['m.room.member', membership],
  ['m.room.topic', topic],
  ['m.room.power_levels', powerLevels],
  ['m.room.join_rules', joinRules],
  ['m.room.pinned_events', pins],
  ['m.room.avatar', settingsLine],
  [CHANNEL_EVENT, settingsLine],
  [MODES_EVENT, channelModes],
  [TV_EVENT, tv],
  [RADIO_EVENT, radio],
  [GRADE_EVENT, programme],
]);

/** Message events that have a line. The others show nowhere, or on the line that they refer to. */
const MESSAGES = new Map<string, LineRule>([
  ['m.room.message', message],
  ['m.room.encrypted', message],
  ['m.sticker', sticker],
  [FORUM_POST, forumPost],
  [FORUM_REPLY, forumReply],
  [POLL_START, poll],
  [CHANNEL_EVENT_TYPE, channelEvent],
  [NUDGE_EVENT, nudge],
  [CALL_EVENT, call],
]);

/** The line of one event by itself. */
export function toLine(event: LineEvent, room: LineRoom): ChatLine | null {
  const { id, type, sender, ts, status, locked } = event;
  // A state key may be empty, as that of a topic is, so only undefined marks a message. A message
  // of type `m.room.topic` thus finds no rule and gets no line.
  const isChange = event.stateKey !== undefined;
  // Changes by blocked people go on to their rules, which can keep the fact and drop the words: a
  // kick stays, its reason goes.
  if (!isChange && isFromBlocked(event, room)) return null;
  const rules = isChange ? CHANGES : MESSAGES;
  // A removed event skips the notice about its key and goes to its rule, which can say that it was
  // deleted.
  const shown = locked && !event.redacted ? lockedMessage(locked) : rules.get(type)?.(event, room);
  if (!shown) return null;
  // `shown` comes after the defaults, so a rule may replace the sender, as for a censored copy.
  // The body comes last: shortening first keeps the closing marks from being cut off.
  return {
    id,
    sender,
    senderName: room.nick(sender, event.senderName),
    ts,
    pending: status === 'pending',
    failed: status === 'failed',
    mention: false,
    ...shown,
    body: withTurnsClosed(isSys(shown) ? shorten(shown.body, 1000) : shown.body),
  };
}
