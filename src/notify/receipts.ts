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

/** Stands under the last own line that others have read. */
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

/** Finds the line that an event belongs to: the nearest one before it when it shows none itself, -1 when there is none. */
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

/** `eventIds` are those of the whole timeline in order, hidden events included. */
export function readMark(
  lines: OwnLine[],
  me: string,
  readers: { id: string; name: string; upTo: string }[],
  eventIds: string[],
): ReadMark | null {
  const positionOf = linePositions(lines, eventIds);
  const others = readers
    .filter(({ id }) => id !== me)
    .map(({ id, name, upTo }) => ({ id, name, position: positionOf(upTo) }));
  const isOwn = (line: OwnLine) => line.sender === me && !line.pending && !line.failed;

  let marked = Math.max(-1, ...others.map(({ position }) => position));
  while (marked >= 0 && !isOwn(lines[marked]!)) marked--;
  if (marked < 0) return null;
  return {
    lineId: lines[marked]!.id,
    readers: others.filter(({ position }) => position >= marked).map(({ id, name }) => ({ id, name })),
  };
}

export function readMarkText({ readers }: ReadMark, dm: boolean): string {
  if (dm) return 'Lida';
  return `Lida por ${readers.length > 2 ? readers.length : readers.map(({ name }) => name).join(' e ')}`;
}

/** The ticks of the user's own lines. `delivered` and `read` hold how far each member got; the slowest one decides. */
export function deliveryStates(
  lines: OwnLine[],
  me: string,
  members: string[],
  delivered: ReadonlyMap<string, string>,
  read: ReadonlyMap<string, string>,
  eventIds: string[],
): Map<string, DeliveryState> {
  const positionOf = linePositions(lines, eventIds);
  const reached = members
    .filter((id) => id !== me)
    .map((id) => {
      const readTo = positionOf(read.get(id));
      return { readTo, deliveredTo: Math.max(readTo, positionOf(delivered.get(id))) };
    });
  const allRead = reached.length ? Math.min(...reached.map(({ readTo }) => readTo)) : -1;
  const allDelivered = reached.length ? Math.min(...reached.map(({ deliveredTo }) => deliveredTo)) : -1;

  const stateOf = (line: OwnLine, position: number): DeliveryState => {
    if (line.pending) return 'sending';
    if (position <= allRead) return 'read';
    return position <= allDelivered ? 'delivered' : 'sent';
  };
  return new Map(
    lines.flatMap((line, i) => (line.sender === me && !line.failed ? [[line.id, stateOf(line, i)] as const] : [])),
  );
}
