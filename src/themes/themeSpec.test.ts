/*
 * Exercises the reading of themes: `validateTheme` on presets and broken values, `cleanThemeName`
 * on untidy names, `parseThemeChoice` on stored choices and `themePreset` on an inherited name.
 * The cases start from the first preset's tokens and break one part at a time, so the expected
 * error belongs to that part. A fuzz test then feeds the parser's result back into it.
 */
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { THEME_PRESETS, themePreset } from './themePresets';
import { cleanThemeName, parseThemeChoice, validateTheme } from './themeSpec';

const tokens = THEME_PRESETS[0]!.tokens;
/**
 * Builds stored themes that are valid apart from, perhaps, their ids, so a case about ids can't
 * fail on tokens.
 */
const saved = (...ids: string[]) => ids.map((id) => ({ id, name: id, tokens }));
const ids = (choice: { saved?: { id: string }[] }) => choice.saved?.map(({ id }) => id);

it('takes every preset as it is', () => {
  for (const { name, tokens } of THEME_PRESETS) expect(validateTheme({ name, tokens }).theme).toEqual({ name, tokens });
});

// The odd values aim at coercion: 'toString' is inherited by every plain object, '14' would
// compare as a number, and ['normal'] would turn into a valid key.
it.each([
  ['o tema não é um objeto', null],
  ['faltam os tokens do tema', []],
  ['faltam as cores do tema', { tokens: {} }],
  ['cor "Destaque" inválida: use #rrggbb', { tokens: { ...tokens, colors: { ...tokens.colors, pr: '#fff' } } }],
  ['scheme: use "light" ou "dark"', { tokens: { ...tokens, scheme: 'Dark' } }],
  ['fonte desconhecida', { tokens: { ...tokens, font: 'toString' } }],
  ['tamanho do texto: de 12 a 20', { tokens: { ...tokens, textSize: '14' } }],
  ['cantos: de 0 a 20', { tokens: { ...tokens, radius: 19.5 } }],
  ['densidade desconhecida', { tokens: { ...tokens, density: ['normal'] } }],
])('refuses a theme with "%s"', (error, value) => {
  expect(validateTheme(value)).toEqual({ error });
});

it('repairs only the monospace font, the pattern and the writing of colours', () => {
  // `mono` and `chatBg` fall back to their defaults, `extra` is dropped, and ' #F5F3F1 ' becomes
  // '#f5f3f1', which gives the preset's tokens again.
  const loose = { ...tokens, mono: 'x', chatBg: undefined, extra: 1, colors: { ...tokens.colors, bg: ' #F5F3F1 ' } };
  expect(validateTheme({ name: ' ', tokens: loose }).theme).toEqual({ name: 'Meu tema', tokens });
  expect(validateTheme({ tokens: { ...tokens, mono: 'inter' } }).theme?.tokens.mono).toBe('inter');
});

// The emoji takes two UTF-16 units, so the second name has 31. A cut at 30 would split the emoji,
// hence 29 letters remain.
it.each([
  ['  Meu \n <b>tema</b>  ', 'Meu btema/b'],
  [`${'a'.repeat(29)}🎨`, 'a'.repeat(29)],
  [7, ''],
])('cleans the name %j', (name, cleaned) => {
  expect(cleanThemeName(name)).toBe(cleaned);
});

describe('the stored choice', () => {
  it.each([
    ['a preset that is gone', { mode: 'pronto', preset: 'nada' }, { mode: 'sistema' }],
    ['a preset at rest', { mode: 'sistema', preset: 'neon' }, { mode: 'sistema', preset: 'neon' }],
    [
      'an own theme that is gone',
      { mode: 'meu', mine: 't2', saved: saved('t1') },
      { mode: 'sistema', saved: saved('t1') },
    ],
    [
      'the older single own theme',
      { mode: 'meu', custom: { name: 'X', tokens } },
      { mode: 'meu', mine: 'meu', saved: [{ id: 'meu', name: 'X', tokens }] },
    ],
  ])('reads %s', (_, stored, choice) => {
    expect(parseThemeChoice(stored)).toEqual(choice);
  });

  it('keeps the first 20 own themes, each id once', () => {
    // The second 'a' is a duplicate and 'Não' breaks the id pattern. That leaves 'a' and t0 to
    // t18, 20 in all.
    const many = saved('a', 'a', 'Não', ...Array.from({ length: 25 }, (_, index) => `t${index}`));
    expect(ids(parseThemeChoice({ saved: many }))).toEqual(['a', ...Array.from({ length: 19 }, (_, i) => `t${i}`)]);
  });

  it('reads anything, and keeps the mode that it gave', async () => {
    const theme = fc.record({
      id: fc.anything(),
      name: fc.anything(),
      tokens: fc.oneof(fc.constant(tokens), fc.object()),
    });
    const stored = fc.oneof(
      fc.anything(),
      fc.record({
        mode: fc.constantFrom('meu', 'pronto', 'sistema', 5),
        mine: fc.anything(),
        preset: fc.oneof(fc.constantFrom('neon', '__proto__'), fc.anything()),
        custom: theme,
        saved: fc.array(fc.oneof(theme, fc.anything())),
      }),
    );
    await fc.assert(
      fc.property(stored, (value) => {
        // A parsed choice must survive being stored and read again: a mode that pointed to a
        // dropped theme would change on the second pass.
        const choice = parseThemeChoice(value);
        expect(parseThemeChoice(choice).mode).toBe(choice.mode);
      }),
    );
  });
});

it('knows presets by their own ids only', () => {
  expect(themePreset('constructor')).toBeUndefined();
});
