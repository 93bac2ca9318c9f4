/*
 * Pins down the rules by which conversations are chosen, named and shown, mostly as tables of
 * small inputs with their expected results. The largest part concerns `uniqueDms`: its tests build
 * rooms with one helper and vary age, state and the open room to show which of two conversations
 * with one partner stays. The rest covers requests, reactions, reply quotes, names in texts,
 * grouping, rejoining and previews. Everything runs on plain values, with times passed in as
 * numbers.
 */
import { expect, it } from 'vitest';
import type { ChatLine, RoomEntry } from '../session/records';
import {
  aggregateReactions,
  attentionCount,
  autoRejoinOn,
  continuesGroup,
  type DmRequest,
  directPartner,
  dmRequestState,
  dmTarget,
  entryTs,
  parseBlinkPref,
  replyFallback,
  shouldBlink,
  shouldRejoin,
  sinceEntry,
  stripReplyFallback,
  uniqueDms,
} from './conversation';
import { previewLines } from './linePreview';
import { type ChannelPiece, initials, mentions, mxidsToNames, splitChannels, splitNames } from './names';

it("shows a channel from the user's latest entry on", () => {
  const event = (ts: number, membership: string, prevMembership?: string, stateKey = '@eu:s') => ({
    type: 'm.room.member',
    stateKey,
    ts,
    membership,
    prevMembership,
  });
  // Only the events at 10 and 30 are entries of the user. The one at 40 goes from join to join,
  // which is no new entry, and the one at 50 belongs to somebody else.
  const events = [
    event(10, 'join'),
    event(20, 'leave', 'join'),
    event(30, 'join', 'leave'),
    event(40, 'join', 'join'),
    event(50, 'join', 'invite', '@gato:s'),
  ];
  const entry = entryTs(events, '@eu:s');
  expect([entry, entryTs([], '@eu:s')]).toEqual([30, 0]);
  const lines = [{ ts: 29 }, { ts: 30 }, { ts: 31 }];
  // The line at the moment of entry itself is kept, hence two of three. An entry of 0 means
  // unknown and hides nothing.
  expect([sinceEntry(lines, entry).length, sinceEntry(lines, 0).length]).toEqual([2, 3]);
});

// The homeserver's answer outweighs a stale invite, and anything the other person has sent ends
// the request. Only a leave that follows an invite and was made by the other person is a refusal;
// the same change made by the user is not.
it.each<[Partial<DmRequest>, 'pending' | 'refused' | undefined]>([
  [{ membership: 'invite' }, 'pending'],
  [{ membership: 'invite', server: 'invite' }, 'pending'],
  [{ membership: 'invite', server: 'leave' }, undefined],
  [{ membership: 'invite', spoke: true }, undefined],
  [{ membership: 'leave', prev: 'invite', changedBy: '@gato:s' }, 'refused'],
  [{ membership: 'leave', prev: 'invite', changedBy: '@eu:s' }, undefined],
  [{ membership: 'leave', prev: 'invite', changedBy: '@gato:s', spoke: true }, undefined],
  [{ membership: 'leave', prev: 'join', changedBy: '@gato:s' }, undefined],
])('knows the state of the request %j', (request, state) => {
  expect(dmRequestState({ other: '@gato:s', joined: 1, spoke: false, ...request })).toBe(state);
});

/**
 * The cast lets a test name only the fields it is about. The others are undefined at run time, and
 * comparisons such as `unread > 0` are then false.
 */
const room = (id: string, fields: Partial<RoomEntry>) => ({ id, kind: 'dm', ...fields }) as RoomEntry;

it('keeps one conversation for each partner', () => {
  // `aceita` beats the pending and the refused room by rank, and ties with `outra` until the last
  // rule, which takes the smaller id. A refused room stays when it is the only one, and a room
  // without a partner is never merged.
  const entries = [
    room('recusada', { dmUserId: '@gato:s', dmRefused: true }),
    room('espera', { dmUserId: '@gato:s', dmPending: true }),
    room('canal', { kind: 'channel' }),
    room('aceita', { dmUserId: '@gato:s' }),
    room('outra', { dmUserId: '@gato:s' }),
    room('sem par', {}),
    room('lontra', { dmUserId: '@lontra:s', dmRefused: true }),
  ];
  expect(uniqueDms(entries).map(({ id }) => id)).toEqual(['canal', 'aceita', 'sem par', 'lontra']);
});

const [written, pending] = [{ lastSenderId: '@gato:s' }, { dmPending: true, joined: 1 } as const];

