/*
 * Checks how a room's events fold into topics, and how those topics are then searched, filtered
 * and marked as unread or new. Most tests run `buildForum` on the shared `EVENTS`, adding or
 * removing a few events, and look at the topics that come out. Times are small numbers, so the
 * order of events and the latest activity can be worked out by hand.
 */
import { expect, it } from 'vitest';
import {
  buildForum,
  type CommunityEvent,
  categoryId,
  filterForum,
  forumIsNew,
  forumNewCount,
  forumUnread,
  forumView,
} from './forum';

const [POST, REPLY, RESOLVE] = ['post', 'reply', 'resolve'].map((kind) => `net.brevantis.forum.${kind}`) as [
  string,
  string,
  string,
];

/**
 * The author is "ana" unless a test says otherwise, so she owns both topics and may resolve them.
 */
const event = (id: string, type: string, ts: number, content: object, sender = 'ana'): CommunityEvent => {
  return { id, type, sender, senderName: sender, ts, content: { ...content }, redacted: false };
};

const isStaff = (userId: string) => userId === 'op';

/**
 * Listed newest first, with the post after its replies, so the fold can't rely on the order given.
 * The replies form a circle: r1 answers r3, r3 answers r2, and r2 answers r1.
 */
const EVENTS = [
  event('p2', POST, 20, { title: ' Regras ', body: ' nenhuma ' }),
  event('r3', REPLY, 14, { post: 'p1', body: 'Obrigada', reply_to: 'r2' }),
  event('r2', REPLY, 13, { post: 'p1', body: 'Assim', reply_to: 'r1' }, 'bia'),
  event('r1', REPLY, 12, { post: 'p1', body: 'Como?', reply_to: 'r3' }),
  event('p1', POST, 10, { title: 'Dúvida', category: 'geral' }),
];

it('folds events into topics, and links a reply only to an earlier one', () => {
  const [rules, doubt] = buildForum(EVENTS);
  expect(rules).toMatchObject({ id: 'p2', title: 'Regras', body: ' nenhuma ', lastActivity: 20 });
  expect(doubt).toMatchObject({ id: 'p1', category: 'geral', lastActivity: 14 });
  // When r1 (12) is folded, r3 (14) is not yet known, so r1 gets no quote and the circle breaks
  // there.
  expect(doubt?.replies.map(({ id, replyTo }) => [id, replyTo?.id])).toEqual([
    ['r1', undefined],
    ['r2', 'r1'],
    ['r3', 'r2'],
  ]);
});

// Each resolve event first clears the earlier state. With s2 at 31 saying false after s1 at 30,
// neither `resolved` nor `solution` remains, although s2 comes first in the list.
it.each<[string, CommunityEvent[], object]>([
  [
    'the author resolves',
    [event('s1', RESOLVE, 30, { post: 'p1', resolved: true, solution: 'r2' })],
    { solution: 'r2' },
  ],
  ['a stranger can not', [event('s1', RESOLVE, 30, { post: 'p1', resolved: true }, 'bia')], { resolved: undefined }],
  ['staff can', [event('s1', RESOLVE, 30, { post: 'p1', resolved: true }, 'op')], { resolved: true }],
  [
    'the latest word counts',
    [
      event('s2', RESOLVE, 31, { post: 'p1', resolved: false }),
      event('s1', RESOLVE, 30, { post: 'p1', resolved: true, solution: 'r2' }),
    ],
    { resolved: undefined, solution: undefined },
  ],
  [
    "another topic's reply solves nothing",
    [
      event('r9', REPLY, 21, { post: 'p2', body: 'Oi' }),
      event('s1', RESOLVE, 30, { post: 'p1', resolved: true, solution: 'r9' }),
    ],
    { resolved: true, solution: undefined },
  ],
])('resolving: %s', (_, resolves, expected) => {
  const topic = buildForum([...resolves, ...EVENTS], isStaff).find(({ id }) => id === 'p1')!;
  // Copying both fields into a new object gives a deleted one the value undefined, which the table
  // can name.
  expect({ resolved: topic.resolved, solution: topic.solution }).toMatchObject(expected);
  // Resolving at 30 is not activity: the last reply, at 14, still decides the topic's place.
  expect(topic.lastActivity).toBe(14);
});

