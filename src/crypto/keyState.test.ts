/*
 * Checks how facts about the account's keys become one state, and that a new `E2ee` reports
 * loading until it is told of a failure.
 */
import { expect, it } from 'vitest';
import { E2ee } from './e2ee';
import { type KeyFacts, keyState } from './keyState';

const all: KeyFacts = { cryptoReady: true, loaded: true, hasRecovery: true, deviceVerified: true, hasBackupKey: true };

// Rows with two changed facts fix the order of the checks: without PIN and backup key,
// 'aparelho-novo' wins over 'sem-pin'.
it.each<[Partial<KeyFacts>, string]>([
  [{}, 'ok'],
  [{ hasPin: null }, 'ok'],
  [{ hasPin: false }, 'sem-pin'],
  [{ hasPin: false, hasBackupKey: false }, 'aparelho-novo'],
  [{ deviceVerified: false }, 'aparelho-novo'],
  [{ deviceVerified: false, hasRecovery: false }, 'sem-chave'],
  [{ loaded: false }, 'carregando'],
  [{ cryptoReady: false }, 'sem-cifra'],
])('all facts but %j give "%s"', (facts, state) => expect(keyState({ ...all, ...facts })).toBe(state));

it('says that the encryption is missing only once that is known', () => {
  let changes = 0;
  const e2ee = new E2ee('@ana:s', () => {
    changes += 1;
  });
  expect(e2ee.state).toBe('carregando');
  e2ee.failed();
  expect([e2ee.state, changes]).toEqual(['sem-cifra', 1]);
});