// Two rooms opened within 60 s count as one, and the older wins even while pending, though `b` has
// the newer message. At 61 s the rank decides again. A room that is refused or that the partner
// has left takes no part in a race. Being written in beats age only if the room's rank is no
// worse, so a pending or unrecorded `b` loses to `a` despite its message. Once both are written
// in, the race is over and the ordinary rules apply.
it.each<[kept: string, Partial<RoomEntry>, seconds: number, b?: Partial<RoomEntry>, recorded?: string]>([
  ['a', pending, 1],
  ['a', {}, 0],
  ['b', {}, -1],
  ['b', pending, 61],
  ['b', { joined: 1 }, 1],
  ['b', { dmRefused: true, joined: 1 }, 1],
  ['b', {}, 1, written],
  ['b', pending, 1, written],
  ['a', {}, 1, { ...written, ...pending }],
  ['a', {}, 1, written, 'a'],
  ['a', written, -1],
  ['b', written, 1, written],
  ['a', written, -1, { ...written, ...pending }],
])('keeps %s of two that crossed, a being %j and older by %i s, b being %j, with %s recorded', (...row) => {
  const [kept, a, seconds, b, recorded = ''] = row;
  const entries = [
    room('b', { dmUserId: '@gato:s', joined: 2, lastTs: 2, ...b }),
    room('a', { dmUserId: '@gato:s', joined: 2, lastTs: 1, ...a }),
  ];
  // Starts from a value above 0, because `uniqueDms` takes an age of 0 as unknown and would skip
  // the race rules.
  const createdAt = (id: string) => 1e6 + (id === 'b' ? seconds * 1000 : 0);
  expect(uniqueDms(entries, new Map([[recorded, '@gato:s']]), createdAt).map(({ id }) => id)).toEqual([kept]);
});

const [encrypted, unread] = [{ encrypted: true }, { ...written, unread: 1 }];

// With no room open, unread messages decide before the time does; with one open, a message from
// the partner does. An encrypted open room drops its unencrypted rivals before any rule is asked.
// Between two rooms that both wait, the encrypted one wins, then the newer.
it.each<[kept: string, open: string, newest: Partial<RoomEntry>, older: Partial<RoomEntry>]>([
  // In the list
  ['newest', '', {}, encrypted],
  ['older', '', {}, unread],
  ['older', '', unread, { ...encrypted, ...unread }],
  ['newest', '', {}, { ...unread, left: {} as RoomEntry['left'] }],
  // The partner has left one
  ['older', '', { ...unread, joined: 1 }, {}],
  ['older', 'newest', { joined: 1 }, {}],
  // A secret is typed in an encrypted one
  ['older', 'older', unread, encrypted],
  ['older', 'older', unread, { ...encrypted, ...pending }],
  // The other person writes in another one, which may be muted and count nothing as unread
  ['newest', 'older', written, {}],
  ['newest', 'older', { ...encrypted, ...unread }, encrypted],
  ['older', 'newest', {}, { ...encrypted, ...unread }],
  ['newest', 'newest', encrypted, { ...encrypted, ...unread }],
  // What a notification led to stays
  ['older', 'older', {}, {}],
  ['older', 'older', encrypted, {}],
])('shows the %s of two conversations with somebody while "%s" is open, of %j and %j', (kept, open, newest, older) => {
  const entries = [
    room('newest', { dmUserId: '@gato:s', joined: 2, lastTs: 2, ...newest }),
    room('older', { dmUserId: '@gato:s', joined: 2, lastTs: 1, ...older }),
  ];
  // With `since` at 0, both `lastTs` values count as newer than the opening, so only the last
  // sender decides whether the other room waits.
  const screen = open ? { id: open, since: 0 } : undefined;
  // No creation times are passed, so the race rules stay out of these rows.
  expect(uniqueDms(entries, undefined, undefined, screen).map(({ id }) => id)).toEqual([kept]);
});

it('finds the partner of a direct conversation', () => {
  const me = { userId: '@eu:s', membership: 'join' };
  const gato = { userId: '@gato:s', membership: 'invite', direct: true };
  const left = { userId: '@lontra:s', membership: 'leave' };
  const partner = (members: Parameters<typeof directPartner>[0]['members'], rest = {}) =>
    directPartner({ me: '@eu:s', members, ...rest });
  // Somebody who has left still counts as a third member, and a creator missing from the list
  // proves that a third person was there. Without the direct flag on a member, the account's own
  // mark is enough. An alias rules the room out.
  expect([
    partner([me, gato]),
    partner([me, gato, left]),
    partner([me, gato], { creator: left.userId }),
    partner([me, { ...gato, direct: false }]),
    partner([me, { ...gato, direct: false }], { marked: true }),
    partner([me, gato], { alias: '#sala:s' }),
    partner([me, gato, { ...left, membership: 'invite' }]),
    partner([gato]),
  ]).toEqual(['@gato:s', null, null, null, '@gato:s', null, null, null]);
});

