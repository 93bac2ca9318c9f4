/*
 * Checks how addresses are cleaned up, when decidirEntrada switches between them, and which one is
 * chosen at the start. The switching tests feed made-up latencies to pure functions, carrying the
 * state from round to round. The last test measures real local servers.
 */
import { expect, it } from 'vitest';
import { listen } from '../../../server/listen';
import {
  decidirEntrada,
  entradasDaConfig,
  entradasDoWellKnown,
  escolherEntrada,
  estadoInicial,
  falhaDaAtual,
  medirEntrada,
} from './entradas';

it('takes each valid address once', () => {
  const setting = ' https://a.b// ,https://a.b, HTTP://c/, ftp://d, https:///';
  expect(entradasDaConfig(setting, 'https://x')).toEqual(['https://a.b', 'HTTP://c']);
  expect(entradasDaConfig(' , ,', 'https://x/')).toEqual(['https://x']);
  const given = ['https://a', { base_url: 'https://b/' }, { base_url: 5 }, null, 7];
  expect(entradasDoWellKnown({ 'app.quindaro.entradas': given })).toEqual(['https://a', 'https://b']);
  // A bare string is not taken for a list of one.
  expect(entradasDoWellKnown({ 'app.quindaro.entradas': 'https://a' })).toEqual([]);
});

type Round = [a: number, b: number, c?: number];

/**
 * Starts at address a. A round gives each one's latency, 0 for a failed probe; `used` is the address after each round.
 */
it.each<[name: string, rounds: Round[], used: string]>([
  ['stays where another is hardly faster', Array(4).fill([100, 60]), 'aaaa'],
  ['goes over to one that is faster three times in a row', Array(3).fill([100, 59]), 'aab'],
  [
    'counts anew when another one was the fastest in between',
    [
      [100, 50, 90],
      [100, 50, 90],
      [100, 90, 50],
      [100, 50, 90],
    ],
    'aaaa',
  ],
  [
    'goes over when the one in use fails twice',
    [
      [0, 90],
      [0, 90],
    ],
    'ab',
  ],
  [
    'forgets a failure, and waits while no other answers',
    [
      [0, 90],
      [50, 90],
      [0, 0],
      [0, 0],
      [0, 90],
    ],
    'aaaab',
  ],
])('%s', (_, rounds, used) => {
  // The margin is 40 ms: against 100, a rival at 60 gives 60 + 40 >= 100 and wins nothing, while
  // 59 gives 99 and wins the round. The third win in a row switches.
  let state = estadoInicial('a');
  const inUse = rounds.map((round) => {
    state = decidirEntrada(
      state,
      round.map((ms, i) => ({ url: 'abc'[i]!, ms: ms || null })),
    );
    return state.atual;
  });
  expect(inUse.join('')).toBe(used);
});

it('goes over at the first failure after one of the sync', () => {
  const measures = [
    { url: 'a', ms: null },
    { url: 'b', ms: 90 },
  ];
  // Reports alone never switch, as their count is capped at 1, one below falhasParaTrocar. The
  // failed probe makes it 2.
  expect(decidirEntrada(falhaDaAtual(falhaDaAtual(estadoInicial('a'))), measures).atual).toBe('b');
});

it('chooses the fastest address that works', async () => {
  const servers = await Promise.all([
    listen(() => new Response('', { status: 503 })),
    listen(() => new Promise((resolve) => setTimeout(() => resolve(new Response('{}')), 30))),
    listen(() => new Promise(() => {})),
  ]);
  const [broken, slow, silent] = servers.map(({ url }) => url) as [string, string, string];
  expect(await medirEntrada(silent, fetch, Date.now, 50)).toEqual({ url: silent, ms: null });
  // The 503 comes back sooner but counts as failed, as does the refused connection, so the 30 ms
  // server wins. Its trailing slash is gone from the result.
  expect(await escolherEntrada([broken, 'http://127.0.0.1:1', `${slow}/`])).toBe(slow);
  await expect(escolherEntrada(['nada'])).rejects.toThrow('sem entradas do servidor');
  for (const { stop } of servers) await stop();
});
