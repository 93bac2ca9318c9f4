/*
 * Checks the short list of rules shown as a banner, the label of the button for pinned messages,
 * and the memory of which banner was closed. That memory is one JSON text in a store, with a
 * version for each channel, so a newer version of the rules shows the banner again.
 */
import { expect, it } from 'vitest';
import { bannerDismissed, dismissBanner, pinnedButtonText, rulesBanner, type TextStore } from './rulesBanner';

const x = (count: number) => 'x'.repeat(count);

// Blank rules are neither numbered nor counted in `more`. A line holds 90 UTF-16 units: 91 become
// 89 and an ellipsis, and where the cut would split an emoji it falls one unit earlier, at 88.
it.each<[string[], number | undefined, string[], number]>([
  [[' um ', ' ', 'dois', 'três'], undefined, ['1. um', '2. dois'], 1],
  [['um', 'dois'], 0, [], 2],
  [[x(90), x(91), `${x(88)}🎉🎉`], 5, [`1. ${x(90)}`, `2. ${x(89)}…`, `3. ${x(88)}…`], 0],
])('shows the first rules (%#)', (rules, max, lines, more) => {
  expect(rulesBanner(rules, max)).toEqual({ title: 'Regras do canal', lines, more });
});

it('shows nothing where there is nothing', () => {
  expect(rulesBanner(['', ' '])).toBeUndefined();
  expect([0, 5].map(pinnedButtonText)).toEqual([undefined, 'Ver fixadas (5)']);
});

// Missing, malformed or wrongly shaped content counts as nothing closed, even the text "3" where a
// number belongs, and the next dismissal replaces it.
it.each([undefined, '{quebrado', 'null', '[3]', '{"!a":"3"}'])('remembers what was closed, from %s on', (stored) => {
  const texts = new Map([['bv.rulesBannerSeen', stored]]);
  const store: TextStore = { getItem: (key) => texts.get(key), setItem: (key, text) => texts.set(key, text) };
  expect(bannerDismissed(store, '!a', 3)).toBe(false);
  dismissBanner(store, '!a', 3);
  dismissBanner(store, '!b', 1);
  expect([3, 4].map((version) => bannerDismissed(store, '!a', version))).toEqual([true, false]);
  // The second dismissal adds its channel to the first one's entry instead of overwriting it.
  expect([...texts]).toEqual([['bv.rulesBannerSeen', '{"!a":3,"!b":1}']]);
});

it('bears a store that cannot be read, and tells of one that cannot be written', () => {
  const failing = (what: string) => () => {
    throw new Error(what);
  };
  const store = { getItem: failing('read'), setItem: failing('write') };
  expect(bannerDismissed(store, '!a', 1)).toBe(false);
  // The failed read is swallowed here too, so the error that reaches the caller is the one from
  // writing.
  expect(() => dismissBanner(store, '!a', 1)).toThrow('write');
});
