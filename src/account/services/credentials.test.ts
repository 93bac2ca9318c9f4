/*
 * Saves and loads a sign-in against a map in place of the device's secure store, then damages the
 * saved text in several ways.
 */
import { expect, it, vi } from 'vitest';
import { loadCreds, saveCreds } from './credentials';

const device = new Map<string, string>();
// Vitest lifts this call above the imports; `device` is still ready in time, because it is read
// only when `get` or `set` runs.
vi.mock('../../platform/secureStore', () => ({
  secureStore: {
    get: async (key: string) => device.get(key) ?? null,
    set: async (key: string, value: string) => void device.set(key, value),
  },
}));

it('brings back a whole sign-in only', async () => {
  const creds = { deviceId: 'D', accessToken: 'token', userId: '@ana:x', baseUrl: 'https://x' };
  expect(await loadCreds()).toBeNull();
  await saveCreds(creds);
  expect(await loadCreds()).toEqual(creds);
  // Nothing, JSON cut short, a number, an object without fields, and one field that is null: each
  // must load as null instead of throwing.
  for (const broken of ['', '{"userId"', '7', '{}', JSON.stringify({ ...creds, accessToken: null })]) {
    device.set('bv.session', broken);
    expect(await loadCreds()).toBeNull();
  }
});
