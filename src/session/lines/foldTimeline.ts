import { type Json, number, record, text } from '../../base/json';
import { byTime } from '../../community/answers';
import { hiddenInDm } from '../../text/conversation';
import { mergeModeChanges } from '../../text/modes';
import { MODES_EVENT } from '../../text/modesState';
import { prefixMode } from '../../text/modeTable';
import { chanservModeText, groupModesText } from '../../text/modeTexts';
import { isServiceAccount } from '../people/accounts';
import type { ChatLine } from '../records';
import { lineWithRelations, type Viewer } from './decorations';
import type { LineEvent } from './lineEvent';
import { CENSORED } from './message';
import { type People, type Relations, relationsOf } from './relations';
import { serverLine } from './serverLines';

/** From when to when the account was offline. */
export type Gap = [start: number, end: number];

/** What the lines of a conversation depend on besides its events. */
export interface Conversation extends People, Viewer {
  lineOf(event: LineEvent): ChatLine | null;
  /** Nothing up to this moment shows. */
  start: number;
  /** The moment up to which lines of the app itself don't show. */
  localStart: number;
  /** "#sala", empty outside channels. */
  channel: string;
  topic: string;
  isDirect: boolean;
  founders: ReadonlySet<string>;
  /** Whether a line mentions the role of people who join. */
  autoRole: boolean;
  /** The spans whose messages stay hidden, because the channel is live or because the user wants it so. */
  gaps: Gap[];
  isLive: boolean;
}

/** The state of the fold after some of the events. */
interface Folded {
  events: LineEvent[];
  lines: ChatLine[];
  missed: Map<Gap, number>;
  /** The power levels by then. */
  powers?: Json;
  /** The channel's modes by then. */
  modes?: Json;
}

const NOTHING: Folded = { events: [], lines: [], missed: new Map() };

/** Mode changes that one person makes within this time are merged into one line. */
const MODES_MS = 5000;

/**
 * Makes an incremental fold: a function from all loaded events and the app's own lines to the lines of a conversation,
 * the oldest first. It keeps its state between calls: appended events cost no more than their own lines.
 */
export function timelineFolder(
  conversation: () => Conversation,
): (events: LineEvent[], local: ChatLine[]) => ChatLine[] {
  const start = (events: LineEvent[]) => {
    const room = conversation();
    return { room, relations: relationsOf(events, room), known: new Map<string, ChatLine>() };
  };
  let base: ReturnType<typeof start> | undefined;
  let settled = NOTHING;
  /** Whether the relations count a local echo or a locked event, which may look different in the next call. */
  let isTentative = false;
  return (events, local) => {
    const isSame = settled.events.every((event, i) => event === events[i]);
    if (!base || !isSame || isTentative || events.slice(settled.events.length).some(changesOthers)) {
      base = start(events);
      settled = NOTHING;
    }
    const more = events.slice(settled.events.length);
    const changing = more.findIndex(({ status, locked }) => status !== 'sent' || locked === 'opening');
    isTentative = changing >= 0 && more.slice(changing).some(changesOthers);
    settled = fold(settled, changing < 0 ? more : more.slice(0, changing), base);
    const { lines, missed } = changing < 0 ? settled : fold(settled, more.slice(changing), base);
    return withServerLines(lines, changing < 0 ? [] : lines.filter(({ failed }) => failed), missed, local, base.room);
  };
}

/** Adds the lines of more events. `known` indexes all lines by id, for the replies that quote them. */
function fold(
  before: Folded,
  events: LineEvent[],
  { room, relations, known }: { room: Conversation; relations: Relations; known: Map<string, ChatLine> },
): Folded {
  const lines = [...before.lines];
  const missed = new Map(before.missed);
  let { powers, modes } = before;
  for (const event of events) {
    const { type, sender, ts } = event;
    if (type === 'm.room.power_levels' && event.stateKey === '') powers = event.content;
    if (type === MODES_EVENT) modes = event.content;
    // Where the modes let only invited people in, the join rule changes nothing.
    if (type === 'm.room.join_rules' && modes?.invite_only) continue;
    if (ts <= room.start || (room.isDirect && isArrival(event))) continue;
    const gap = sender !== room.me && room.gaps.find(([start, end]) => start < ts && ts < end);
    if (gap) {
      const hidden = (type === 'm.room.message' || type === 'm.room.encrypted') && room.lineOf(event);
      if (hidden && !hidden.removed) missed.set(gap, (missed.get(gap) ?? 0) + 1);
      continue;
    }
    const line = room.lineOf(event);
    if (!line || (line.removed && relations.censored.has(line.id))) continue;
    const whole = lineWithRelations(withRoleThen(line, powers, room.founders), event, relations, known, room);
    known.set(whole.id, whole);
    append(lines, whole, room);
  }
  return { events: [...before.events, ...events], lines, missed, powers, modes };
}

