/*
 * Checks `share` on random pairs of lists and `sameJson` on fixed pairs. Ids from 0 to 9 and two
 * possible tags make equal and changed counterparts frequent.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { sameJson, share } from './share';

it('takes from the value before whatever equals it, and nothing else', async () => {
  // `share` only looks into objects whose prototype is `Object.prototype`, so records without one
  // would fail the identity checks below.
  const record = fc.record({ id: fc.nat(9), tags: fc.array(fc.constantFrom('x', 'y')) }, { noNullPrototype: true });
  const list = fc.uniqueArray(record, { selector: ({ id }) => id });
  await fc.assert(
    fc.property(list, list, (previous, next) => {
      const shared = share(previous, next);
      expect(shared).toEqual(next);
      // The clone shares no object with the result, so equal contents alone must bring back the
      // same list.
      expect(share(shared, structuredClone(next))).toBe(shared);
      for (const item of shared) {
        const before = previous.find(({ id }) => id === item.id);
        if (JSON.stringify(before) === JSON.stringify(item)) expect(item).toBe(before);
      }
    }),
  );
});

it('compares contents as they are written', () => {
  const stored = { a: [{ b: 1, c: 2 }] };
  expect(sameJson(stored, { a: [{ c: 2, b: 1, d: undefined }], e: undefined })).toBe(true);
  expect(sameJson(stored, { a: [{ b: 1, c: null }] })).toBe(false);
});
