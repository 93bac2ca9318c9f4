/*
 * Pins down the pure rules of the people, post and forum searches: how typed text becomes a query,
 * which channels are searched and in what order, how hits are merged, and what the friendship
 * button and the error texts say. The inputs sit mostly at the edges of a rule, so changing a
 * limit in search.ts should fail here.
 */
import { expect, it } from 'vitest';
import type { ForumTopic } from '../community/forum';
import {
  classifySearch,
  contentSearchQuery,
  type ForumSearchChannel,
  forumHits,
  forumSearchChannels,
  mergeForumHits,
  nextFriendState,
  type PeopleQuery,
  personButton,
  searchErrorText,
  toggledPrefs,
} from './search';

it.each<[string, PeopleQuery | null]>([
  [' @ana:vorla.example ', { kind: 'nick', query: 'ana' }],
  ['@an', null],
  ['Ana@Exemplo.com', { kind: 'email', query: 'ana@exemplo.com' }],
  ['ana@exemplo', { kind: 'nick', query: 'ana@exemplo' }],
  ['+55 (11) 91234-5678', { kind: 'telefone', query: '+55 (11) 91234-5678' }],
  ['123-4567', { kind: 'nick', query: '123-4567' }],
  ['1234567890123456', { kind: 'nick', query: '1234567890123456' }],
  [`${'a'.repeat(254)}@b.c`, { kind: 'nick', query: 'a'.repeat(254) }],
  ['  ', null],
])('searches people for %j', (typed, query) => {
  expect(classifySearch(typed)).toEqual(query);
});

it('cleans a query for posts and topics', () => {
  expect(['  ', '#a', ' # ab ', '🎉', 'a'.repeat(101)].map(contentSearchQuery)).toEqual([
    null,
    null,
    'ab',
    null,
    'a'.repeat(100),
  ]);
  // The text has 1 + 60 × 2 = 121 UTF-16 units, and a plain cut at 100 would end on the first half
  // of an emoji. encodeURIComponent throws on such a lone half.
  expect(() => encodeURIComponent(contentSearchQuery(`a${'🎉'.repeat(60)}`)!)).not.toThrow();
});

const channel = (roomId: string, fields: Partial<ForumSearchChannel> = {}): ForumSearchChannel => {
  return { roomId, name: roomId, members: 5, minAge: 13, joined: false, ...fields };
};

it('searches forums that the account may read, its own channels first', () => {
  const channels = [
    channel('small', { members: 1 }),
    channel('big', { members: 9, joinRule: 'public' }),
    channel('mine', { joined: true }),
    channel('invite', { joinRule: 'invite' }),
    channel('unlisted', { members: -1 }),
    channel('teen', { minAge: 16 }),
    channel('unknown', { minAge: undefined, members: 0 }),
  ];
  const found = (...who: Parameters<typeof forumSearchChannels> extends [unknown, ...infer Rest] ? Rest : never) =>
    forumSearchChannels(channels, ...who).map(({ roomId }) => roomId);
  // The joined channel leads, then members decide: 9, 5, 1, 0. The invite-only and the unlisted
  // channel are gone, and a missing minimum age counts as 0.
  expect(found('18+')).toEqual(['mine', 'big', 'teen', 'small', 'unknown']);
  expect(found('13-17', 16)).toContain('teen');
  expect(found('13-17', 15)).not.toContain('teen');
  // Without an exact age, the band alone does not open the channel for 16 and over.
  expect(found('13-17')).toEqual(['mine', 'big', 'small', 'unknown']);
  expect([found('unknown'), found('under13', 12)]).toEqual([[], []]);
  expect(forumSearchChannels(Array(20).fill(channel('a')), '18+')).toHaveLength(12);
});

it('joins the topics of several channels, newest activity first', () => {
  const topic = (lastActivity: number) =>
    ({ title: 'Dúvida', body: '', senderName: '', replies: [], lastActivity }) as unknown as ForumTopic;
  // The query has no accent while the title "Dúvida" has one, so this also checks that accents
  // don't matter.
  const hits = (room: string, ...times: number[]) => forumHits(room, room, times.map(topic), 'duvida');
  expect(hits('a', 1, 3, 2).map(({ thread }) => thread.lastActivity)).toEqual([3, 2, 1]);
  const many = Array.from({ length: 20 }, (_, index) => index);
  // There are 20 + 21 = 41 hits. After 99 come the pairs from 19 down to 6, which makes 29, so the
  // thirtieth is one of the two with 5.
  const merged = mergeForumHits([hits('a', ...many), hits('b', 99, ...many)]);
  expect(merged).toHaveLength(30);
  expect([merged[0]!.roomId, merged.at(-1)!.thread.lastActivity]).toEqual(['b', 5]);
});

it('leads from one friendship state to the next', () => {
  const states = ['none', 'incoming', 'outgoing', 'friends'] as const;
  // Object.values follows the order in which personButton writes its properties: label, action,
  // primary.
  expect(states.map((state) => Object.values(personButton(state)).join())).toEqual([
    'Adicionar,request,true',
    'Aceitar,accept,true',
    'Pedido enviado,none,false',
    'Amigos,none,false',
  ]);
  expect(states.map(nextFriendState)).toEqual(['outgoing', 'friends', 'outgoing', 'friends']);
});

it('lays loaded preferences over the defaults and explains failures', () => {
  expect(toggledPrefs(null, 'por_email', true)).toMatchObject({ por_nick: true, por_email: true, por_telefone: false });
  expect(toggledPrefs({ por_nick: false }, 'por_email', true).por_nick).toBe(false);
  expect([{ status: 429 }, new Error('caiu'), undefined].map(searchErrorText)).toEqual([
    'Muitas buscas seguidas. Espere um minuto e tente de novo.',
    'caiu',
    'Não foi possível pesquisar agora.',
  ]);
});
