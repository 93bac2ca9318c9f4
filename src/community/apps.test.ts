import { expect, it } from 'vitest';
import { APP_PERMISSIONS, type AppEntry, expandAppPermissions, forRooms, forUsers } from './apps';

it('expands families, each permission once and in the order of the catalogue', () => {
  const asked = ['jogos', 'enquetes', 'jogos.placar', 5, 'constructor', 'webhooks'];
  expect(expandAppPermissions(asked)).toEqual(['enquetes', 'jogos.rodadas', 'jogos.placar', 'jogos.ranking.zerar']);
  expect(expandAppPermissions(undefined)).toEqual([]);
  expect(Object.keys(APP_PERMISSIONS)).toHaveLength(26);
});

it.each<[Partial<AppEntry>, boolean, boolean]>([
  [{ scope: 'public' }, false, true],
  [{ scope: 'public', reach: ['user'] }, true, false],
  [{ scope: 'channel', reach: ['user', 'room'] }, false, false],
])('%o is for people: %s, for channels: %s', (app, people, channels) => {
  const entry = { id: 'a', name: 'A', ...app };
  expect([forUsers(entry), forRooms(entry)]).toEqual([people, channels]);
});
