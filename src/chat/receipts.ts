import { record } from '../base/json';
import type { ChatLine } from '../session/records';

/** Account data: whether others see what the user has read. */
export const READ_PREFS_EVENT = 'app.quindaro.read_receipts';
/** To-device message: a message has reached this person. */
export const DELIVERED_EVENT = 'app.quindaro.delivered';

export const READ_RECEIPTS_MAX_MEMBERS = 20;
export const READ_RECEIPTS_MAX_AVATARS = 3;

export interface ReceiptRoom {
  kind: 'dm' | 'channel' | 'group';
  joined: number;
  joinRule?: string;
}

/** Shown under the user's last line that others have read. */
export interface ReadMark {
  lineId: string;
  readers: { id: string; name: string }[];
}

export type DeliveryState = 'sending' | 'sent' | 'delivered' | 'read';

export const showReadOn = (content: unknown): boolean => record(content).show !== false;

/** Direct conversations and small private rooms have read marks and ticks. */
export function readReceiptsShown({ kind, joined, joinRule }: ReceiptRoom): boolean {
  if (kind === 'dm') return true;
  const open = kind === 'channel' && (!joinRule || joinRule === 'public');
  return !open && joined <= READ_RECEIPTS_MAX_MEMBERS;
}

export const receiptKind = (room: ReceiptRoom, show: boolean): 'm.read' | 'm.read.private' =>
  show && readReceiptsShown(room) ? 'm.read' : 'm.read.private';

type OwnLine = Pick<ChatLine, 'id' | 'sender' | 'pending' | 'failed'>;

/** Maps an event to the index of its line; a hidden event, to the nearest line before it. -1 when there is none. */
function linePositions(lines: OwnLine[], eventIds: string[]): (eventId: string | undefined) => number {
  const positions = new Map(lines.map((line, i) => [line.id, i]));
  let current = -1;
  for (const id of eventIds) {
    const own = positions.get(id);
    if (own !== undefined) current = own;
    else if (current >= 0) positions.set(id, current);
  }
  return (eventId) => (eventId ? (positions.get(eventId) ?? -1) : -1);
}

export interface Reader {
  id: string;
  name: string;
  /** The last event that they are known to have read. */
  upTo: string;
  /** The join event of somebody who came later: earlier lines don't wait for them. */
  entry?: string;
}

/** `eventIds`, here and below, are those of the whole timeline in order, hidden events included. */
export function readMark(lines: OwnLine[], me: string, readers: Reader[], eventIds: string[]): ReadMark | null {
  const positionOf = linePositions(lines, eventIds);
  const reached = readers
    .filter(({ id }) => id !== me)
    .map(({ id, name, upTo, entry }) => ({ id, name, read: positionOf(upTo), entry: positionOf(entry) }));
  for (let i = lines.length - 1; i >= 0; i -= 1) {
    const { id: lineId, sender, pending, failed } = lines[i]!;
    if (sender !== me || pending || failed) continue;
    const past = reached.filter(({ entry, read }) => entry < i && i <= read);
    if (past.length) return { lineId, readers: past.map(({ id, name }) => ({ id, name })) };
  }
  return null;
}

export function readMarkText({ readers }: ReadMark, dm: boolean): string {
  if (dm) return 'Lida';
  return `Lida por ${readers.length > 2 ? readers.length : readers.map(({ name }) => name).join(' e ')}`;
}

type ByMember = ReadonlyMap<string, string>;

/**
 * The ticks of the user's own lines. The slowest of those who were in the room at the time decides. `delivered` has the
 * last message that reached each member, `read` their `upTo` and `entries` their `entry`, as in `Reader`.
 */
export function deliveryStates(
  lines: OwnLine[],
  me: string,
  members: string[],
  delivered: ByMember,
  read: ByMember,
  eventIds: string[],
  entries: ByMember = new Map(),
): Map<string, DeliveryState> {
  const positionOf = linePositions(lines, eventIds);
  const reached = members
    .filter((id) => id !== me)
    .map((id) => {
      const readTo = positionOf(read.get(id));
      const deliveredTo = Math.max(readTo, positionOf(delivered.get(id)));
      return { read: readTo, delivered: deliveredTo, entry: positionOf(entries.get(id)) };
    });
  const firstEntry = Math.min(...reached.map(({ entry }) => entry));
  const stateOf = (line: OwnLine, position: number): DeliveryState => {
    if (line.pending) return 'sending';
    if (position <= firstEntry) return 'sent';
    if (reached.every(({ entry, read }) => position <= entry || position <= read)) return 'read';
    return reached.every(({ entry, delivered }) => position <= entry || position <= delivered) ? 'delivered' : 'sent';
  };
  return new Map(
    lines.flatMap((line, i) => (line.sender === me && !line.failed ? [[line.id, stateOf(line, i)] as const] : [])),
  );
}