// In `Novo:Servidor.BR` only the part before the colon is lowered, as nobody known matches. Two
// people are named `duplo`, so the name is ambiguous and an id is made from it. `NickServ` goes to
// the own server even though somebody uses that name.
it.each([
  ['@Gato', '@gato:s'],
  ['Gato:S', '@gato:s'],
  ['Novo:Servidor.BR', '@novo:Servidor.BR'],
  ['capivara', '@lontra:s'],
  ['duplo', '@duplo:casa'],
  ['Ninguém', '@ninguém:casa'],
  ['NickServ', '@nickserv:casa'],
])('takes %j for %s', (typed, userId) => {
  const people = [
    { userId: '@gato:s', name: 'Duplo' },
    { userId: '@lontra:s', name: ' Capivara' },
    { userId: '@tucano:s', name: 'duplo' },
    { userId: '@cobra:s', name: 'NickServ' },
  ];
  expect(dmTarget(typed, 'casa', people)).toBe(userId);
});

it('counts reactions, once for each person and key', () => {
  const react = (id: string, target: string, key: string, sender: string) => ({
    id,
    target,
    key,
    sender,
    senderName: sender.toUpperCase(),
  });
  const reactions = [
    react('1', 'a', '👍', 'gato'),
    react('2', 'a', '__proto__', 'gato'),
    // Other clients add a variation selector.
    react('3', 'a', '👍\ufe0f', 'eu'),
    react('4', 'a', '👍', 'gato'),
    react('5', 'b', '👍', 'lontra'),
  ];
  // Reaction 4 repeats reaction 1 and is dropped, while 3 joins the same key once its variation
  // selector is removed. The key shown is the one that came first.
  expect([...aggregateReactions(reactions, 'eu')]).toEqual([
    [
      'a',
      [
        { key: '👍', count: 2, who: ['GATO', 'EU'], mine: '3' },
        { key: '__proto__', count: 1, who: ['GATO'] },
      ],
    ],
    ['b', [{ key: '👍', count: 1, who: ['LONTRA'] }]],
  ]);
});

it('quotes the answered message before a reply, and takes the quote off again', () => {
  const body = replyFallback('@gato:s', 'um\n\ntrês\nquatro', '> resposta\nfim');
  // Only three lines are quoted, so `quatro` is lost. The empty second line still gets its `>`, or
  // the quote would seem to end there.
  expect(body).toBe('> <@gato:s> um\n> \n> três\n\n> resposta\nfim');
  expect(stripReplyFallback(body)).toBe('> resposta\nfim');
  // A text that does not open with a quote is left alone, one that is all quote leaves nothing,
  // and the empty line after the quote may be missing.
  expect(['oi\n> a', '> a\n> b', '> a\nb'].map(stripReplyFallback)).toEqual(['oi\n> a', '', 'b']);
});

// Accented letters, also those written with a combining mark, continue a word, so `jo` is not
// found in `João`. A dot or hyphen joins names, a comma parts them, and signs with a meaning in
// patterns are taken literally.
it.each([
  ['oi, gato!', 'gato', true],
  ['@GATO', 'gato', true],
  ['gatos', 'gato', false],
  ['x.gato', 'gato', false],
  ['gato-bot', 'gato', false],
  ['oi [a|b]^', '[a|b]^', true],
  ['o João saiu', 'jo', false],
  ['o Luís e a Lu\u0301cia', 'lu', false],
  ['ó,luís', 'Luís', true],
  ['oi', '', false],
])('looks in %j for %j', (text, nick, found) => {
  expect(mentions(text, nick)).toBe(found);
});

it('shows user ids as nicks', () => {
  const names = new Map([
    ['@gato:s.br', 'Felino'],
    ['@lontra:s.br:8448', 'nome inválido'],
  ]);
  const text = '@gato:s.br, @lontra:s.br:8448 e @tucano:s.br viram @alguém';
  expect(mxidsToNames(text, (id) => names.get(id))).toBe('@Felino, @lontra e @tucano viram @alguém');
});

