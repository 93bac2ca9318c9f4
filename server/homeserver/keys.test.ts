/*
 * Runs the key routes against a real test server through the Matrix client library. The first test
 * claims keys of one account from another until only the fallback key is left; the second uploads
 * rival copies of one backup key and reads back the winner. Both share one server, started before
 * them and stopped after.
 */
import { createClient, Method } from 'matrix-js-sdk';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { homeserver, person, type TestHomeserver } from '../testing';

let hs: TestHomeserver;
beforeAll(async () => {
  hs = await homeserver();
});
afterAll(() => hs.stop());

it('hands out each one-time key once, then the fallback key again and again', async () => {
  const [anaAccount, biaAccount] = [await person(hs, 'ana'), await person(hs, 'bia')];
  const [ana, bia] = [createClient(anaAccount), createClient(biaAccount)];
  // The signature is filler that repeats the key's text; the test looks at key names alone.
  const key = (value: string) => ({ key: value, signatures: { [anaAccount.userId]: { 'ed25519:x': value } } });
  await ana.http.authedRequest(Method.Post, '/keys/upload', undefined, {
    one_time_keys: { 'signed_curve25519:A': key('a') },
    fallback_keys: { 'signed_curve25519:F': { ...key('f'), fallback: true } },
  });
  // Asks for an algorithm, not for a certain key: the server chooses which one to hand out.
  const wanted = { [anaAccount.userId]: { [anaAccount.deviceId]: 'signed_curve25519' } };
  const claim = async () => {
    const { one_time_keys: keys } = await bia.http.authedRequest<{
      one_time_keys: Record<string, Record<string, object>>;
    }>(Method.Post, '/keys/claim', undefined, { one_time_keys: wanted });
    return Object.keys(keys[anaAccount.userId]![anaAccount.deviceId]!)[0];
  };
  // Array items are awaited in order, so the first claim uses up A and the next two find only F.
  expect([await claim(), await claim(), await claim()]).toEqual([
    'signed_curve25519:A',
    'signed_curve25519:F',
    'signed_curve25519:F',
  ]);
});

it('keeps the better copy of a key in the backup', async () => {
  const matrix = createClient(await person(hs));
  const algorithm = 'm.megolm_backup.v1.curve25519-aes-sha2';
  const { version } = await matrix.http.authedRequest<{ version: string }>(
    Method.Post,
    '/room_keys/version',
    undefined,
    {
      algorithm,
      auth_data: { public_key: 'x', signatures: {} },
    },
  );
  const path = '/room_keys/keys/!sala:x/sessao';
  const put = async (first_message_index: number, is_verified: boolean) => {
    // `forwarded_count` stays equal, so verification and index alone decide between copies.
    const key = { first_message_index, forwarded_count: 0, is_verified, session_data: {} };
    await matrix.http.authedRequest(Method.Put, path, { version }, key);
    const stored = await matrix.http.authedRequest<typeof key>(Method.Get, path, { version });
    // The upload succeeds whether or not the key wins, so only reading it back shows which copy
    // was kept.
    return [stored.first_message_index, stored.is_verified];
  };
  expect(await put(5, false)).toEqual([5, false]);
  // Index 7 opens fewer messages than the stored 5 and loses; 3 then wins. Finally 9 wins in spite
  // of its index, because it is verified.
  expect(await put(7, false)).toEqual([5, false]);
  expect(await put(3, false)).toEqual([3, false]);
  expect(await put(9, true)).toEqual([9, true]);
});
