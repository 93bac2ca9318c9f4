/*
 * Checks who has read or received the user's own lines, and in which rooms that is shown at all.
 * The tests share one small timeline: LINES are the drawn lines, EVENTS the whole order including
 * hidden events. Both `readMark` and `deliveryStates` turn event ids into indexes of lines, so the
 * expected results follow from those positions.
 */
import { expect, it } from 'vitest';
import {
  deliveryStates,
  type Reader,
  type ReceiptRoom,
  readMark,
  readMarkText,
  readReceiptsShown,
  receiptKind,
} from './receipts';

const line = (id: string, more = {}) => ({ id, sender: 'me', pending: false, failed: false, ...more });

const LINES = [line('A'), line('x', { sender: 'ana' }), line('B'), line('C')];
/**
 * The lines A, x, B and C have positions 0 to 3. "reaction" counts as B (2) and "last" as C (3),
 * while "state" precedes every line and gives -1.
 */
const EVENTS = ['state', 'A', 'x', 'B', 'reaction', 'C', 'last'];

const reader = (id: string, upTo: string, more = {}) => ({ id, name: id, upTo, ...more });

// An unknown event such as "gone" also gives -1, so that reader is past no line. With an entry at
// "last", bia came in at position 3 and no line is later than that, which leaves A to ana alone.
it.each<[string, Reader[], [string, ...string[]] | null]>([
  ['the furthest reader', [reader('ana', 'B'), reader('bia', 'C')], ['C', 'bia']],
  ['the only reader', [reader('ana', 'B'), reader('bia', 'gone')], ['B', 'ana']],
  ['somebody who read a hidden event', [reader('ana', 'last')], ['C', 'ana']],
  ['somebody who read up to their own line', [reader('ana', 'x'), reader('bia', 'A')], ['A', 'ana', 'bia']],
  ['the last who was there', [reader('ana', 'A'), reader('bia', 'last', { entry: 'last' })], ['A', 'ana']],
  ['nobody', [reader('me', 'C'), reader('ana', 'state')], null],
])('the read mark stands where %s got', (_, readers, expected) => {
  const mark = readMark(LINES, 'me', readers, EVENTS);
  expect(mark && [mark.lineId, ...mark.readers.map(({ id }) => id)]).toEqual(expected);
});

it('a line that failed carries no read mark', () => {
  // ana got to position 3, but the failed C is skipped and the mark falls back to B.
  const lines = [...LINES.slice(0, 3), line('C', { failed: true })];
  expect(readMark(lines, 'me', [reader('ana', 'C')], EVENTS)?.lineId).toBe('B');
});

type ByMember = Record<string, string>;

// In the case with bia's entry at "reaction" (2), A and B don't wait for her and are read through
// ana; C does, and stays "sent". When nobody had joined before a line, it is "sent" too, though a
// check over no members would otherwise pass as "read".
it.each<[string, string[], delivered: ByMember, read: ByMember, string[], entries?: ByMember]>([
  ['a partner who read', ['me', 'ana'], {}, { ana: 'B' }, ['read', 'read', 'sent']],
  ['a partner whose phone has it', ['me', 'ana'], { ana: 'reaction' }, { ana: 'A' }, ['read', 'delivered', 'sent']],
  ['the slowest of a group', ['me', 'ana', 'bia'], { bia: 'C' }, { ana: 'C' }, ['delivered', 'delivered', 'delivered']],
  ['one of whom nothing is known', ['me', 'ana', 'bia'], {}, { ana: 'C' }, ['sent', 'sent', 'sent']],
  ['those who were there', ['ana', 'bia'], {}, { ana: 'C' }, ['read', 'read', 'sent'], { bia: 'reaction' }],
  ['nobody who was there', ['bia'], {}, { bia: 'C' }, ['sent', 'read', 'read'], { bia: 'x' }],
  ['nobody else', ['me'], {}, {}, ['sent', 'sent', 'sent']],
])('ticks follow %s', (_, members, delivered, read, expected, entries = {}) => {
  const lines = [...LINES, line('~D', { pending: true }), line('~E', { failed: true })];
  const byMember = (events: ByMember) => new Map(Object.entries(events));
  const [got, saw, came] = [byMember(delivered), byMember(read), byMember(entries)];
  const states = deliveryStates(lines, 'me', members, got, saw, ['', ...EVENTS, ''], came);
  // The failed ~E and ana's x have no state at all, so they must be absent here.
  expect(Object.fromEntries(states)).toEqual({ A: expected[0], B: expected[1], C: expected[2], '~D': 'sending' });
});

// Twenty members are the most for a group. A direct conversation has no such limit, and a public
// channel is out even with five.
it.each<[ReceiptRoom, boolean]>([
  [{ kind: 'dm', joined: 50 }, true],
  [{ kind: 'group', joined: 20, joinRule: 'invite' }, true],
  [{ kind: 'group', joined: 21, joinRule: 'invite' }, false],
  [{ kind: 'channel', joined: 5, joinRule: 'invite' }, true],
  [{ kind: 'channel', joined: 5, joinRule: 'public' }, false],
])('receipts show in %o: %s', (room, shown) => {
  expect(readReceiptsShown(room)).toBe(shown);
  expect(receiptKind(room, true)).toBe(shown ? 'm.read' : 'm.read.private');
  // With the preference off the receipt is private, whatever the room.
  expect(receiptKind(room, false)).toBe('m.read.private');
});

it('names up to two readers', () => {
  const text = (...names: string[]) =>
    readMarkText({ lineId: 'A', readers: names.map((name) => ({ id: name, name })) }, false);
  expect([text('ana'), text('ana', 'bia'), text('a', 'b', 'c')]).toEqual([
    'Lida por ana',
    'Lida por ana e bia',
    'Lida por 3',
  ]);
});
