/*
 * Checks the device report against an in-memory API, store and clock, which the test changes
 * between calls to reach each case.
 */
import { expect, it } from 'vitest';
import type { DeviceReport } from '../api/account';
import { configFingerprint, DEVICE_REPORT_EVERY_MS, deviceLabel, EVENT_ID_MAX, enviarAparelho } from './deviceReport';

it.each([
  [undefined, 'eu', null],
  ['  ', 'eu', null],
  [' k ', ' EU ', { apiKey: 'k', region: 'eu' }],
  ['k', 'ap', { apiKey: 'k', region: 'ap' }],
  ['k', undefined, { apiKey: 'k', region: 'us' }],
])('the key %j and region %j give %j', (key, region, config) => {
  expect(configFingerprint(key, region)).toEqual(config);
});

it('reports each account once a day, and again when the server refused', async () => {
  const sent: DeviceReport[] = [];
  const times: Record<string, number> = {};
  let time = 1_000_000;
  let visitor_id: unknown = 'visitor-1';
  let refused = true;
  const report = (userId: string) =>
    enviarAparelho({
      api: {
        reportDevice: async (one) => {
          if (refused) throw new Error('no');
          sent.push(one);
        },
      },
      userId,
      plataforma: 'android',
      getData: async () => ({ visitor_id, event_id: 'e'.repeat(200) }),
      ler: async (id) => times[id],
      gravar: async (id, at) => {
        times[id] = at;
      },
      now: () => time,
    });

  // The refusal throws before `gravar` runs, so no time is stored and the next call tries again at
  // once.
  expect(await report('@ana:x')).toBe(false);
  refused = false;
  expect([await report('@ana:x'), await report('@ana:x'), await report('@bia:x')]).toEqual([true, false, true]);
  // Exactly one full period later the account is due again, since the comparison includes the
  // limit.
  time += DEVICE_REPORT_EVERY_MS;
  // Malformed ids end the call before anything is sent or stored, so the account is still due for
  // the valid id that follows.
  for (visitor_id of ['short', 'a'.repeat(65), 'with space', null]) expect(await report('@ana:x')).toBe(false);
  visitor_id = 'visitor-2';
  expect(await report('@ana:x')).toBe(true);
  // The stored time is now 1 ms in the future, which counts as a clock set back and makes the
  // report due.
  time -= 1;
  expect(await report('@ana:x')).toBe(true);
  expect(sent[0]).toEqual({ visitor_id: 'visitor-1', event_id: 'e'.repeat(EVENT_ID_MAX), plataforma: 'android' });
  // Two for the first account and its neighbour, one a day later, one after the clock went back.
  expect(sent).toHaveLength(4);
});

it('counts how often a device was seen', () => {
  expect([1, 2].map((times) => deviceLabel({ plataforma: 'android', times }))).toEqual([
    'android · 1 vez',
    'android · 2 vezes',
  ]);
});
