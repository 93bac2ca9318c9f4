import { isRecord, type Json, record, text } from '../../base/json';
import { type Attendance, aggregateRsvp, EVENT_RSVP, type RsvpAnswer } from '../../community/events';
import { POLL_END, POLL_RESPONSE, POLL_START, type PollRelated } from '../../community/polls';
import { aggregateReactions, type Reaction, type ReactionSummary } from '../../text/conversation';
import type { LineEvent } from './lineEvent';
import { CENSORED } from './message';

/** Event relations (reactions, votes, attendance, edits), by the id of the event that they refer to. */
export interface Relations {
  reactions: Map<string, ReactionSummary[]>;
  attendance: Map<string, Attendance>;
  polls: Map<string, PollRelated[]>;
  /** Messages of which a bot has posted a censored copy. */
  censored: Set<string>;
  /** The new contents that the event's own author gave it, the latest last. What is encrypted takes no edit in the clear. */
  editsOf(event: LineEvent): readonly Json[];
}

export interface People {
  /** The user's id. */
  me: string;
  nick(userId: string, fallback?: string): string;
  /** The name that tells somebody apart from others of the same name. */
  fullName(userId: string): string;
  isBot(userId: string): boolean;
}

export function relationsOf(events: LineEvent[], people: People): Relations {
  const reactions: Reaction[] = [];
  const attendance: RsvpAnswer[] = [];
  const polls = new Map<string, PollRelated[]>();
  const edits = new Map<string, Json[]>();
  const editKey = ({ type, sender }: Pick<LineEvent, 'type' | 'sender'>, id: string) => `${type} ${sender} ${id}`;
  const censored = new Set<string>();
  const sealed = new Set(events.filter(({ encrypted }) => encrypted).map(({ id }) => id));

  for (const { id, type, sender, senderName, ts, content, redacted, status, encrypted } of events) {
    if (redacted || status === 'failed') continue;
    if (CENSORED in content && people.isBot(sender)) censored.add(text(record(content[CENSORED]).event_id));
    const relation = content['m.relates_to'];
    const target = isRecord(relation) && text(relation.event_id);
    if (!target) continue;
    // Only reactions are never encrypted: any other relation in the clear to an encrypted event may be forged.
    if (sealed.has(target) && !encrypted && status === 'sent' && type !== 'm.reaction') continue;
    switch (`${type} ${text(relation.rel_type)}`) {
      case 'm.reaction m.annotation': {
        const key = text(relation.key);
        if (key) reactions.push({ id, target, key, sender, senderName: people.nick(sender, senderName) });
        break;
      }
      case 'm.room.message m.replace':
      case `${POLL_START} m.replace`: {
        const edited = content['m.new_content'];
        if (!isRecord(edited) || (type !== POLL_START && typeof edited.body !== 'string')) break;
        const key = editKey({ type, sender }, target);
        const earlier = edits.get(key);
        // Some bots edit one message thousands of times.
        if (earlier) earlier.push(edited);
        else edits.set(key, [edited]);
        break;
      }
      case `${EVENT_RSVP} m.reference`:
        attendance.push({ target, sender, senderName: people.fullName(sender), ts, going: content.going === true });
        break;
      case `${POLL_RESPONSE} m.reference`:
      case `${POLL_END} m.reference`: {
        const answers = polls.get(target) ?? [];
        answers.push({ type, sender, senderName: people.fullName(sender), ts, content });
        polls.set(target, answers);
      }
    }
  }
  return {
    reactions: aggregateReactions(reactions, people.me),
    attendance: aggregateRsvp(attendance, people.me),
    polls,
    censored,
    editsOf: (event) => edits.get(editKey(event, event.id)) ?? [],
  };
}
