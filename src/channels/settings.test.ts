/*
 * Checks how channel settings are read from typed text and stored data: numbers, call modes, mask
 * lists and rules. Most cases compare exact results; the last feeds arbitrary values to the
 * readers of stored data.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { formatModes } from '../text/modeTexts';
import {
  limitPeople,
  maskLists,
  mergeRules,
  noCallsChanges,
  rulesChanged,
  rulesGateFrom,
  slowSeconds,
} from './settings';

// The people limit is compared with 1 before rounding, slow mode is raised to 1 after it. So "0.6"
// gives 1 second but no limit, and "0.3", which rounds to 0, still gives 1 second. Only slow mode
// has a ceiling: 9000 becomes 3600.
it.each([
  ['', null, null],
  ['0', null, null],
  ['abc', null, null],
  ['0x10', null, null],
  ['1e999', null, null],
  ['-3', null, null],
  ['0.3', 1, null],
  ['0.6', 1, null],
  [' 2.5 ', 3, 3],
  ['9000', 3600, 9000],
  ['1.000', 1000, 1000],
  ['12 000', 3600, 12000],
])('"%s" is %s seconds of slow mode and a limit of %s people', (typed, seconds, people) => {
  expect([slowSeconds(typed), limitPeople(typed)]).toEqual([seconds, people]);
});

// Allowing calls again gives "-N" alone: C and V stay as they are.
it('switches the video modes off with the calls', () => {
  expect(formatModes(noCallsChanges({ N: false, C: true, V: true }))).toBe('+N, -C, +V');
  expect(formatModes(noCallsChanges({ N: true, C: true, V: false }))).toBe('-N');
});

it('lists banned people before the masks, and shows handles for ids', () => {
  const banned = [{ id: '@ze:vorla', name: 'Zé' }];
  expect(maskLists({ bans: ['*bot*'], invex: ['@ana:vorla'] }, banned)).toEqual({
    b: [
      { label: 'Zé', arg: '@ze:vorla' },
      { label: '*bot*', arg: '*bot*' },
    ],
    e: [],
    I: [{ label: 'ana', arg: '@ana:vorla' }],
  });
});

// Only the edited rules are trimmed and rid of blanks; the saved ones are compared as they stand.
it('sees a change of rules in texts and order, not in blanks', () => {
  expect(rulesChanged([' a ', '', 'b'], ['a', 'b'])).toBe(false);
  expect(rulesChanged(['b', 'a'], ['a', 'b'])).toBe(true);
  expect(rulesChanged(['a'], ['a', 'b'])).toBe(true);
});

// The columns are the rows being edited, the rules known before, those saved now and the merged
// rows. In the third case "a" was removed, but its row now reads "a, typed" and no longer matches,
// so it stays and "a, too" follows. In the fourth, " b " matches "b" once trimmed, so no second
// row is added.
it.each([
  ['an added rule', ['a', 'typed'], ['a'], ['a', 'b'], ['a', 'typed', 'b']],
  ['a removed rule', ['a', 'b', 'typed'], ['a', 'b'], ['b'], ['b', 'typed']],
  ['a rule that both changed', ['a, typed', ''], ['a'], ['a, too'], ['a, typed', '', 'a, too']],
  ['a rule that both added', ['a', ' b '], ['a'], ['a', 'b'], ['a', ' b ']],
])('brings %s of another operator into rules that are being edited', (_, typed, known, saved, merged) => {
  const row = (rule: string) => ({ rule });
  expect(mergeRules(typed.map(row), known, saved, row)).toEqual(merged.map(row));
});

// Version 3 is asked for after 2 was accepted, but not after 3. A version that is no number closes
// the gate too.
it('asks for consent only to rules that are new to the user', () => {
  const rules = { show_on_join: true, items: [' Respeito ', ' '], version: 3, welcome: ' Oi ' };
  expect(rulesGateFrom(rules, 2)).toEqual({ items: ['Respeito'], version: 3, welcome: 'Oi' });
  for (const [preview, accepted] of [
    [rules, 3],
    [{ ...rules, show_on_join: false }, 0],
    [{ ...rules, items: [' '] }, 0],
    [{ ...rules, version: 'x' }, 0],
  ] as const)
    expect(rulesGateFrom(preview, accepted)).toBeNull();
});

it('reads any lists and rules', async () => {
  const state = fc.record({ bans: fc.anything(), excepts: fc.anything(), invex: fc.anything() });
  const preview = fc.record({
    show_on_join: fc.boolean(),
    items: fc.anything(),
    version: fc.anything(),
    welcome: fc.anything(),
  });
  // There is no expectation inside: the property holds as long as neither reader throws.
  await fc.assert(
    fc.property(state, fc.oneof(preview, fc.anything()), (modes, rules) => {
      maskLists(modes as never, []);
      rulesGateFrom(rules);
    }),
  );
});
