/*
 * Checks the helpers behind the display settings and the room lists by plain calls, without
 * rendering anything. Stored preferences go in with wrong types and foreign keys, to show that
 * reading them falls back key by key instead of failing. The list tests fix the order of sections
 * and the cases in which a header is left out.
 */
import { expect, it } from 'vitest';
import type { RoomEntry } from '../session/records';
import {
  barOf,
  barPatch,
  DEFAULT_LAYOUT,
  layoutModelOf,
  nickBracketParts,
  parseLayout,
  windowForKey,
} from './layoutModel';
import { isSectionHeader, navSections, withFavoritesSection } from './listSections';
import { messageOptionsOf, messageOptionsPatch } from './messageOptions';

it('takes only real switches', () => {
  // Only the boolean true counts: the text 'true' and the number 1 both read as off, and null or
  // an array as no preferences.
  for (const prefs of [null, [], { nick_avatars: 'true', mono_messages: 1 }])
    expect(messageOptionsOf(prefs)).toEqual({ nickAvatars: false, monoMessages: false });
  // The stored keys have underscores, so the camel-case monoMessages is ignored here.
  expect(messageOptionsOf({ nick_avatars: true, monoMessages: true })).toEqual({
    nickAvatars: true,
    monoMessages: false,
  });
  // A value that isn't boolean is left out of the patch, so merging it can't overwrite what is
  // stored.
  expect(messageOptionsPatch({ nickAvatars: true, monoMessages: 'sim' as never })).toEqual({ nick_avatars: true });
});

it('puts favourites first and shows no header without need', () => {
  const room = (id: string, favorite: boolean) => ({ id, favorite, kind: 'channel' }) as RoomEntry;
  const [a, b, c] = [room('a', false), room('b', true), room('c', false)];
  expect(withFavoritesSection([a, b, c], 'Seus canais')).toEqual([
    { header: 'Favoritos' },
    b,
    { header: 'Seus canais' },
    a,
    c,
  ]);
  expect(withFavoritesSection([b], 'Seus canais')).toEqual([{ header: 'Favoritos' }, b]);
  expect(withFavoritesSection([a, c], 'Seus canais')).toEqual([a, c]);
  // null needs its own check, since its typeof is 'object' too.
  expect([{ header: 'Seus canais' }, a, null].map(isSectionHeader)).toEqual([true, false, false]);
});

it('reads a stored layout key by key', () => {
  const stored = { style: 'bolhas', bar: 'direita', avatars: true, navMini: 'sim', nickBrackets: '' };
  expect(parseLayout(stored, 'irc')).toEqual({
    ...DEFAULT_LAYOUT,
    style: 'irc',
    bar: 'direita',
    avatars: true,
    nickBrackets: '',
  });
  expect(parseLayout(null)).toEqual(DEFAULT_LAYOUT);
});

it('names the model of a layout, if it follows one', () => {
  expect(layoutModelOf(DEFAULT_LAYOUT)).toBe('moderno');
  expect(layoutModelOf({ ...DEFAULT_LAYOUT, style: 'irc', avatars: true })).toBe('compacto');
  // One field away from a model is enough to follow none.
  expect(layoutModelOf({ ...DEFAULT_LAYOUT, bar: 'direita' })).toBeUndefined();
});

// Keys count from one and "0" stands for the tenth window, so it gives index 9 with ten windows
// and nothing with nine.
it.each([
  ['1', 3, 0],
  ['0', 10, 9],
  ['0', 9, undefined],
  ['5', 3, undefined],
  ['a', 9, undefined],
])('key %s of %i windows opens %s', (key, count, index) => {
  expect(windowForKey(key, count)).toBe(index);
});

it('puts a colon only after the nick', () => {
  expect([nickBracketParts('<>'), nickBracketParts(':'), nickBracketParts('')]).toEqual([
    ['<', '>'],
    ['', ':'],
    ['', ''],
  ]);
});

it('reads back the place of the bar, and none from anything else', () => {
  expect([barPatch('embaixo'), { bar: 'em cima' }, null].map(barOf)).toEqual(['embaixo', undefined, undefined]);
});

// A missing favorite counts as false, and the channels take whatever isn't a direct conversation.
it('lists each room in one section, and a group among the channels', () => {
  const rooms = [{ kind: 'dm', favorite: true }, { kind: 'dm' }, { kind: 'group' }, { kind: 'channel' }] as never[];
  expect(navSections(rooms)).toEqual({ favorites: [rooms[0]], dms: [rooms[1]], channels: rooms.slice(2) });
});
