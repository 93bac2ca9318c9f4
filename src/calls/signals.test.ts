/*
 * Covers the path of a signal from its bytes to the shared state, and the network figures shown
 * beside a call. States are built by folding signals over `NO_SIGNALS` with made-up times, so no
 * clock is needed. Where a signal must change nothing, `toBe` demands the very same object.
 */
import { expect, it } from 'vitest';
import { netLabel, netLevel, netStats } from './netStats';
import { applySignal, decodeSignal, handOrder, NO_SIGNALS, type SignalState } from './signals';

const bytes = (json: string) => new TextEncoder().encode(json);
/**
 * The extra field `x` must be dropped by decoding, and its empty text is where the invalid byte
 * goes.
 */
const HAND = '{"t":"hand","up":true,"x":""}';

// Spaces after the object keep the JSON valid, so the rows of 256 and 257 bytes differ in nothing
// but the limit. In the third row the question mark, byte 63, becomes 0xff, which UTF-8 doesn't
// allow.
it.each<readonly [Uint8Array, object | null]>([
  [bytes(HAND.padEnd(256)), { t: 'hand', up: true }],
  [bytes(HAND.padEnd(257)), null],
  [bytes(HAND.replace('""', '"?"')).map((byte) => (byte === 63 ? 0xff : byte)), null],
  [bytes('{"t":"react","e":"😮"}'), { t: 'react', e: '😮' }],
  ...['{"t":"react","e":"😀"}', '{"t":"hand","up":1}', '{"t":"x","e":"🔥"}', 'null', '{', ''].map(
    (json) => [bytes(json), null] as const,
  ),
])('decodes payload %#', (payload, signal) => {
  expect(decodeSignal(payload)).toEqual(signal);
});

const react = (state: SignalState, from: string, at: number) => applySignal(state, from, { t: 'react', e: '🔥' }, at);

it('takes four reactions of a sender in two seconds, and keeps twelve for four seconds', () => {
  const full = [0, 1, 2, 3].reduce((state, at) => react(state, 'ana', at), NO_SIGNALS);
  // The reaction made at 0 is 1999 ms old and still counts, so ana has four. One millisecond later
  // it no longer counts, but is still shown, which makes five.
  expect(react(full, 'ana', 1999)).toBe(full);
  expect(react(full, 'ana', 2000).reactions).toHaveLength(5);
  // The ages are 4002, 4001, 4000 and 3999 ms; only the last is below the limit.
  expect(react(full, 'bia', 4002).reactions.map(({ at }) => at)).toEqual([3, 4002]);
  // Nine more make thirteen, so the one made at 0 falls out. Cutting eleven off the end leaves the
  // oldest one kept, made at 1.
  const crowd = [...'abcdefghi'].reduce((state, from) => react(state, from, 9), full);
  expect(crowd.reactions.slice(0, -11).map(({ at }) => at)).toEqual([1]);
});

it('orders hands by when they first went up', () => {
  const raised = Object.entries({ caio: 2, constructor: 1, bia: 2 }).reduce(
    (state, [from, at]) => applySignal(state, from, { t: 'hand', up: true }, at),
    NO_SIGNALS,
  );
  // `constructor` exists on every plain object, so it would seem raised already if inherited keys
  // counted. Bia and caio tie at 2 and follow by name.
  expect(handOrder(raised.hands)).toEqual(['constructor', 'bia', 'caio']);
  expect(applySignal(raised, 'bia', { t: 'hand', up: true }, 9)).toBe(raised);
  expect(applySignal(raised, 'davi', { t: 'hand', up: false }, 9)).toBe(raised);
});

it('measures the network between two samples, counting each entry once', () => {
  const pair = { id: 'p', type: 'candidate-pair', nominated: true, state: 'succeeded', currentRoundTripTime: 0.08 };
  const inbound = { id: 'i', type: 'inbound-rtp', bytesReceived: 500_000, packetsLost: 123, packetsReceived: 877 };
  const outbound = { id: 'o', type: 'outbound-rtp', bytesSent: 125_000 };
  const first = netStats([[pair, { id: 'r', type: 'remote-inbound-rtp', roundTripTime: 0.3 }]], null, 1000);
  expect([netLabel(first), netLevel(first)]).toEqual(['80 ms', 'good']);
  const second = netStats(
    [
      [pair, inbound],
      [inbound, outbound],
    ],
    first.totals,
    3000,
  );
  // Loss is 123 of 1000 packets. Traffic is 500,000 + 125,000 bytes, or 5,000,000 bits in two
  // seconds; counting the repeated inbound entry twice would give 4.5 Mb/s.
  expect([second.lossPct, netLabel(second), netLevel(second)]).toEqual([12.3, '80 ms · 12% perda · 2,5 Mb/s', 'bad']);
  expect([151, null].map((rttMs) => netLevel({ rttMs, lossPct: null }))).toEqual(['fair', 'unknown']);
});
