/*
 * Checks that each discovery tab keeps the right rooms, and that password refusals are told from
 * others.
 */
import { expect, it } from 'vitest';
import { DISCOVER_FILTERS, discoverFilter, needsChannelKey } from './discover';

it('sorts channels into their tabs', () => {
  const rooms = ['a', 'b', 'c'].map((roomId) => ({ roomId }));
  const tabs = DISCOVER_FILTERS.map(({ id }) => {
    const found = discoverFilter(rooms, new Set(['a']), id, { news: ['c', 'b'] });
    return [id, found.map(({ roomId }) => roomId).join('')];
  });
  // News was given as c, b, yet the rooms keep their own order; "destaques" got no list and stays
  // empty.
  expect(Object.fromEntries(tabs)).toEqual({ tudo: 'abc', novos: 'bc', seus: 'a', novidades: 'bc', destaques: '' });
});

it('knows a refusal for want of the password', () => {
  expect(['BAD KEY', 'canal com +k', 'banido'].map(needsChannelKey)).toEqual([true, true, false]);
});
