/*
 * Tests the reference counting of `holdMedia` with fake timers and made-up addresses. Each
 * download takes the next entry of `answers`, so an address tells which download it came from.
 * `freed` collects what is revoked, in order.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ChatSession } from '../../session/ChatSession';
import { setLocalMedia } from '../../session/messages/localMedia';
import type { LineMedia } from '../../session/records';
import { holdMedia } from './wholeMedia';

// The copy gets an address of its own, so the tests can see that both the file and its copy are
// freed.
vi.mock('../../platform/photos/drawable', () => ({ drawable: async (address: string) => `${address} copy` }));

const freed: string[] = [];
const media = { url: 'mxc://a/foto' } as LineMedia;
let answers: (() => Promise<string>)[];
const session = { mediaUrl: vi.fn(() => answers.shift()!()) };
const hold = () => holdMedia(session as unknown as ChatSession, media);

beforeEach(() => {
  vi.useFakeTimers();
  setLocalMedia({ bytes: false, save: async () => '', revoke: (address) => freed.push(address) });
});
afterEach(() => {
  vi.useRealTimers();
});

it('downloads a file once for all who show it, and frees it after the last one', async () => {
  answers = [async () => 'blob:1', async () => 'blob:2'];
  const [first, second] = [hold(), hold()];
  expect(await Promise.all([first.loading, second.loading])).toEqual(['blob:1 copy', 'blob:1 copy']);
  first.release();
  second.release();
  // Taken before the 5 seconds are over: the timers of both releases then find one holder and free
  // nothing.
  const again = hold();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(freed).toEqual([]);
  again.release();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(freed).toEqual(['blob:1', 'blob:1 copy']);
  // The entry was forgotten when it was freed, so this hold downloads anew and takes the second
  // answer.
  expect(await hold().loading).toBe('blob:2 copy');
});

it('tries a failed download again', async () => {
  answers = [() => Promise.reject(new Error('sem rede')), async () => 'blob:3'];
  // The test before leaves its last hold open, and the session is shared: the old address would
  // still be cached.
  media.url = 'mxc://a/outra';
  await expect(hold().loading).rejects.toThrow('sem rede');
  expect(await hold().loading).toBe('blob:3 copy');
});
