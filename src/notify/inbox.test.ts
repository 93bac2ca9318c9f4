/*
 * Checks the inbox from building its items to recording what was done with them. Sources go
 * through `buildInbox`, and the items are then read against an `InboxState` of a seen mark,
 * archived keys and deleted keys. The state functions return a new state or the very same object,
 * so `EMPTY` and `ITEMS` can be shared between cases without a reset. Fixed times let the
 * boundaries be hit to the millisecond.
 */
import { expect, it } from 'vitest';
import {
  INBOX_EXCL_MAX,
  type InboxState,
  inboxArchive,
  inboxArchiveMany,
  inboxCounts,
  inboxDelete,
  inboxMarkAllRead,
  inboxSeenMentionKeys,
  inboxState,
  inboxUnread,
  inboxView,
} from './inbox';
import { buildInbox, eventSoon, type InboxItem } from './inboxItems';

const NOW = 1_800_000_000_000;
const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const EMPTY: InboxState = { seen: 0, done: [], excluidos: [] };

const mention = (eventId: string, ts: number, body = 'Oi') => {
  return { roomId: '!a', roomName: '#sala', eventId, sender: '@ana:vorla', senderName: 'ana', body, ts, dm: false };
};

/**
 * Without `ends` the event counts as one hour long. The result is undefined when `buildInbox`
 * drops the event, which the window cases rely on.
 */
const eventIn = (ms: number) => {
  const event = { id: `$${ms}`, title: 'Encontro', starts: NOW + ms };
  return buildInbox({ now: NOW, events: [{ roomId: '!a', roomName: 'sala', event }] })[0];
};

const update = (obrigatoria: boolean) => {
  return { app: 'mobile', disponivel: true, versao: '2', tipo: 'ota' as const, obrigatoria };
};

const keys = (items: InboxItem[]) => items.map(({ key }) => key);

it.each([
  ['ana', 'ana mencionou você'],
  ['ana e bia', 'ana mencionou você em ana e bia'],
])('names a conversation only when it is more than the sender: %s', (roomName, title) => {
  expect(buildInbox({ now: NOW, mentions: [{ ...mention('$1', 5, 'oi'), roomName, dm: true }] })).toMatchObject([
    { title },
  ]);
});

it('lists a thing once, by its latest time', () => {
  const [first, ...rest] = buildInbox({
    now: NOW,
    mentions: [mention('$1', 5, 'early'), mention('$1', 6, 'late'), mention('$1', 6, 'again')],
  });
  // Of the two mentions with ts 6 the first stays, since only a strictly later item replaces one
  // with the same key.
  expect(first).toMatchObject({ key: 'mention:$1', title: 'ana mencionou você em #sala', detail: 'late' });
  expect(rest).toEqual([]);
});

it('an accepted invite stays for a week', () => {
  const invite = (roomId: string, ago: number) => {
    return { roomId, roomName: 'sala', inviter: '@ana:vorla', inviterName: 'ana', ts: NOW - ago };
  };
  expect(keys(buildInbox({ now: NOW, invites: [invite('!old', 7 * DAY + 1), invite('!new', 7 * DAY)] }))).toEqual([
    'invite:!new',
  ]);
});

it('lists events from a day before their start until their end', () => {
  // 1439 minutes round to 24 h. The item is dated a day before the start, here NOW - MINUTE, so it
  // doesn't carry a future time.
  expect(eventIn(DAY - MINUTE)).toMatchObject({ live: false, detail: 'começa em 24 h', ts: NOW - MINUTE });
  expect(eventIn(HOUR)).toMatchObject({ ts: NOW - 23 * HOUR });
  expect(eventIn(DAY + MINUTE)).toBeUndefined();
  expect(eventIn(-10 * MINUTE)).toMatchObject({ live: true, detail: 'acontecendo agora', ts: NOW - 10 * MINUTE });
  expect(eventIn(-61 * MINUTE)).toBeUndefined();
});

it('puts running events first, and keeps 200 items and what waits for an answer', () => {
  const event = { id: '$live', title: 'Encontro', starts: NOW - 30 * MINUTE };
  const items = buildInbox({
    now: NOW,
    mentions: Array.from({ length: 250 }, (_, i) => mention(`$${i}`, NOW + i)),
    friends: [{ userId: '@bia:vorla', name: 'bia', ts: NOW - DAY }],
    events: [{ roomId: '!a', roomName: 'sala', event }],
  });
  // Of 252 sorted items, the event and the 199 newest mentions fill the first 200 places; the
  // friend request at index 251 stays because it is pending.
  expect(items).toHaveLength(201);
  expect(keys(items).slice(0, 2)).toEqual(['event:$live', 'mention:$249']);
  expect(items.at(-1)?.key).toBe('friend:@bia:vorla');
});

