/*
 * Table tests for the two decisions about nudges: whether one may be sent, and whether a received
 * one shakes the screen. Each row overrides fields of a base case that passes, so a refusal comes
 * from the change in that row.
 */
import { expect, it } from 'vitest';
import { canSendNudge, type NudgeCheck, type ReceivedNudge, shouldShake } from './nudge';

// The cooldown is 20 s and now is 100_000: a nudge at 80_999 leaves 999 ms, announced as 1 s
// because seconds round up. A last nudge in the future, 200_000, means no wait.
it.each<[Partial<NudgeCheck>, object]>([
  [{}, { ok: true }],
  [{ dm: false }, { ok: false, reason: 'chamar atenção só funciona em conversa direta' }],
  [{ pending: true }, { ok: false, reason: 'a conversa ainda não foi aceita' }],
  [{ friend: false }, { ok: false, reason: 'só dá para chamar a atenção de quem é seu amigo' }],
  [{ targetReceive: false }, { ok: false, reason: 'esta pessoa desligou o chamar atenção' }],
  [{ lastSent: 85_000 }, { ok: false, reason: 'espere 5 s para chamar atenção de novo', waitMs: 5000 }],
  [{ lastSent: 80_999 }, { ok: false, reason: 'espere 1 s para chamar atenção de novo', waitMs: 999 }],
  [{ lastSent: 80_000 }, { ok: true }],
  [{ lastSent: 200_000 }, { ok: true }],
])('a friend can be nudged, %o', (change, expected) => {
  expect(canSendNudge({ dm: true, pending: false, friend: true, now: 100_000, ...change })).toEqual(expected);
});

// The rows at 69_999 and 130_001 lie one millisecond outside the 30 s tolerance on either side.
it.each<[Partial<ReceivedNudge>, boolean]>([
  [{}, true],
  [{ mine: true }, false],
  [{ dm: false }, false],
  [{ friend: false }, false],
  [{ receive: false }, false],
  [{ ts: 69_999 }, false],
  [{ ts: 130_001 }, false],
  [{ lastShake: 90_000 }, false],
  [{ lastShake: 80_000 }, true],
])('a nudge shakes, %o: %s', (change, expected) => {
  const nudge = { mine: false, dm: true, friend: true, receive: true, ts: 100_000, now: 100_000 };
  expect(shouldShake({ ...nudge, ...change })).toBe(expected);
});
