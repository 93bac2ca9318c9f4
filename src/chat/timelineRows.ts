import { photoAlbums } from '../media/albums';
import type { DeliveryState, ReadMark } from '../notify/receipts';
import type { ChatLine, RoomEntry } from '../session/records';
import { continuesGroup } from '../text/conversation';

/** The answers to one line. */
export interface Thread {
  /** The id of the line that they answer. */
  id: string;
  n: number;
  /** Who answered, in the order of their first answer. */
  people: { id: string; name: string }[];
}

/** One row of a conversation, with all that it shows besides its line. */
export interface Row {
  /** That of its line. */
  id: string;
  line: ChatLine;
  /** Whether it is the first, and the last, of what its author said in one go. */
  starts: boolean;
  ends: boolean;
  /** The photos that show in the place of their first one. */
  album?: ChatLine[];
  /** The answers to the line, or to each photo of the album. */
  threads: Thread[];
  /** The level of the author's role. */
  power: number;
  delivery?: DeliveryState;
  readMark?: ReadMark;
}

const SYSTEM_KINDS = new Set<ChatLine['kind']>(['join', 'leave', 'topic', 'service', 'call', 'mode']);

export const isSys = (line: ChatLine | undefined): boolean => !!line && SYSTEM_KINDS.has(line.kind);

/** The answers to each line that has any, also to those that are not loaded. */
export function threadMap(lines: readonly ChatLine[]): Map<string, Thread> {
  const threads = new Map<string, Thread>();
  for (const { replyTo, removed, sender, senderName } of lines) {
    if (!replyTo || removed) continue;
    const { id } = replyTo;
    const thread = threads.get(id) ?? { id, n: 0, people: [] };
    thread.n += 1;
    if (!thread.people.some((person) => person.id === sender)) thread.people.push({ id: sender, name: senderName });
    threads.set(id, thread);
  }
  return threads;
}

/** What the rows of a conversation are made of. */
export interface Conversation {
  lines: readonly ChatLine[];
  kind: RoomEntry['kind'];
  compact: boolean;
  powerOf(userId: string): number;
  delivery: ReadonlyMap<string, DeliveryState>;
  readMark: ReadMark | null;
}

/** The rows of a conversation, the oldest first. */
export function timelineRows({ lines, kind, compact, powerOf, delivery, readMark }: Conversation): Row[] {
  const threads = threadMap(lines);
  const shown = compact || kind === 'dm' ? lines : withoutAnswers(lines);
  const albums = !compact && kind === 'group' ? photoAlbums([...lines]) : undefined;
  return shown.flatMap((line, index) => {
    if (albums?.hidden.has(line.id)) return [];
    const album = albums?.lead.get(line.id);
    const own = album ?? [line];
    const last = own.at(-1)!;
    const next = shown[index + own.length];
    return {
      id: line.id,
      line,
      starts: !continues(shown[index - 1], line),
      ends: !continues(last, next),
      album,
      threads: own.flatMap(({ id }) => threads.get(id) ?? []),
      power: powerOf(line.sender),
      delivery: delivery.get(last.id),
      readMark: own.some(({ id }) => id === readMark?.lineId) ? readMark! : undefined,
    };
  });
}

/** The rows of a thread: answers to one line, whose own answers open further threads. */
export function threadRows(lines: readonly ChatLine[], rootId: string): Row[] {
  const threads = threadMap(lines);
  const answers = lines.filter(({ replyTo }) => replyTo?.id === rootId);
  return answers.map((line, index) => ({
    id: line.id,
    line,
    starts: !continues(answers[index - 1], line),
    ends: !continues(line, answers[index + 1]),
    threads: [line].flatMap(({ id }) => threads.get(id) ?? []),
    power: 0,
  }));
}

/** Answers are read in the thread of their line, where that shows the way to it. */
function withoutAnswers(lines: readonly ChatLine[]): ChatLine[] {
  const answerable = new Set(lines.filter((line) => !isSys(line) || line.event).map(({ id }) => id));
  return lines.filter(({ replyTo }) => !replyTo || !answerable.has(replyTo.id));
}

const continues = (before: ChatLine | undefined, line: ChatLine | undefined): boolean =>
  !!line && !isSys(before) && !isSys(line) && continuesGroup(before, line);
