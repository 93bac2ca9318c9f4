/*
 * Exercises the update logic from the comparison of versions to the installation, without network
 * or device: `answering` stands in for `fetch`, and the check for scripts and the actions are
 * passed in as plain functions. The cases share only the constant `store` reply, which they spread
 * and override instead of changing it.
 */
import { expect, it } from 'vitest';
import type { AppUpdate } from '../inboxItems';
import {
  aplicarAtualizacao,
  CHECK_MIN_MS,
  checarAtualizacao,
  compareVersions,
  demoUpdate,
  ERRO_ATUALIZAR,
  podeChecar,
} from './update';

/**
 * Builds a real `Response`, so the code under test goes through its own `ok` check and JSON
 * parsing.
 */
const answering = (reply: unknown, status = 200) =>
  (async () => new Response(JSON.stringify(reply), { status })) as typeof fetch;

const store = { disponivel: true, versao: 'v1.10.0', tipo: 'binario', url: 'https://loja.example/app' };

// Parts compare as numbers: 10 beats 9 in the second place, though as text '1.10.0' sorts before
// '1.9.9'. A missing part counts as 0, so '1' loses to '1.0.1' at the third.
it.each([
  ['1.10.0', '1.9.9', 1],
  ['v2.0', '2.0.0-rc1', 0],
  ['1.2.3build4', '1.2.3', 0],
  ['1', '1.0.1', -1],
])('%s against %s', (a, b, order) => {
  // The comparator returns the difference of the first unequal parts, so only its sign is fixed.
  expect(Math.sign(compareVersions(a, b))).toBe(order);
});

it.each<[string, unknown, boolean, Partial<AppUpdate> | null]>([
  ['the store first', store, true, { tipo: 'binario', versao: 'v1.10.0', obrigatoria: false }],
  ['scripts, when the store has no address', { ...store, url: '' }, true, { tipo: 'ota', versao: '1.9.9' }],
  ['no scripts that the app can not load', { ...store, tipo: 'ota' }, false, null],
  ['nothing for the version that runs', { ...store, versao: 'v1.9.9-rc1' }, false, null],
  ['nothing for a malformed answer', { ...store, versao: 7 }, false, null],
])('offers %s', async (_, reply, isAvailable, offered) => {
  const found = await checarAtualizacao({
    apiBase: 'https://api.example//',
    plataforma: 'android',
    versaoApp: '1.9.9',
    checarOta: async () => ({ isAvailable }),
    f: answering(reply),
  });
  // For a null `offered` the `&&` passes null on, which demands that nothing was found.
  expect(found).toEqual(offered && expect.objectContaining(offered));
});

it('counts sources that fail as without an update', async () => {
  const away = async () => {
    throw new Error('away');
  };
  const asked = { apiBase: '', plataforma: 'android', versaoApp: '1', checarOta: away };
  expect(await checarAtualizacao({ ...asked, f: away })).toBeNull();
  // The body is a valid offer, so only the status of 500 can turn it down.
  expect(await checarAtualizacao({ ...asked, f: answering(store, 500) })).toBeNull();
});

it('checks every 15 minutes, and at once after the clock was set back', () => {
  const last = 1_000_000;
  const gaps = [CHECK_MIN_MS - 1, CHECK_MIN_MS, -1];
  // With 900,000 ms as the least gap, 1,899,999 is too early, 1,900,000 is due, and 999,999 lies
  // before `last`, so it is due too.
  expect(gaps.map((gap) => podeChecar(last, last + gap))).toEqual([false, true, true]);
  // A `last` of 0 means no check yet, so one is due after a single millisecond.
  expect(podeChecar(0, 1)).toBe(true);
});

it('fetches scripts before it starts them, and opens the store', async () => {
  const done: string[] = [];
  const actions = {
    baixar: async () => done.push('baixar'),
    recarregar: async () => done.push('recarregar'),
    abrir: async (url: string) => (url === 'x' ? Promise.reject(new Error()) : done.push(url)),
  };
  expect(await aplicarAtualizacao({ tipo: 'ota' }, actions)).toBe('');
  expect(await aplicarAtualizacao({ tipo: 'binario', url: 'loja' }, actions)).toBe('');
  expect(done).toEqual(['baixar', 'recarregar', 'loja']);
  expect(await aplicarAtualizacao({ tipo: 'binario', url: 'x' }, actions)).toBe(ERRO_ATUALIZAR);
  // Without an address the error comes back before `abrir` is called.
  expect(await aplicarAtualizacao({ tipo: 'binario' }, actions)).toBe(ERRO_ATUALIZAR);
});

it('shows an example only where the demonstration is on and its address asks for it', () => {
  expect(demoUpdate('?update=binario', true)).toMatchObject({ tipo: 'binario', url: expect.stringMatching(/^https:/) });
  // A bare `?update` parses to an empty string, not null, so it still counts as asked.
  expect(demoUpdate('?update', true)).toMatchObject({ tipo: 'ota' });
  expect([demoUpdate('?a=update', true), demoUpdate('?update', false)]).toEqual([null, null]);
});