/** Whether other lines may look different because of an event. */
function changesOthers({ content, stateKey }: LineEvent): boolean {
  const { rel_type } = record(content['m.relates_to']);
  return stateKey !== undefined || CENSORED in content || (!!rel_type && rel_type !== 'm.thread');
}

/** Adds what the app itself tells: where the history starts, what it leaves out, and its answers to the user. */
function withServerLines(
  lines: ChatLine[],
  unsent: ChatLine[],
  missed: Map<Gap, number>,
  local: ChatLine[],
  room: Conversation,
): ChatLine[] {
  const notes = [...missed].map(([[start], count]) => missedLine(start, count, room.isLive));
  const said = local.filter(({ ts }) => ts > room.localStart);
  const isGreeted = said.some(({ ts }) => ts <= room.start);
  const head = room.start > 0 && room.channel && !isGreeted ? [topicLine(room)] : [];
  const sent = unsent.length ? lines.filter(({ failed }) => !failed) : lines;
  return atTheirTime([...head, ...sent], [...unsent, ...notes, ...said]);
}

/** Merges lines that only this device knows into those of the room, by time. Those of the room keep their order. */
function atTheirTime(lines: ChatLine[], own: ChatLine[]): ChatLine[] {
  if (!own.length) return lines;
  const waiting = own.toSorted(byTime);
  const newestFirst = lines.reverse().flatMap((line) => {
    const later: ChatLine[] = [];
    while (waiting.length && waiting.at(-1)!.ts >= line.ts) later.push(waiting.pop()!);
    return [...later, line];
  });
  return [...waiting, ...newestFirst.reverse()];
}

const isArrival = ({ type, content, before }: LineEvent): boolean =>
  type === 'm.room.member' && hiddenInDm(text(content.membership), text(before.membership));

/** Somebody who joined shows the role that they had at that time. */
function withRoleThen(line: ChatLine, powers: Json | undefined, founders: ReadonlySet<string>): ChatLine {
  if (!line.joinMode || !powers) return line;
  const level = number(record(powers.users)[line.sender], number(powers.users_default));
  const joinMode = (founders.has(line.sender) ? 'q' : prefixMode(level)) || undefined;
  return joinMode === line.joinMode ? line : { ...line, joinMode };
}

/** Adds a line after the others, or to the last one when both tell changes that somebody made in one go. */
function append(lines: ChatLine[], line: ChatLine, { me, channel, autoRole }: Conversation): void {
  const { id, sender, ts, modeChanges } = line;
  const label = channel || 'canal';
  const last = lines.at(-1);
  const previous = last?.kind === 'mode' && last.sender === sender && ts - last.ts < MODES_MS ? last : undefined;
  if (modeChanges && isServiceAccount(sender, me)) {
    const [only, ...others] = modeChanges;
    const body = only && !others.length ? chanservModeText(only, label) : groupModesText(modeChanges);
    lines.push(serverLine(id, body, ts));
  } else if (modeChanges && previous?.modeChanges) {
    const merged = mergeModeChanges(previous.modeChanges, modeChanges);
    lines[lines.length - 1] = { ...previous, modeChanges: merged, body: groupModesText(merged) };
  } else if (!line.settings || !previous?.settings) {
    lines.push(line);
    if (line.joinMode && autoRole) lines.push(roleLine(line, line.joinMode, label));
  }
}

/** The channel service mentions the role of somebody who joined, which they had kept all along. */
const roleLine = ({ id, sender, senderName, ts }: ChatLine, mode: string, label: string): ChatLine => ({
  ...serverLine(`${id}:modo`, chanservModeText({ sign: '+', mode, arg: senderName }, label), ts + 1),
  subject: { id: sender, name: senderName },
});

function missedLine(start: number, count: number, isLive: boolean): ChatLine {
  const [sent, appear] =
    count === 1 ? ['1 mensagem foi enviada', 'aparece'] : [`${count} mensagens foram enviadas`, 'aparecem'];
  const reason = isLive ? 'canal ao vivo' : 'sua preferência de histórico';
  return serverLine(
    `offline:${start}`,
    `Enquanto você estava offline, ${sent} aqui e não ${appear} (${reason}).`,
    start,
  );
}

function topicLine({ start, channel, topic }: Conversation): ChatLine {
  const body = topic.trim() ? `Tópico do ${channel}: ${topic.trim()}` : `${channel} está sem tópico.`;
  return serverLine(`clear:${start}`, body, start);
}
