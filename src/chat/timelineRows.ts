import { sameDay } from '../base/calendar';
import { type PhotoAlbums, photoAlbums } from '../media/albums';
import type { ChatLine, RoomEntry } from '../session/records';
import { continuesGroup } from '../text/conversation';
import type { DeliveryState, ReadMark } from './receipts';

/** A thread: the replies to one line. */
export interface Thread {
  /** The id of the line that the replies answer. */
  id: string;
  n: number;
  /** Who answered, in the order of their first answer. */
  people: { id: string; name: string }[];
}

/** One for all rows, so that two equal rows are told at a glance. */
const NO_THREADS: Thread[] = [];

export const answersText = (count: number): string => `${count} ${count === 1 ? 'resposta' : 'respostas'}`;

/** One row of a conversation, with all that it shows besides its line. */
export interface Row {
  /** The id of the row's line. */
  id: string;
  line: ChatLine;
  /** Whether the line is the first and the last of a group: messages in a row by one author. */
  starts: boolean;
  ends: boolean;
  /** Whether the line is the first of its day; at the top of a list, today's needs no heading. */
  opensDay: boolean;
  /** An album: photos that show together in the place of the first one. */
  album?: ChatLine[];
  /** The answers to the line, or to each photo of the album. */
  threads: Thread[];
  /** The level of the author's role. */
  power: number;
  delivery?: DeliveryState;
  readMark?: ReadMark;
}

const SYSTEM_KINDS = new Set<ChatLine['kind']>(['join', 'leave', 'topic', 'service', 'call', 'mode']);

export const isSys = (line: Pick<ChatLine, 'kind'> | undefined): boolean => !!line && SYSTEM_KINDS.has(line.kind);

/** The threads by the id of the line that they answer, which may itself not be loaded. */
export function threadMap(lines: readonly ChatLine[]): Map<string, Thread> {
  const threads = new Map<string, Thread>();
  for (const { replyTo, removed, failed, sender, senderName } of lines) {
    if (!replyTo || removed || failed) continue;
    const { id } = replyTo;
    const thread = threads.get(id) ?? { id, n: 0, people: [] };
    thread.n += 1;
    if (!thread.people.some((person) => person.id === sender)) thread.people.push({ id: sender, name: senderName });
    threads.set(id, thread);
  }
  return threads;
}

/** What rows show besides their lines. */
interface Surroundings {
  /** The day before the first line: today, or that of a thread's root. */
  since: number;
  threads: ReadonlyMap<string, Thread>;
  albums?: PhotoAlbums;
  powerOf?(userId: string): number;
  delivery?: ReadonlyMap<string, DeliveryState>;
  readMark?: ReadMark | null;
}

/** What `timelineRows` makes the rows of a conversation from. */
export interface RowSources extends Omit<Surroundings, 'threads' | 'albums' | 'since'> {
  /** The beginning of the day. */
  today: number;
  lines: readonly ChatLine[];
  kind: RoomEntry['kind'];
  compact: boolean;
}

/** The rows of a conversation, the oldest first. */
export function timelineRows({ lines, kind, compact, today, ...more }: RowSources): Row[] {
  const shown = compact || kind === 'dm' ? lines : withoutAnswers(lines);
  const albums = !compact && kind === 'group' ? photoAlbums(lines) : undefined;
  return rowsOf(shown, { ...more, since: today, albums, threads: threadMap(lines) });
}

/**
 * The rows of a thread: replies to its root, which can have threads of their own, and the app's own notices since
 * `opened`.
 */
export const threadRows = (lines: readonly ChatLine[], rootId: string, opened: number): Row[] =>
  rowsOf(
    lines.filter(({ id, replyTo, ts }) => replyTo?.id === rootId || (id.startsWith('local:') && ts >= opened)),
    { threads: threadMap(lines), since: lines.find(({ id }) => id === rootId)?.ts ?? opened },
  );

function rowsOf(
  lines: readonly ChatLine[],
  { since, threads, albums, powerOf, delivery, readMark }: Surroundings,
): Row[] {
  let day = since;
  return lines.flatMap((line, index) => {
    if (albums?.hidden.has(line.id)) return [];
    // An album that goes on after midnight stands under the day of its first photo.
    const opensDay = !sameDay(day, line.ts);
    day = line.ts;
    const album = albums?.lead.get(line.id);
    const own = album ?? [line];
    const last = own.at(-1)!;
    const next = lines[index + own.length];
    const answered = own.flatMap(({ id }) => threads.get(id) ?? []);
    return {
      id: line.id,
      line,
      starts: opensDay || !continues(lines[index - 1], line),
      ends: !next || !sameDay(day, next.ts) || !continues(last, next),
      opensDay,
      album,
      threads: answered.length ? answered : NO_THREADS,
      power: powerOf?.(line.sender) ?? 0,
      delivery: delivery?.get(last.id),
      readMark: own.some(({ id }) => id === readMark?.lineId) ? readMark! : undefined,
    };
  });
}

/** The ids of all lines that a row shows. */
const lineIds = ({ line, album = [line] }: Row): string[] => album.map(({ id }) => id);

/** The id of the row that shows a line, or that leads to the thread which does. */
export function rowOf(rows: readonly Row[], lines: readonly ChatLine[], lineId: string): string | undefined {
  const shownIn = new Map(rows.flatMap((row) => lineIds(row).map((id) => [id, row.id])));
  let wanted = lineId;
  for (const { id, replyTo } of lines.toReversed())
    if (id === wanted && !shownIn.has(id) && replyTo) wanted = replyTo.id;
  return shownIn.get(wanted);
}

/** The long texts that a row shows. */
export const bodyOf = ({ line }: Row): string => line.body + (line.event?.description ?? '');

/** The id of the user's own newest message while it is a local echo, for the list to scroll to. */
export function justWritten(rows: readonly Row[], me: string): string | undefined {
  const newest = rows.at(-1)?.line;
  return newest?.pending && newest.sender === me ? newest.id : undefined;
}

/**
 * Leaves out replies, which are read in their thread, except where no row would link to that thread. One that failed
 * stays, to be retried where it was written.
 */
export function withoutAnswers(lines: readonly ChatLine[]): ChatLine[] {
  const answerable = new Set(lines.filter((line) => !isSys(line) || line.event).map(({ id }) => id));
  return lines.filter(({ replyTo, failed }) => !replyTo || failed || !answerable.has(replyTo.id));
}

const continues = (before: ChatLine | undefined, line: ChatLine): boolean =>
  !isSys(before) && !isSys(line) && continuesGroup(before, line);
