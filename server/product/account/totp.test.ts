import { expect, it } from 'vitest';
import { stepAt, toBase32, totp } from './totp';

const secret = toBase32(Buffer.from('12345678901234567890'));

it('writes the secret as authenticator apps read it', () => {
  expect(secret).toBe('GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ');
  expect(toBase32(Buffer.from('foob'))).toBe('MZXW6YQ');
});

it.each([
  [59, '287082'],
  [1111111109, '081804'],
  [1234567890, '005924'],
  [20000000000, '353130'],
])('gives the published code of second %i', (second, code) => {
  expect(totp(secret, stepAt(second * 1000))).toBe(code);
});
