/*
 * Tests the mini-app rules from the store to a running sample. One small store of apps serves the
 * tests of listing, installing and calling, each entry differing in scope, status, reach or owner.
 * Commands, names and icons are checked against the chat's real command words and icon paths, so a
 * change there can fail a test here.
 */
import { expect, it } from 'vitest';
import { BUILTIN_COMMANDS } from '../../text/commandWords';
import { ICON_PATHS } from '../../ui/iconPaths';
import type { AppEntry } from '../apps';
import { planAppCall } from './calls';
import { appCommandFor, appCommandOnServer, appsFromSurfaces, appsWithVisibleCommands } from './commands';
import { activeApps, appsTabs, installChanges, installedAnywhere, installTargets, noInstallChanges } from './installs';
import * as names from './names';
import { HELLO_WORLD_APP } from './sample';

/**
 * An approved public app named after its id; `more` overrides any of it.
 */
const app = (id: string, more: Partial<AppEntry> = {}): AppEntry => ({
  id,
  name: id,
  scope: 'public',
  status: 'approved',
  ...more,
});
/**
 * Joins the ids in order, so the expectations check the sorting as well.
 */
const ids = (apps: AppEntry[]) => apps.map(({ id }) => id).join(' ');

const STORE = [
  app('dados', { description: 'Rolagem aleatória' }),
  app('quiz'),
  app('notas', { reach: ['user'], installed: true }),
  app('agendar', { name: 'Agendar mensagem', reach: ['user'], installed: true, default: true }),
  app('recusado', { status: 'rejected', owner: '@eu' }),
  app('rascunho', { scope: 'channel', room_id: '!outra', status: 'pending', owner: '@eu' }),
  app('local', { scope: 'channel', room_id: '!sala' }),
];

it('lists the apps that work in a room, and those of the store', () => {
  // `dados` is missing because the room doesn't have it, and `recusado` although the room lists
  // it, being rejected. `rascunho` counts for its owner even while pending and tied to another
  // room.
  expect(ids(activeApps(STORE, '!sala', ['quiz', 'recusado'], '@eu'))).toBe('quiz notas agendar rascunho local');
  const { market, installed, mine } = appsTabs(STORE, '@eu', '', ['quiz']);
  expect([market, installed, mine].map(ids)).toEqual(['dados', 'agendar quiz notas', 'recusado rascunho']);
  // The search ignores outer spaces, case and accents, and finds the word in the description, not
  // in the name.
  expect(ids(appsTabs(STORE, '@eu', ' ALEATORIA ').market)).toBe('dados');
});

it('changes only the installations that the user manages', () => {
  const channels = [
    { id: 'z', name: 'zoo', canManage: true, installed: true },
    { id: 'a', name: 'alheio', canManage: false, installed: false },
    { id: 'e', name: 'época', canManage: true, installed: false },
  ];
  const targets = installTargets(app('quiz'), channels);
  // Channels that the user manages come first, then the order is by name, with "época" before
  // "zoo" despite its accent.
  expect([targets.channels.map(({ id }) => id), installedAnywhere(targets)]).toEqual([['e', 'z', 'a'], true]);
  // Channel `a` was picked but isn't the user's to manage, so it is ignored. `z` was installed and
  // isn't picked, so it goes.
  expect(installChanges(targets, { me: true, channels: ['a', 'e'] })).toEqual({ add: ['e'], remove: ['z'] });
  // `notas` reaches only users, so the picked channel changes nothing and only the personal
  // installation is removed.
  const personal = installChanges(installTargets(STORE[2]!, channels), { me: false, channels: ['e'] });
  expect([personal, noInstallChanges(personal)]).toEqual([{ add: [], remove: [], me: false }, false]);
});

