/*
 * Checks the helpers of the theme editor: the offered colours, the reading of a typed colour and
 * the wording of contrasts and refusals.
 */
import { expect, it } from 'vitest';
import { contrastText, PICKER_SWATCHES, sentence, typedColor } from './themeDraft';
import { themePreset } from './themePresets';

it('offers each colour once, up to the background of "cafe"', () => {
  expect(new Set(PICKER_SWATCHES).size).toBe(56);
  // Ties the cut-off to the order of the presets: new colours ahead of this one push it out.
  expect(PICKER_SWATCHES.at(-1)).toBe(themePreset('cafe')!.tokens.colors.bg);
});

it.each([
  ['FFC800', '#ffc800'],
  [' #0d7a6c ', '#0d7a6c'],
  ['#ffc80', undefined],
  ['##ffc800', undefined],
  ['amarel', undefined],
  ['', undefined],
])('reads %j as %s', (text, color) => {
  expect(typedColor(text)).toBe(color);
});

it('writes contrast with a comma', () => {
  const rule = { fg: 'fg', bg: 'card', label: 'Texto na conversa' } as const;
  // 4.46 is rounded to one decimal first, giving "4,5".
  expect(contrastText({ ...rule, ratio: 4.46, min: 4.5 })).toBe('4,5:1 (mín. 4,5)');
});

it('makes a sentence of a refusal', () => {
  expect(['dê um nome ao tema', 'Já foi!'].map(sentence)).toEqual(['Dê um nome ao tema.', 'Já foi!']);
});