it('a removed reply is neither quoted nor a solution, a removed post takes its topic along', () => {
  const removed = (id: string) => EVENTS.map((other) => ({ ...other, redacted: other.id === id }));
  const solved = event('s1', RESOLVE, 30, { post: 'p1', resolved: true, solution: 'r2' });
  const topic = buildForum([solved, ...removed('r2')]).find(({ id }) => id === 'p1');
  // The two left are r1, which names a later reply, and r3, whose quoted r2 is gone.
  expect(topic?.replies.map(({ replyTo }) => replyTo)).toEqual([undefined, undefined]);
  expect(topic).not.toHaveProperty('solution');
  expect(buildForum(removed('p1')).map(({ id }) => id)).toEqual(['p2']);
});

it('a reply needs words or a valid attachment', () => {
  // In the first reply one attachment lacks an address and the other a name, so nothing valid is
  // left. The second keeps its unknown field `blurhash`.
  const replies = [
    { body: ' ', attachments: [{ name: 'a' }, { url: 'mxc://a/b' }] },
    { body: ' ', attachments: [{ name: 'a', url: 'mxc://a/b', blurhash: 'LEHV6n' }] },
  ].map((content, i) => event(`r${i}`, REPLY, 50 + i, { post: 'p2', ...content }));
  expect(buildForum([...replies, ...EVENTS])[0]?.replies).toMatchObject([
    { id: 'r1', attachments: [{ name: 'a', blurhash: 'LEHV6n' }] },
  ]);
});

it('finds topics without their accents, also by what was answered', () => {
  const topics = buildForum(EVENTS);
  const found = (query: string, category?: string) => filterForum(topics, query, category).map(({ id }) => id);
  expect(found('duvida')).toEqual(['p1']);
  expect(found(' ASSIM ')).toEqual(['p1']);
  // The search puts the least recently active topic first, 14 before 20, the reverse of
  // `buildForum`.
  expect(found('')).toEqual(['p1', 'p2']);
  expect(found('regras', 'geral')).toEqual([]);
});

it('a topic waits for an answer until somebody else than its author writes', () => {
  // The author's own reply does not count as an answer, while p1 has one from bia and drops out.
  const alone = event('r0', REPLY, 21, { post: 'p2', body: 'Alguém?' });
  expect(forumView(buildForum([alone, ...EVENTS]), 'sem-resposta').map(({ id }) => id)).toEqual(['p2']);
});

// The topic's last word is ana's, at 14. The later of the two visits counts: after 5 and 13 it is
// unread for bia, after 14 and 5 it is not.
it.each([
  ['never looked', 0, 0, 'bia', false],
  ['something new', 5, 13, 'bia', true],
  ['seen in the forum', 14, 5, 'bia', false],
  ['the last word is mine', 5, 5, 'ana', false],
])('unread: %s', (_, forumSeen, topicSeen, me, expected) => {
  const topic = buildForum(EVENTS).find(({ id }) => id === 'p1')!;
  expect(forumUnread(topic, forumSeen, topicSeen, me)).toBe(expected);
});

it.each([
  ['Dúvidas gerais', [], 'duvidas-gerais'],
  ['Geral', ['geral', 'geral-2'], 'geral-3'],
  ['?!', [], 'categoria'],
])('the category %s gets an id of its own', (name, existing, id) => {
  expect(categoryId(name, existing)).toBe(id);
});

it("marks others' topics since the last visit as new, none at the first, and counts those with new replies too", () => {
  // The cast lets these partial topics through; they hold just the fields that the two functions
  // read.
  const topics = [
    { ts: 9, lastActivity: 9, sender: '@b' },
    { ts: 9, lastActivity: 9, sender: '@eu' },
    { ts: 1, lastActivity: 9, sender: '@b' },
  ] as never[];
  expect([5, 0].map((since) => topics.filter((one) => forumIsNew(one, since, '@eu')))).toEqual([[topics[0]], []]);
  // The count includes the viewer's own topic, and activity at exactly 9 is not later than a visit
  // at 9.
  expect([5, 9].map((since) => forumNewCount(topics, since))).toEqual([3, 0]);
});