it('finds commands, and narrows them by level and surface', () => {
  // `join` collides with a command of the chat, and `constructor` with a member that every plain
  // object inherits, which a careless lookup would find.
  const commands = [{ name: 'rolar' }, { name: 'join' }, { name: 'constructor', min_level: 50 }];
  const dice = app('dados', { commands, server_commands: ['rolar'], actions: [{ id: 'a', label: 'A' }] });
  const call = (line: string, aliases?: Record<string, string>) =>
    appCommandFor(line, [dice], BUILTIN_COMMANDS, aliases)?.call;
  // The name is lowercased and the outer spaces go, but the line break within the arguments stays.
  expect(call(' /ROLAR  2d6\n+1 ')).toEqual({ name: 'rolar', args: '2d6\n+1' });
  expect(call('/constructor')).toEqual({ name: 'constructor', args: '' });
  // The chat's own command wins, then the user's alias; "!" can't be part of a command word.
  for (const found of [call('/join'), call('/rolar', { rolar: '/me' }), call('/rolar!')]) expect(found).toBeUndefined();
  expect(['rolar', 'join'].map((name) => appCommandOnServer(dice, name))).toEqual([true, false]);

  // Level 49 hides the command that needs 50. With showAll nothing is filtered, and the very same
  // object comes back.
  expect(appsWithVisibleCommands([dice], 49)[0]?.commands).toHaveLength(2);
  expect(appsWithVisibleCommands([dice], 0, true)[0]).toBe(dice);
  const surfaces = {
    commands: [{ app: 'dados', name: 'rolar' }],
    actions: [],
    views: [{ app: 'dados', view: 'modal' }],
  };
  // `mudo` has no commands or actions to switch off, so it passes unchanged. `fora` has commands
  // but none switched on, so it is dropped.
  expect(appsFromSurfaces([dice, app('mudo'), app('fora', { commands })], surfaces)).toEqual([
    { ...dice, commands: [{ name: 'rolar' }], actions: [], view: 'modal' },
    app('mudo'),
  ]);
});

// A check must give something falsy for the good values and truthy for the bad ones, hence the
// negated isAppEmoji.
it.each<[string, (value: string) => unknown, string[], string[]]>([
  ['nick', names.botNickError, [' @Dado-2', ' '], ['d', '2d', 'NickServ', 'a'.repeat(18)]],
  ['command', (name) => names.appCommandNameError(name, BUILTIN_COMMANDS), ['/rolar'], ['Rolar', '', '/join']],
  [
    'file',
    (name) => names.appFileNameError(name, ['a.js']),
    ['b.min.css'],
    ['A.js', 'a.js', 'a.ts', `${'a'.repeat(41)}.js`],
  ],
  ['event', names.hookEventError, ['a.b', 'a.b_2.c'], ['a', 'a.b.c.d', 'A.b']],
  ['view', names.appViewError, ['', 'modal'], ['janela']],
  ['emoji', (text) => !names.isAppEmoji(text), ['★', '🇧🇷'], ['é', 'ab', '🎲'.repeat(9), '🎲 ']],
])('checks a %s', (_, check, good, bad) => {
  // Only the bad values may remain, so a failure shows which value was judged wrongly.
  expect([...good, ...bad].filter((value) => check(value))).toEqual(bad);
});

it('offers only icons that the kit has', () => {
  // The count is fixed, so it has to be raised when an icon that the kit has is added to the list.
  expect(names.APP_ICONS.filter((name) => name in ICON_PATHS)).toHaveLength(35);
});

it.each<[string, string, object]>([
  [' Agendar   Mensagém', 'New', { ok: true, method: 'schedule', args: {} }],
  ['agendar', 'constructor', { error: 'Agendar mensagem não tem o comando "constructor" (use: criar)' }],
  ['quiz', 'criar', { error: 'app padrão "quiz" não encontrado' }],
  ['eventos', 'x', { error: 'o app não tem a permissão "apps:usar:eventos"' }],
])('plans a call to %s: %s', (reference, command, plan) => {
  const apps = [...STORE, app('eventos', { default: true })];
  // The first name folds to "agendar-mensagem" and "New" to "criar"; the list [1] is no record, so
  // the arguments come out empty. For `eventos` the missing permission is reported before the
  // unknown command.
  expect(planAppCall(apps, ['apps:usar:agendar'], reference, command, [1])).toMatchObject(plan);
});

it('has a sample that greets and fills the message field', async () => {
  const page: { textContent?: string; onclick?(): void }[] = [];
  const said: string[] = [];
  const ready = Promise.resolve({ user: { name: 'Ana' } });
  const say = (text: string) => said.push(text);
  // Stands in for the browser's document: appended elements collect in `page`. Without bind, push
  // would act on `body` instead of the array.
  const document = { createElement: () => ({}), body: { append: page.push.bind(page) } };
  // The sample is source text, so it is compiled with the two fakes as its parameters.
  new Function('chat', 'document', HELLO_WORLD_APP)({ ready, compose: say, notify: say }, document);
  // Lets the work that waits for `ready` finish before the page is read.
  await ready;
  page[2]?.onclick?.();
  // compose and notify both add to `said`, so 2 counts the calls of either.
  expect([page[0]?.textContent, page[1]?.textContent, said.length]).toEqual([
    'Olá, Ana!',
    'Você está fora de um canal.',
    2,
  ]);
});
