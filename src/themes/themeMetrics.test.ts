/*
 * Checks the sizes, corners and background patterns derived from a theme's tokens.
 */
import { expect, it } from 'vitest';
import { chatBackgroundCss, themeMetrics } from './themeMetrics';
import { themePreset } from './themePresets';

it('sizes what is drawn', () => {
  // `toEqual` covers the whole result, so a new metric must be added here too.
  expect(themeMetrics(themePreset('irc')!.tokens)).toEqual({
    control: 34,
    controlSm: 28,
    iconButton: 30,
    space: 0.75,
    radius: 3,
    radiusSm: 2,
    iconStroke: 2,
    iconCap: 'square',
    iconJoin: 'miter',
  });
});

it('rounds small corners halves up', () => {
  const small = Array.from(
    { length: 21 },
    (_, radius) => themeMetrics({ ...themePreset('claro')!.tokens, radius }).radiusSm,
  );
  // Index is the radius: 5 gives 3.5 and so 4, 15 gives 10.5 and so 11.
  expect(small).toEqual([0, 1, 1, 2, 3, 4, 4, 5, 6, 6, 7, 8, 8, 9, 10, 11, 11, 12, 13, 13, 14]);
});

it("draws each pattern in the theme's border colour", () => {
  const { tokens } = themePreset('claro')!;
  const drawn = (['liso', 'pontos', 'grade', 'listras'] as const).map((chatBg) =>
    chatBackgroundCss({ ...tokens, chatBg }),
  );
  // "liso" has no pattern, hence no colour.
  expect(drawn.map((css) => css.includes(tokens.colors.bd))).toEqual([false, true, true, true]);
});
