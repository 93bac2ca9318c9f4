/*
 * Checks that approval requests are read strictly from untyped message content, with fixed cases
 * and random ones, and where the level for deciding them starts.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { APPROVAL_FIELD, canDecideApproval, parseApproval } from './approval';

const request = { id: 3, action: 'ban', target: '@ana:vorla' };
/**
 * Overrides single fields of a valid request, so a null result comes from the changed field alone.
 */
const parse = (change: object) => parseApproval({ [APPROVAL_FIELD]: { ...request, ...change } });

it('takes whole requests only', () => {
  expect(parse({ extra: 1 })).toEqual(request);
  expect(parse({ target: 'x'.repeat(250) })?.target).toHaveLength(200);
  for (const change of [{ id: 2.5 }, { id: 0 }, { id: '3' }, { action: 'mute' }, { target: '' }])
    expect(parse(change)).toBeNull();
});

it('reads any content', async () => {
  const field = fc.record({ id: fc.anything(), action: fc.anything(), target: fc.anything() });
  await fc.assert(
    fc.property(fc.oneof(fc.anything(), fc.record({ [APPROVAL_FIELD]: field })), (content) => {
      // Random values practically never combine a positive integer id, a listed action and a
      // non-empty target, so null is expected, and a throw also fails the property.
      expect(parseApproval(content)).toBeNull();
    }),
  );
});

it('leaves the decision to operators', () => expect([49, 50].map(canDecideApproval)).toEqual([false, true]));
