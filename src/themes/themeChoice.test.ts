/*
 * Checks how a theme choice is resolved, named and changed, with small choices built from made-up
 * saved themes. The cases follow a choice through picking, saving and deleting, and look at the
 * whole returned object, so a leftover `mine` or `preset` fails them.
 */
import { expect, it } from 'vitest';
import { deleteOwnTheme, pickPreset, pickSaved, resolveTheme, saveOwnTheme, themeChoiceName } from './themeChoice';
import { THEME_PRESETS, themePreset } from './themePresets';
import type { ThemeChoice } from './themeSpec';

/**
 * Any valid tokens do here; the first ready-made theme supplies them.
 */
const tokens = THEME_PRESETS[0]!.tokens;
const theme = (id: string) => ({ id, name: `Tema ${id}`, tokens });
/**
 * Starts in device mode with the given ids saved, so a switch to "meu" must come from the function
 * under test.
 */
const choice = (...ids: string[]): ThemeChoice => ({ mode: 'sistema', saved: ids.map(theme) });

// In the second row a `preset` is left over while the mode is "sistema": it must be ignored. The
// third shows that a picked theme ignores the dark setting.
it.each<[ThemeChoice, boolean, string, string]>([
  [{ mode: 'sistema' }, true, 'escuro', 'Do aparelho (Escuro)'],
  [{ mode: 'sistema', preset: 'neon' }, false, 'claro', 'Do aparelho (Claro)'],
  [{ mode: 'pronto', preset: 'solar' }, true, 'solar', 'Solar'],
])('%j on a dark device (%s) draws %s', (chosen, dark, preset, name) => {
  expect(resolveTheme(chosen, dark)).toBe(themePreset(preset)!.tokens);
  expect(themeChoiceName(chosen, dark)).toBe(name);
});

it('moves between ready-made and own themes without losing the own ones', () => {
  const own = pickSaved(choice('t1', 't2'), 't2');
  expect(own).toMatchObject({ mode: 'meu', mine: 't2' });
  expect(themeChoiceName(own, true)).toBe('Tema t2');
  // An unknown id gives back the very same object, hence `toBe`.
  expect(pickSaved(own, 't9')).toBe(own);
  expect(pickPreset(own, 'neon')).toEqual({ mode: 'pronto', preset: 'neon', saved: own.saved });
  // An unknown preset falls back to the device but keeps the saved themes.
  expect(pickPreset(own, 'nada')).toEqual({ mode: 'sistema', saved: own.saved });
});

it('saves a new theme under a free id and an old one in its place', () => {
  // Two themes are saved, so the search starts at "t3"; that is taken, and "t4" is the first free
  // id.
  const added = saveOwnTheme(choice('t1', 't3'), { name: ' Novo ', tokens });
  expect(added).toMatchObject({ mode: 'meu', mine: 't4' });
  expect(added.saved?.[2]).toEqual({ id: 't4', name: 'Novo', tokens });

  const changed = saveOwnTheme(added, { id: 't1', name: 'Outro', tokens });
  expect(changed.saved?.map(({ name }) => name)).toEqual(['Outro', 'Tema t3', 'Novo']);
});

it('refuses a nameless, a broken and a 21st theme', () => {
  // Ids "t0" to "t19" fill the list to its limit. Name and tokens are checked before the count, so
  // the first two refusals appear even though the list is full.
  const full = choice(...Array.from({ length: 20 }, (_, index) => `t${index}`));
  expect(() => saveOwnTheme(full, { name: ' ', tokens })).toThrow('dê um nome ao tema');
  expect(() => saveOwnTheme(full, { name: 'X', tokens: { ...tokens, radius: 99 } })).toThrow('cantos: de 0 a 20');
  expect(() => saveOwnTheme(full, { name: 'X', tokens })).toThrow('você já tem 20 temas; exclua um para criar outro');
  // Replacing "t5" adds nothing, so the limit doesn't stop it.
  expect(saveOwnTheme(full, { id: 't5', name: 'X', tokens }).saved).toHaveLength(20);
});

it('follows the device again when the theme in use is deleted', () => {
  const own: ThemeChoice = { ...choice('t1', 't2'), mode: 'meu', mine: 't1', preset: 'neon' };
  expect(deleteOwnTheme(own, 't2')).toEqual({ ...own, saved: [theme('t1')] });
  expect(deleteOwnTheme(own, 't1')).toEqual({ mode: 'sistema', saved: [theme('t2')] });
  // With the last theme gone, `saved` disappears altogether instead of staying as an empty list.
  expect(deleteOwnTheme(deleteOwnTheme(own, 't1'), 't2')).toEqual({ mode: 'sistema' });
});
