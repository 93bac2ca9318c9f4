/*
 * Checks the contrast rules against the real presets and against colours chosen for the edge
 * cases.
 */
import { expect, it } from 'vitest';
import { contrastIssues, contrastRatio, readableOn, withAccent } from './contrast';
import type { ThemeColors } from './themeOptions';
import { THEME_PRESETS, themePreset } from './themePresets';

const light = themePreset('claro')!.tokens;

// The id is compared along with the issues so that a failure names its preset.
it('finds every preset readable', () => {
  for (const { id, tokens } of THEME_PRESETS) expect([id, contrastIssues(tokens)]).toEqual([id, []]);
});

// With one grey everywhere each ratio is 1, so the order depends on the minimum: 1/4.5 is worse
// than 1/3. Ties keep the order of the rules.
it('lists what cannot be read, worst first', () => {
  const grey = Object.fromEntries(Object.keys(light.colors).map((key) => [key, '#777777'])) as ThemeColors;
  const issues = contrastIssues({ ...light, colors: grey });
  expect(issues).toHaveLength(11);
  expect(issues.map(({ min }) => min)).toEqual([...Array(9).fill(4.5), 3, 3]);
  expect(issues[0]).toEqual({ fg: 'fg', bg: 'card', min: 4.5, label: 'Texto na conversa', ratio: 1 });
});

// The last grey is a near tie, about 4.29 against either text colour, and white wins narrowly.
it('knows the ends of the scale and what to write on a colour', () => {
  expect(contrastRatio('#000000', '#ffffff')).toBeCloseTo(21);
  expect(['#ffc800', '#1565c0', '#7a7a7a'].map(readableOn)).toEqual(['#141414', '#ffffff', '#ffffff']);
});

// An accent that is already readable comes back unmixed, and an invalid one returns the very same
// theme object.
it('darkens a light accent until its text can be read', () => {
  const { colors } = withAccent(light, '#39D97F');
  expect(colors).toMatchObject({ pr: '#39d97f', onpr: '#141414' });
  expect(contrastRatio(colors.prt, colors.card)).toBeGreaterThanOrEqual(4.5);
  expect(withAccent(light, '#0033cc').colors.prt).toBe('#0033cc');
  expect(withAccent(light, 'verde')).toBe(light);
});
