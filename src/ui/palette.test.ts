/*
 * Checks the command palette end to end: how one entry scores against a query, how scored entries
 * are ranked and cut, and how rooms turn into entries. The `channel` helper builds minimal channel
 * entries, so the cases vary only in label and unread count.
 */
import { expect, it } from 'vitest';
import type { RoomEntry } from '../session/records';
import { filtrarPaleta, type ItemPaleta, montarPaleta, PALETA_TELAS, paletaPontos } from './palette';

const channel = (label: string, unread = 0): ItemPaleta => ({ id: label, tipo: 'canal', label, unread });

it.each([
  ['  ', 'Início', 1],
  ['inicio', 'Início', 100],
  ['#rock', '#rock-br', 80],
  ['br', '#rock-br', 60],
  ['ock', '#rock-br', 40],
  ['notif', 'Caixa de entrada', 20],
  ['samba', '#rock-br', 0],
])('finds %j in "%s" with %i points', (query, label, points) => {
  // Labels that are not screens, such as `#rock-br`, find nothing here and become a channel below.
  const screen = PALETA_TELAS.find((item) => item.label === label);
  expect(paletaPontos(screen ?? channel(label), query)).toBe(points);
});

it('puts the best first, then the most unread, then as they came', () => {
  // For "rock", the three `#rock-` labels score 80 and `#arte-rock` scores 60, as only its second
  // word starts with it; `#x` scores 0 and drops out. Five unread lift `#rock-b` above its equals.
  const items = [channel('#arte-rock'), channel('#rock-a'), channel('#rock-b', 5), channel('#rock-c'), channel('#x')];
  expect(filtrarPaleta(items, 'rock').map(({ label }) => label)).toEqual([
    '#rock-b',
    '#rock-a',
    '#rock-c',
    '#arte-rock',
  ]);
  // Without a query nothing is ranked: the first two come back in their given order.
  expect(filtrarPaleta(items, '', 2)).toEqual(items.slice(0, 2));
});

it('makes entries of rooms and screens', () => {
  const rooms = [
    { id: '!a', kind: 'channel', name: '#rock', topic: 'Guitarras', unread: 2 },
    { id: '!b', kind: 'dm', name: 'lia', topic: '', unread: 0 },
  ] as RoomEntry[];
  expect(montarPaleta(rooms, [])).toEqual([
    { id: '!a', tipo: 'canal', label: '#rock', extra: 'Guitarras', unread: 2 },
    { id: '!b', tipo: 'conversa', label: 'lia', unread: 0 },
  ]);
});
