/*
 * Checks that a channel's rules survive being written and read back, and when members have to
 * accept them again. Each write takes the previous record and carries a version number forward,
 * which `rulesOf` reports as 0 while there is nothing to accept. The last test feeds varied stored
 * content through the same functions.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { type Json, record } from '../base/json';
import { damaged, misfit } from '../community/damaged.testing';
import { rulesOf, withRules, withRulesOnJoin, withWelcome } from './rules';

/**
 * A round trip through JSON drops keys set to undefined, so removed rules really vanish from the
 * record, as the check for the missing property expects.
 */
const stored = (channel: Json): Json => JSON.parse(JSON.stringify(channel));

it('asks everybody again after each save, also when there were no rules in between', () => {
  const versions: number[] = [];
  let channel: Json = { min_age: 16 };
  // The type takes the parameters of `withRules` without the first, since the channel is carried
  // from one save to the next.
  const save = (...written: Parameters<typeof withRules> extends [Json, ...infer Rest] ? Rest : never) => {
    channel = stored(withRules(channel, ...written));
    versions.push(rulesOf(channel).version);
  };
  save({ rules: [' respeito ', ' '] });
  save({ rules: ['respeito'] });
  save({ rules: [] });
  expect(channel).not.toHaveProperty('rules');
  // The rules are gone, but `rules_version` still holds 2, so this save gets 3. Starting again at
  // 1 would let an old acceptance count for the new rules.
  save({ rules: ['respeito'] });
  save({ rules: [] }, { mode: 'random', messages: ['oi, {nick}'] });
  // In card mode a welcome text has to be accepted even without rules, so the version shows again,
  // now as 4.
  save({ text: 'bem-vindo' }, { mode: 'card' });
  save({}, { bump: false });
  expect(versions).toEqual([1, 2, 0, 3, 0, 4, 4]);
  expect(channel).toMatchObject({ min_age: 16, rules: { items: [], welcome: 'bem-vindo' } });
  // Rules stored without a version count as version 1, and therefore the next save makes them 2.
  expect(rulesOf({ rules: { items: ['antiga'] } }).version).toBe(1);
  expect(rulesOf(withRules({ rules: { items: ['antiga'] } }, {})).version).toBe(2);
});

it('asks nobody again when the last rule goes, or only the way of greeting changes', () => {
  const before = withRules({}, { text: 'oi', rules: ['respeito'] }, { showOnJoin: true });
  // The unchanged welcome card still asks for acceptance, so version 1 stays visible instead of
  // turning into 0.
  expect(rulesOf(withRules(before, { rules: [] })).version).toBe(1);
  // The extra spaces and the blank rule disappear in cleaning and do not count as a change, so the
  // version stays at 1.
  const fixed = withWelcome(before, { text: ' oi ', rules: ['respeito', ''] }, { mode: 'fixed', messages: ['a'] });
  expect(rulesOf(fixed)).toEqual({
    items: ['respeito'],
    version: 1,
    welcome: 'oi',
    showOnJoin: true,
    welcomeMode: 'fixed',
    welcomeMessages: ['a'],
  });
  expect(rulesOf(withWelcome(fixed, { text: 'olá', rules: ['respeito'] }, {})).version).toBe(2);
});

it('shows rules before the entry only where there are some', () => {
  const withText = withRules({}, { text: 'oi' });
  expect(withRulesOnJoin(withText, true)).toEqual(withText);
  const none = {};
  // Without stored rules the very same object comes back, hence `toBe` and not `toEqual`.
  expect(withRulesOnJoin(none, true)).toBe(none);
  const shown = withRulesOnJoin(withRules({}, { rules: ['respeito'] }), true);
  expect(rulesOf(shown)).toMatchObject({ showOnJoin: true, version: 1 });
  expect(rulesOf(withRules(shown, { rules: [] })).showOnJoin).toBe(false);
  expect(rulesOf(withRulesOnJoin(shown, false)).showOnJoin).toBe(false);
});

it('reads and replaces whatever stands there', async () => {
  // Sets every optional field, so that the record has all its parts stored and the comparison
  // below covers each of them.
  const sample = withRules(
    {},
    { text: 'oi', rules: ['respeito'] },
    { mode: 'random', messages: ['a'], showOnJoin: true },
  );
  const whole = rulesOf(sample);
  await fc.assert(
    fc.property(damaged(sample), (content) => {
      const channel = record(content);
      expect(misfit(rulesOf(channel), whole)).toBe('');
      expect(rulesOf(withRules(channel, { rules: ['respeito'] }))).toMatchObject({ items: ['respeito'] });
    }),
  );
});
