/*
 * Checks the keys of routes and how the navigation actions change the stack, with a plain variable
 * as the state.
 */
import { expect, it } from 'vitest';
import type { RouteEntry } from './context';
import { navActions, type Place, routeKey } from './navigation';

it('tells two records apart by their ids alone', () => {
  const key = (id: string, likes: number) => routeKey({ k: 'post', post: { id, likes } } as unknown as RouteEntry);
  expect(key('a', 0)).not.toBe(key('b', 0));
  expect(key('a', 0)).toBe(key('a', 1));
});

it('opens a screen once for two taps, and a room in the place of the last one', () => {
  let place: Place = { tab: 'canais', stack: [] };
  const nav = navActions((change) => {
    place = change(place);
  });
  nav.openRoom('!a');
  nav.push({ k: 'help' });
  nav.push({ k: 'help' });
  nav.push({ k: 'thread', roomId: '!a', lineId: '$1' });
  nav.openRoom('!b');
  // The second `help` adds nothing, and opening `!b` removes the room `!a` and its thread from
  // around it.
  expect(place).toEqual({ tab: 'canais', stack: [{ k: 'help' }, { k: 'room', id: '!b' }] });
  nav.push({ k: 'photos', roomId: '!b' });
  // The second call finds no screen of the room left and must leave `help` alone.
  for (const _ of [1, 2]) nav.closeRoom('!b');
  expect(place.stack).toEqual([{ k: 'help' }]);
});
