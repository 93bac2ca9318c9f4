/*
 * Pins down the wording users see for app passwords, the commands and steps that connect each IRC
 * program, and the store that says whether the gateway is on. Most cases call pure functions with
 * fixed input, and the time texts get `NOW` passed in, so they don't depend on the day of the run.
 * Only the store holds state, so its case depends on the order of its loads.
 */
import { expect, it, vi } from 'vitest';
import {
  type AppPassword,
  appPasswordGroups,
  appPasswordKindLabel,
  appPasswordKindsFor,
  appPasswordName,
  appPasswordNameError,
  createIrcGatewayStore,
  defaultAppPasswordKind,
  IRC_CLIENTS,
  IRC_DEFAULT_HOST,
  ircConnectCommand,
  ircConnectionLine,
  ircGatewayReasonError,
  ircSteps,
  ircTarget,
  lastUsedText,
  shortDate,
} from './gateway';

/**
 * Noon in local time, because "ontem" goes by calendar days: 36 hours earlier is still 2 March, 47
 * hours earlier is already 1 March.
 */
const NOW = new Date(2026, 2, 3, 12).getTime();
const HOUR = 3_600_000;

// The limit counts letters, not UTF-16 units: 40 emojis have a `length` of 80 and pass. A tab
// becomes a space before the control check, while \x07 stays and is refused.
it.each([
  ['   ', 'Dê um nome para lembrar onde usa (como "Notebook irssi").'],
  ['a'.repeat(41), 'Até 40 letras.'],
  ['🎉'.repeat(40), null],
  ['a\x07b', 'Sem caracteres de controle.'],
  ['Meu\tPC', null],
])('checks the name %j', (name, error) => {
  expect(appPasswordNameError(name)).toBe(error);
});

it.each([
  [0, 'Nunca usada'],
  [NOW + HOUR, 'Usada agora · de 10.0.0.1'],
  [NOW - 90_000, 'Usada há 1 min · de 10.0.0.1'],
  [NOW - 36 * HOUR, 'Usada ontem · de 10.0.0.1'],
  [NOW - 47 * HOUR, 'Usada há 2 dias · de 10.0.0.1'],
  [NOW - 29 * 24 * HOUR, 'Usada há 29 dias · de 10.0.0.1'],
  [new Date(2026, 0, 9, 12).getTime(), 'Usada em 9 jan · de 10.0.0.1'],
])('says when a password was used: %j', (time, text) => {
  // A time ahead of `NOW` is clamped to zero elapsed, hence "agora"; a time of 0 counts as never
  // used.
  expect(lastUsedText({ last_used_at: time, last_ip: '10.0.0.1' } as AppPassword, NOW)).toBe(text);
});

it('shows names, dates and kinds', () => {
  expect(appPasswordName(' Meu \n PC ')).toBe('Meu PC');
  expect(appPasswordGroups('-ab--cd-')).toEqual(['ab', 'cd']);
  expect(shortDate(new Date(2025, 2, 3).getTime(), NOW)).toBe('3 mar 2025');
  expect(['irc', undefined, 'mirc', 'constructor'].map(appPasswordKindLabel)).toEqual([
    'Cliente IRC',
    'Cliente IRC',
    'mIRC',
    'Outro app',
  ]);
  expect(appPasswordKindsFor(false).map(({ id }) => id)).toEqual(['api', 'outro']);
  expect([true, false].map(defaultAppPasswordKind)).toEqual(['mirc', 'api']);
});

it('tells each program how to connect', () => {
  const local = { allowed: true, host: 'irc.exemplo', dev: { host: 'localhost', port: 6698 } };
  expect(ircTarget(local, true)).toEqual({ host: 'localhost', port: 6698 });
  expect(ircTarget({ allowed: true }, true)).toEqual({ host: IRC_DEFAULT_HOST, port: 6697 });
  // `$&` would insert the matched placeholder if the password were a replacement string; a
  // replacer function keeps it literal. Without `local` the main host is used, with the default
  // port.
  expect(ircConnectCommand('mirc', '@ana:vorla', '$&-{host}', ircTarget(local))).toBe(
    '/server -e irc.exemplo +6697 ana:$&-{host}',
  );
  expect(ircConnectCommand('irssi', '@ana:vorla')).toBe(`/connect -tls ${IRC_DEFAULT_HOST} 6697 <sua-senha> ana`);
  for (const { id } of IRC_CLIENTS) {
    const steps = ircSteps(id, '@ana:vorla');
    expect(steps).toHaveLength(5);
    expect(steps!.join()).not.toMatch(/[{}]/);
  }
  expect(ircSteps('constructor', '@ana:vorla')).toBeUndefined();
});

it('asks once whether the gateway is on, also after a failure, unless it is forced', async () => {
  const loader = vi.fn().mockRejectedValueOnce(new Error()).mockResolvedValue({ enabled: false });
  const store = createIrcGatewayStore(loader);
  const heard = vi.fn();
  store.subscribe(heard);
  // Both calls share one promise, and the later unforced load reuses it although the loader
  // rejected. The value stays true.
  await Promise.all([store.load(), store.load()]);
  await store.load();
  expect([store.get(), loader.mock.calls.length]).toEqual([true, 1]);
  await store.load(true);
  await store.load(true);
  // Two forced loads both answer false, but listeners hear only the change from true.
  expect([store.get(), heard.mock.calls.length]).toEqual([false, 1]);
});

it('names where to connect, and as whom', () => {
  expect(ircConnectionLine('@ana:x', { host: 'irc.test', port: 7000 })).toMatch(
    /^irc\.test:7000 \(TLS\) · usuário ana ·/,
  );
});

it('wants a reason of at most 200 letters for switching the gateway', () => {
  // Blanks at the ends don't count: the second reason is 202 characters long, 200 once trimmed.
  expect([' ', ` ${'a'.repeat(200)} `, 'a'.repeat(201)].map(ircGatewayReasonError)).toEqual([
    'Diga o motivo; ele vai para a auditoria.',
    null,
    'Até 200 letras.',
  ]);
});
