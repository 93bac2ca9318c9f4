/*
 * Checks how a flat list of chat lines becomes the rows of a conversation or a thread: grouping,
 * day headings, albums, answer counts and the way from a hidden line to its row. The builders at
 * the top make lines whose time follows from their id, and `rows` fills in the defaults of a group
 * chat, so that a test states just what matters to it.
 */
import { expect, it } from 'vitest';
import { share } from '../base/share';
import type { ChatLine } from '../session/records';
import { type RowSources, rowOf, threadMap, threadRows, timelineRows } from './timelineRows';

/**
 * The id doubles as the time in seconds, so '400' comes 398 s after '2'; an id that is no number
 * needs its own `ts`.
 */
const line = (id: string, more: Partial<ChatLine> = {}): ChatLine => ({
  id,
  sender: '@bia:v',
  senderName: 'bia',
  ts: 1000 * Number(id),
  kind: 'text',
  body: id,
  pending: false,
  failed: false,
  mention: false,
  ...more,
});
const answer = (id: string, to: string, more?: Partial<ChatLine>) =>
  line(id, { replyTo: { id: to, senderName: '', body: '' }, ...more });
const photo = (id: string, more?: Partial<ChatLine>) =>
  line(id, { kind: 'image', media: { url: 'mxc://v/1', duration: 0, mimetype: 'image/png' }, ...more });

const rows = (lines: ChatLine[], more?: Partial<RowSources>) =>
  timelineRows({
    lines,
    kind: 'group',
    compact: false,
    today: 0,
    powerOf: () => 0,
    delivery: new Map(),
    readMark: null,
    ...more,
  });
const ids = (lines: ChatLine[], more?: Partial<RowSources>) => rows(lines, more).map(({ id }) => id);

it('counts the answers to a line and who gave them', () => {
  const ana = { sender: '@ana:v', senderName: 'ana' };
  const lines = [answer('2', '1'), answer('3', '1', ana), answer('4', '1'), answer('5', '1', { removed: true })];
  expect(threadMap(lines).get('1')).toMatchObject({ n: 3, people: [{ name: 'bia' }, { name: 'ana' }] });
});

it('leaves answers to their thread, except those that failed or that no thread would show', () => {
  const system = line('1', { kind: 'topic' });
  const event = line('2', { kind: 'mode', event: {} as ChatLine['event'] });
  // 4 answers a system line without an event and 7 a line that isn't loaded, so both stay in the
  // conversation; 5 and 6 move to their threads.
  const answers = [answer('4', '1'), answer('5', '2'), answer('6', '3'), answer('7', '0')];
  const lines = [system, event, line('3'), ...answers, answer('8', '3', { failed: true })];
  expect(ids(lines)).toEqual(['1', '2', '3', '4', '7', '8']);
  expect(rows(lines).map(({ threads }) => threads.map(({ n }) => n))).toEqual([[1], [1], [1], [], [], []]);
  expect(ids(lines, { kind: 'dm' })).toHaveLength(8);
  expect(ids(lines, { compact: true })).toHaveLength(8);
});

it('opens an answer to an answer from the thread that the first one stands in', () => {
  const lines = [line('1'), answer('2', '1'), answer('3', '2')];
  expect(ids(lines)).toEqual(['1']);
  expect(threadRows(lines, '1', 0)).toMatchObject([{ id: '2', threads: [{ id: '2', n: 1 }] }]);
  // The search walks back from 3 to 2 to 1, the first of them that has a row.
  expect(rowOf(rows(lines), lines, '3')).toBe('1');
});

it('groups what somebody said in one go', () => {
  // The gap of 398 s ends the first group, and the join line stands alone and parts 400 from 402.
  const lines = [line('1'), line('2'), line('400'), line('401', { kind: 'join' }), line('402')];
  const ends = rows(lines).map(({ starts, ends }) => `${starts ? '(' : ''}${ends ? ')' : ''}`);
  expect(ends).toEqual(['(', ')', '()', '()', '()']);
});

it('heads each day but today, and begins a new group with it', () => {
  const at = (day: number, hour: number, minute: number) => new Date(2026, 2, day, hour, minute).getTime();
  const times = [at(1, 23, 59), at(2, 0, 1), at(2, 0, 2)];
  const lines = times.map((ts, index) => line(String(index), { ts }));
  const heads = (today: number) => rows(lines, { today }).map(({ opensDay, starts }) => [opensDay, starts]);
  const [first, second, third] = [
    [true, true],
    [true, true],
    [false, false],
  ];
  expect(heads(at(2, 9, 0))).toEqual([first, second, third]);
  expect(heads(at(1, 23, 59))).toEqual([[false, true], second, third]);
  const thread = [
    line('0', { ts: at(1, 12, 0) }),
    answer('1', '0', { ts: at(1, 13, 0) }),
    answer('2', '0', { ts: at(2, 0, 0) }),
  ];
  // The root's day counts as already begun, so the answer of 13:00 gets no heading, and the
  // opening time on day 5 plays no part.
  expect(threadRows(thread, '0', at(5, 0, 0)).map(({ opensDay }) => opensDay)).toEqual([false, true]);
  const album = [photo('0', { ts: times[0] }), photo('1', { ts: times[1] }), line('2', { ts: times[2] })];
  expect(rows(album, { today: at(2, 9, 0) })).toMatchObject([
    { opensDay: true, starts: true, ends: true },
    { opensDay: true, starts: true, ends: true },
  ]);
});

it('shows an album in one row, with what belongs to its last photos', () => {
  const readMark = { lineId: '2', readers: [] };
  // The read mark and the thread hang on photo 2, the delivery state on photo 3, yet all must
  // reach the row with id 1.
  const lines = [photo('1'), photo('2'), photo('3'), line('4'), answer('5', '2')];
  const delivery = new Map([['3', 'sent' as const]]);
  const [album, after, ...others] = rows(lines, { delivery, readMark });
  expect(album).toMatchObject({ starts: true, ends: false, delivery: 'sent', readMark, threads: [{ id: '2' }] });
  expect(album?.album).toHaveLength(3);
  expect(rowOf([album!, after!], lines, '2')).toBe('1');
  expect(after).toMatchObject({ id: '4', starts: false });
  expect(others).toEqual([]);
  expect(ids(lines, { kind: 'dm' })).toHaveLength(5);
});

it('leaves every row as it was but the last one when its author goes on', () => {
  const lines = Array.from({ length: 400 }, (_, index) => line(String(index), { ts: index * 60_000 }));
  const before = rows(lines);
  const after = share(before, rows([...lines, line('400', { ts: 400 * 60_000 })]));
  // Row 399 changes because it no longer ends its group; the others must stay the same objects,
  // not just equal ones.
  expect(after.filter((row, index) => row !== before[index]).map(({ id }) => id)).toEqual(['399', '400']);
});