it('groups the lines of one person', () => {
  const line = (sender: string, ts: number) => ({ sender, ts });
  // The limit of 300,000 ms is exclusive, and a line older than the previous one starts a new
  // group. A change of day does not.
  const next = [line('a', 299_999), line('a', 300_000), line('a', -1), line('b', 1)];
  expect(next.map((later) => continuesGroup(line('a', 0), later))).toEqual([true, false, false, false]);
  expect(continuesGroup(undefined, line('a', 0))).toBe(false);
  const midnight = new Date(2026, 2, 4).getTime();
  expect(continuesGroup(line('a', midnight - 1), line('a', midnight))).toBe(true);
});

it('goes back only where somebody else took the user out', () => {
  const kicked = { membership: 'leave', prev: 'join', by: '@op:s', me: '@eu:s', channel: true, enabled: true };
  // Each case after the first changes one field of a kick that would lead back, so each condition
  // is shown to matter by itself.
  const cases = [{}, { by: '@eu:s' }, { by: '' }, { membership: 'ban' }, { prev: 'invite' }, { channel: false }];
  expect(cases.map((change) => shouldRejoin({ ...kicked, ...change }))).toEqual([
    true,
    false,
    false,
    false,
    false,
    false,
  ]);
  // Only an explicit `false` switches it off; a missing choice or a 0 does not.
  expect([undefined, {}, { on: false }, { on: 0 }].map(autoRejoinOn)).toEqual([true, true, false, true]);
});

it('counts what waits for the user', () => {
  const waiting = { unread: 5, highlight: 2 };
  const levels = ['all', 'mentions', 'mute'] as const;
  // All 5 unread, 2 highlights and nothing from the muted room make 7.
  expect(attentionCount(levels.map((notify) => ({ ...waiting, notify })))).toBe(7);
});

it('finds names in a text', () => {
  const people = [
    { userId: '1', name: 'gato' },
    { userId: '2', name: 'gato preto' },
    { userId: '3', name: 'x' },
    { userId: '4', name: 'a|(b' },
  ];
  // The longer name wins over the shorter one it contains, the `@` is left out of the piece, and
  // the name of one letter is not picked out.
  expect(splitNames('gato preto e @gato, gatos x a|(b', people)).toEqual([
    { text: 'gato preto', id: '2' },
    { text: ' e ' },
    { text: 'gato', id: '1' },
    { text: ', gatos x ' },
    { text: 'a|(b', id: '4' },
  ]);
});

// `#cafe1` has five hex digits and is a channel, whereas `#fff` and `#a1b2c3` have the form of
// colours and stay text. A sign inside a word starts no channel, and an empty text still gives one
// piece.
it.each<[string, ChannelPiece[]]>([
  ['veja #Canal.', [{ text: 'veja ' }, { text: '#Canal', channel: 'canal' }, { text: '.' }]],
  ['(#cafe1)', [{ text: '(' }, { text: '#cafe1', channel: 'cafe1' }, { text: ')' }]],
  ...['#123 #fff #a1b2c3 #a #a. x#canal', ''].map((text): [string, ChannelPiece[]] => [text, [{ text }]]),
])('finds the channels of %j', (text, pieces) => {
  expect(splitChannels(text)).toEqual(pieces);
});

it('makes initials', () => {
  expect(['@gato.preto', 'gato', '@', 'ana_bia caio'].map(initials)).toEqual(['GP', 'GA', '?', 'AB']);
});

it('previews the last things said', () => {
  const line = (body: string, fields: Partial<ChatLine> = {}) =>
    ({ kind: 'text', body, senderName: 'gato', ts: 1, ...fields }) as ChatLine;
  // The line of mere formatting codes, the join and the removed message do not use up the two
  // places, so `segunda` is reached. The result runs from older to newer.
  const lines = [
    line('primeira'),
    line('segunda'),
    line('\x0304\x0f '),
    line('entrou', { kind: 'join' }),
    line('some', { removed: true }),
    line('abcd\x0304,08efgh  ijk'),
  ];
  expect(previewLines(lines, 2, 9).map(({ text }) => text)).toEqual(['segunda', 'abcd…']);
});

it.each([
  [undefined, 1, false, true],
  ['0', 1, false, false],
  ['false', 1, false, false],
  ['1', 0, false, false],
  ['1', 1, true, false],
])('with the choice %s, %i unread and focus %s, blinking is %s', (choice, unread, focused, blinks) => {
  expect(shouldBlink(parseBlinkPref(choice), unread, focused)).toBe(blinks);
});