// Half a minute rounds to 1, 59.7 rounds to 60 and so switches to hours, and 90 minutes are 1.5 h,
// rounded up to 2.
it.each([
  [0.5, 'começa em 1 min'],
  [59.7, 'começa em 1 h'],
  [90, 'começa em 2 h'],
])('%d minutes ahead', (minutes, expected) => {
  expect(eventSoon(minutes * MINUTE, undefined, 0)).toBe(expected);
});

const ITEMS = buildInbox({
  now: NOW,
  mentions: [mention('$1', 10)],
  friends: [{ userId: '@bia:vorla', name: 'bia', ts: 9 }],
  contacts: [{ roomId: '!c', userId: '@caio:vorla', name: 'caio', ts: 8 }],
  notices: [{ id: 'n1', app_id: 'quiz', app_name: 'Quiz', title: 'Ranking', at: 7 }],
});

it('what waits for an answer can be archived, but not out of sight', () => {
  const state = inboxArchiveMany(EMPTY, keys(ITEMS));
  expect(keys(inboxView(ITEMS, state))).toEqual(['friend:@bia:vorla', 'contact:!c']);
  expect(inboxView(ITEMS, state, 'all', true)).toHaveLength(4);
  // The contact request belongs to both mentions and requests, so the single filters add up to 5
  // for 4 items.
  expect(inboxCounts(ITEMS, EMPTY)).toEqual({ all: 4, mentions: 2, requests: 2, apps: 1, events: 0 });
  expect(inboxArchive(state, 'mention:$1', false).done).not.toContain('mention:$1');
});

it('counts requests as unread whatever was seen', () => {
  // Only the mention depends on the mark: its ts 10 is later than 9 but not later than 10.
  expect(inboxUnread(ITEMS, { ...EMPTY, seen: 9 })).toBe(3);
  expect(inboxUnread(ITEMS, { ...EMPTY, seen: 10 })).toBe(2);
  const [optional, mandatory] = [false, true].map((must) => buildInbox({ now: NOW, update: update(must) }));
  // Without `publicadaEm` the update is dated NOW, equal to the mark, so only the pending one
  // counts.
  expect([optional!, mandatory!].map((items) => inboxUnread(items, { ...EMPTY, seen: NOW }))).toEqual([0, 1]);
});

it('keeps the newest 300 keys that were archived', () => {
  const read = Array.from({ length: 300 }, (_, i) => `mention:$${i}`);
  // 301 keys exceed the limit by one, so the oldest, `app:n1`, falls out.
  const { done } = inboxArchiveMany(inboxArchive(EMPTY, 'app:n1'), read);
  expect(done).toEqual(read);
});

it('deletes only listed items that wait for nothing', () => {
  // A pending request and a key missing from the list leave nothing to delete, so the same object
  // comes back.
  expect(inboxDelete(EMPTY, ['friend:@bia:vorla', 'mention:$gone'], ITEMS)).toBe(EMPTY);
  const full = {
    seen: 0,
    done: ['app:n1'],
    excluidos: Array.from({ length: INBOX_EXCL_MAX }, (_, i) => `app:old${i}`),
  };
  const state = inboxDelete(full, ['app:n1'], ITEMS);
  expect(state.done).toEqual([]);
  expect(state.excluidos).toHaveLength(INBOX_EXCL_MAX);
  // The new key pushes out `app:old0`, the oldest of the full list.
  expect([state.excluidos[0], state.excluidos.at(-1)]).toEqual(['app:old1', 'app:n1']);
  expect(keys(inboxView(ITEMS, state))).not.toContain('app:n1');
});

it('the seen mark only moves forward', () => {
  const ahead = { ...EMPTY, seen: 20 };
  expect(inboxMarkAllRead(ahead, 10)).toBe(ahead);
  expect(inboxMarkAllRead(EMPTY, 10).seen).toBe(10);
});

it('mentions that came while their room was open are done', () => {
  const line = (id: string, more = {}) => ({ id, sender: 'ana', ts: 5, mention: true, ...more });
  const lines = [
    line('$1'),
    line('$2', { ts: 4 }),
    line('~3'),
    line('$4', { sender: 'me' }),
    line('$5'),
    line('$6', { mention: false }),
  ];
  // `$1` passes with ts equal to `since`. The others fail in turn: too early, an id without `$`,
  // the user's own line, already archived, no mention.
  expect(inboxSeenMentionKeys(lines, 5, 'me', { ...EMPTY, done: ['mention:$5'] })).toEqual(['mention:$1']);
});

it('completes whatever was stored', () => {
  expect(inboxState(null)).toEqual(EMPTY);
  expect(inboxState({ seen: 'x', done: [1, 'a'], excluidos: {} })).toEqual({ ...EMPTY, done: ['a'] });
});
