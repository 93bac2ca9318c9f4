/*
 * Checks the encryption of calls in three layers: which key messages are accepted, when a
 * participant's own key is replaced, and how a room switches between encrypted and plain media. A
 * fake transport notes each key sent and lets a test deliver keys as if they came from others. The
 * room is a bare event emitter, while the media library's key provider is real.
 */
import { EventEmitter } from 'node:events';
import type { Room } from 'livekit-client';
import { afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { type KeyTransport, parseKeyPayload, toBase64, viewerState } from '../mediaKeys';
import { CallE2EE, canEncryptCalls } from './CallE2EE';
import { CallKeyManager } from './CallKeyManager';
import { carregarLivekit } from './livekit';

vi.mock('../../platform/calls/callMedia', () => ({ setupMedia: async () => {} }));
afterEach(() => void vi.useRealTimers());

/**
 * Slot 15 is the highest one accepted; the table below starts with 16.
 */
const GOOD = { call: 'c', key: toBase64(new Uint8Array(32).fill(7)), index: 15 };

/** A fake transport that records the recipients and the slot of each key. */
function scripted() {
  const sent: string[] = [];
  const handlers = new Set<(sender: string, content: unknown) => void>();
  const transport: KeyTransport = {
    ready: () => true,
    // A list of recipients is joined by commas, so `ana,bia 1` means one sending of slot 1 to
    // both.
    send: async (to, content) => void sent.push(`${to} ${parseKeyPayload('c', content)?.index}`),
    // `Set.add` returns the set, which is truthy, so the expression yields the function that
    // unsubscribes.
    onKey: (handler) => handlers.add(handler) && (() => handlers.delete(handler)),
  };
  return { transport, sent, handlers };
}

it.each([
  { index: 16 },
  { index: 1.5 },
  { index: '1' },
  { index: -1 },
  { call: 'd' },
  { key: '%' },
  { key: toBase64(new Uint8Array(31)) },
])('takes no key with %o', (wrong) => {
  // Parsing the intact message first shows that the single wrong field causes the refusal.
  expect(parseKeyPayload('c', GOOD)).toEqual({ key: new Uint8Array(32).fill(7), index: 15 });
  expect(parseKeyPayload('c', { ...GOOD, ...wrong })).toBeNull();
});

it('changes its key when somebody leaves, and never uses one that a later leaver knows', async () => {
  vi.useFakeTimers();
  const { transport, sent } = scripted();
  const used: number[] = [];
  const keys = new CallKeyManager(transport, 'c', 'eu', { setKey: async (_, __, index) => void used.push(index) });
  await keys.start();
  // The second `ana` and the user's own identity must cause no sending.
  for (const identity of ['ana', 'bia', 'caio', 'ana', 'eu']) await keys.join(identity);
  await keys.leave('caio');
  await vi.advanceTimersByTimeAsync(999);
  // Caio's departure made key 1, which Bia received before leaving 1 ms short of its use. Key 2
  // takes its place, and key 1 is never used.
  await keys.leave('bia');
  // Davi comes between two keys and gets both: 0, still in use, and 2, about to be.
  await keys.join('davi');
  await vi.advanceTimersByTimeAsync(1000);
  expect(sent).toEqual(['ana 0', 'bia 0', 'caio 0', 'ana,bia 1', 'ana 2', 'davi 0', 'davi 2']);
  expect(used).toEqual([0, 2]);

  await keys.leave('davi');
  await keys.leave('ana');
  // An empty call changes its key without waiting. From slot 2, fourteen departures lead to 16,
  // which wraps round to 0.
  for (let turn = 0; turn < 12; turn++) await keys.join('ana').then(() => keys.leave('ana'));
  expect(used.slice(-2)).toEqual([15, 0]);
  expect(vi.getTimerCount()).toBe(0);
});

describe('a room', () => {
  beforeAll(carregarLivekit);

  it('goes plain for somebody without a key, and is encrypted again when the key comes', async () => {
    vi.useFakeTimers();
    const { transport, handlers } = scripted();
    const room = Object.assign(new EventEmitter(), {
      localParticipant: { identity: 'eu' },
      remoteParticipants: new Map([['ana', { identity: 'ana' }]]),
      setE2EEEnabled: vi.fn(async () => {}),
    });
    const deps = { transport, worker: () => ({}) as Worker };
    const told: string[] = [];
    const e2ee = new CallE2EE(deps, 'c', ({ status, missing }) => told.push(`${status} ${missing}`.trim()));
    await e2ee.bind(room as unknown as Room);
    await vi.advanceTimersByTimeAsync(5999);
    // Waiting is the initial state, so nothing is reported until the time for Ana's key is over.
    expect(told).toEqual([]);
    await vi.advanceTimersByTimeAsync(51);
    for (const handler of handlers) handler('ana', GOOD);
    // Importing a key is asynchronous, so the state follows the delivery a little later.
    await vi.waitFor(() => expect(told).toEqual(['plain ana', 'on']));
    room.emit('participantConnected', { identity: 'bia' });
    room.emit('participantDisconnected', { identity: 'bia' });
    expect(told.slice(2)).toEqual(['waiting', 'on']);
    // Media is encrypted while a key is still awaited, so Bia's short visit changes the status but
    // switches nothing.
    expect(room.setE2EEEnabled.mock.calls).toEqual([[true], [false], [true]]);
    const { keyProvider } = e2ee.roomOptions().e2ee as { keyProvider: { getKeys(): object[] } };
    expect(keyProvider.getKeys()).toMatchObject([
      { participantIdentity: 'eu', keyIndex: 0 },
      { participantIdentity: 'ana', keyIndex: 15 },
    ]);

    e2ee.stop();
    await vi.advanceTimersByTimeAsync(0);
    // Bia's key timer is still pending at this point and must go with the rest.
    expect([vi.getTimerCount(), handlers.size]).toEqual([0, 0]);
    // The transport is ready and the library loaded, so the second refusal comes from the
    // library's support check.
    expect([canEncryptCalls(), canEncryptCalls(deps)]).toEqual([false, false]);
  });

  it('tells a viewer what the first person on stage sends', () => {
    const sends = (identity: string, tracks: Record<string, boolean>) => ({
      identity,
      // A source that isn't published gives `undefined`, which differs from one published without
      // encryption.
      getTrackPublication: (source: string) =>
        source in tracks ? ({ isEncrypted: tracks[source] } as never) : undefined,
    });
    const [viewer, host, guest] = [
      sends('v', {}),
      sends('h', { microphone: true, camera: false }),
      sends('g', { microphone: true }),
    ];
    expect(viewerState([viewer]).status).toBe('waiting');
    // The host's plain camera decides, although the microphone is encrypted. With the guest first,
    // as below, the result is `on`.
    expect(viewerState([viewer, host, guest])).toEqual({ status: 'plain', missing: ['h'] });
    expect(viewerState([guest, host]).status).toBe('on');
  });
});
