/*
 * Checks which photos of a timeline form an album. `photo` makes a line that counts as one unless
 * `more` spoils it, and `albumsOf` writes each album as its ids in a row, such as `abc`.
 */
import { expect, it } from 'vitest';
import type { ChatLine, LineMedia } from '../session/records';
import { albumShown, photoAlbums } from './albums';

const MINUTE = 60_000;
const photo = (id: string, minute: number, more: Partial<ChatLine> = {}) =>
  ({ id, sender: '@ana:vorla', kind: 'image', media: {}, ts: minute * MINUTE, ...more }) as ChatLine;

/**
 * Also holds `lead` and `hidden` against each other: the first id of each album is a key, and the
 * others are hidden.
 */
const albumsOf = (...lines: ChatLine[]) => {
  const { lead, hidden } = photoAlbums(lines);
  const albums = [...lead.values()].map((album) => album.map(({ id }) => id).join(''));
  expect([...hidden].join('')).toBe(albums.map((album) => album.slice(1)).join(''));
  expect([...lead.keys()].join('')).toBe(albums.map((album) => album[0]).join(''));
  return albums;
};

it('joins photos that one person sent in a row', () => {
  expect(albumsOf(photo('a', 0), photo('b', 4), photo('c', 8))).toEqual(['abc']);
  // Five minutes between `b` and `c` part them, while `c` above joins eight minutes after `a`: the
  // gap counts from the previous photo.
  expect(albumsOf(photo('a', 0), photo('b', 1), photo('c', 6), photo('d', 7))).toEqual(['ab', 'cd']);
});

it.each<[string, ChatLine]>([
  ['a text', photo('x', 1, { kind: 'text' })],
  ['a reply', photo('x', 1, { replyTo: { id: '$r', senderName: 'Bia', body: 'Oi' } })],
  ['a photo that was not sent', photo('x', 1, { failed: true })],
  ['a photo with a caption', photo('x', 1, { body: 'Praia', media: { name: 'a.png' } as LineMedia })],
  ['a removed photo', photo('x', 1, { removed: true })],
  ["another person's photo", photo('x', 1, { sender: '@bia:vorla' })],
])('ends an album at %s', (_, between) => {
  // With the line between them, `a` and `b` are runs of one, which make no album.
  expect(albumsOf(photo('a', 0), between, photo('b', 2))).toEqual([]);
});

it('shows four photos and counts the rest', () => {
  expect([3, 6].map(albumShown)).toEqual([
    { shown: 3, extra: 0 },
    { shown: 4, extra: 2 },
  ]);
});
