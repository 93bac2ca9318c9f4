/*
 * Checks how the permissions an app asks for become the ones it holds, and how app entries are
 * sorted, labelled and searched. A requested list is expanded against the catalogue and then split
 * by the approved list into granted and pending. The store helpers get unknown values to show
 * their fallbacks. The tests share no state, but two of them fix the sizes of the permission
 * tables.
 */
import { expect, it } from 'vitest';
import {
  APP_CALLS,
  APP_PERMISSIONS,
  appCallPermission,
  expandAppPermissions,
  grantedAppPermissions,
  isAppPermission,
  pendingAppPermissions,
} from './appPermissions';
import { type AppEntry, appCategoriesIn, appCategoryLabel, appMatches, appView, forRooms, forUsers } from './apps';

it('expands families, each permission once and in the order of the catalogue', () => {
  // The family `jogos` already brings in `jogos.placar`, so asking for it again adds nothing. The
  // number and the names outside the catalogue drop out.
  const asked = ['jogos', 'enquetes', 'jogos.placar', 5, 'constructor', 'webhooks'];
  expect(expandAppPermissions(asked)).toEqual(['enquetes', 'jogos.rodadas', 'jogos.placar', 'jogos.ranking.zerar']);
  expect(expandAppPermissions(undefined)).toEqual([]);
  expect(Object.keys(APP_PERMISSIONS)).toHaveLength(26);
});

// Without `reach`, a public app falls back to channels only. An app of one channel gets false
// twice even with a full `reach`, because the scope is tested first.
it.each<[Partial<AppEntry>, boolean, boolean]>([
  [{ scope: 'public' }, false, true],
  [{ scope: 'public', reach: ['user'] }, true, false],
  [{ scope: 'channel', reach: ['user', 'room'] }, false, false],
])('%o is for people: %s, for channels: %s', (app, people, channels) => {
  const entry = { id: 'a', name: 'A', ...app };
  expect([forUsers(entry), forRooms(entry)]).toEqual([people, channels]);
});

it('grants what the review approved, and everything before it', () => {
  // `estado` stands for two permissions, of which one is approved. The approved `jogos` gives
  // nothing, since the app never asked for it.
  const app = { id: 'a', name: 'A', permissions: ['estado'], approved_permissions: ['estado.ler', 'jogos'] };
  expect(grantedAppPermissions({ ...app, status: 'approved' })).toEqual(['estado.ler']);
  expect(pendingAppPermissions(app)).toEqual(['estado.escrever']);
  // The approved list narrows the grant only for a reviewed app that isn't its owner's own, so
  // here both permissions come back.
  for (const more of [{ status: 'pending' }, { status: 'approved', scope: 'user' }] as const)
    expect(grantedAppPermissions({ ...app, ...more })).toHaveLength(2);
});

it('knows the permission of each call', () => {
  expect(Object.keys(APP_CALLS)).toHaveLength(25);
  expect(APP_CALLS).toMatchObject({ store: 'armazenamento.canal.ler', apps: 'apps:usar:enquete' });
  // A store call reads or writes by its `op`. It is about the channel unless `scope` is `user` or
  // the third argument is false.
  expect([
    appCallPermission('store', { op: 'set' }),
    appCallPermission('store', { op: 'add', scope: 'user' }),
    appCallPermission('store', { op: 'list' }, false),
    appCallPermission('zembaroo'),
    appCallPermission('modal') ?? appCallPermission('constructor'),
  ]).toEqual([
    'armazenamento.canal.escrever',
    'armazenamento.pessoa.escrever',
    'armazenamento.pessoa.ler',
    'jogos.rodadas',
    undefined,
  ]);
});

it('takes an unknown category for "Outros", and an unknown view for the panel', () => {
  const odd = { id: 'a', name: 'A', category: 'x', view: 'x' };
  // The result follows the order of the category list, not of the apps, so `jogos` precedes
  // `outros`.
  expect(appCategoriesIn([odd, { ...odd, category: 'jogos' }]).map(({ id }) => id)).toEqual(['jogos', 'outros']);
  expect([appCategoryLabel('x'), appView(odd)]).toEqual(['Outros', 'panel']);
});

it('finds an app by its name and description as one text', () => {
  const app = { id: 'a', name: 'Café', description: 'Pão quente' };
  // "fé pao" matches across the end of the name and the start of the description. An empty query
  // finds every app, while "pão café" has the words in the wrong order.
  expect(['fé pao', ' QUENTE ', '', 'pão café'].map((query) => appMatches(app, query))).toEqual([
    true,
    true,
    true,
    false,
  ]);
});

it('knows only the permissions of the catalogue', () => {
  // `constructor` would pass a plain `in` test, as every ordinary object inherits it.
  expect([Object.keys(APP_PERMISSIONS)[0], 'constructor', null].map(isAppPermission)).toEqual([true, false, false]);
});
