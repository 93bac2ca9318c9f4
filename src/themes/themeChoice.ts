/*
 * Turns a stored theme choice into tokens and a name, and computes the next choice when a theme is
 * picked, saved or deleted. The mode decides which field counts: "meu" looks up `mine` in `saved`,
 * "pronto" looks up `preset`, and whatever can't be found falls back to the device's theme. The
 * changing functions leave the given choice untouched and carry the saved themes along, so
 * switching modes loses none.
 */
import type { ThemeSpec } from './themeOptions';
import { DEFAULT_DARK, DEFAULT_LIGHT, THEME_PRESETS, type ThemePreset, themePreset } from './themePresets';
import {
  cleanThemeName,
  type NamedTheme,
  SAVED_THEMES_MAX,
  type SavedTheme,
  type ThemeChoice,
  validateTheme,
} from './themeSpec';

/** The user's own theme, when one is in use. */
export const activeSavedTheme = ({ mode, mine, saved }: ThemeChoice): SavedTheme | undefined =>
  mode === 'meu' ? saved?.find(({ id }) => id === mine) : undefined;

/**
 * The first preset is the last resort should a default id be missing from the list.
 */
const devicePreset = (dark: boolean): ThemePreset =>
  themePreset(dark ? DEFAULT_DARK : DEFAULT_LIGHT) ?? THEME_PRESETS[0]!;

/** `dark` is the device's setting; it counts only while the choice follows the device. */
export const resolveTheme = (choice: ThemeChoice, dark: boolean): ThemeSpec => {
  // An unknown or absent preset id gives undefined, which lets the device's preset take over
  // below.
  const ready = choice.mode === 'pronto' ? themePreset(choice.preset) : undefined;
  return (activeSavedTheme(choice) ?? ready ?? devicePreset(dark)).tokens;
};

export const themeChoiceName = (choice: ThemeChoice, dark: boolean): string => {
  const own = activeSavedTheme(choice);
  if (own) return own.name;
  // Also reached in mode "meu" when the saved theme is gone; on a dark device that reads "Do
  // aparelho (Escuro)", matching the tokens that `resolveTheme` picks.
  if (choice.mode !== 'pronto' || !choice.preset) return `Do aparelho (${devicePreset(dark).name})`;
  return (themePreset(choice.preset) ?? devicePreset(false)).name;
};

/**
 * Leaves the key out for an empty or absent list, so spreading it never adds `saved: []`.
 */
const withSaved = (saved: SavedTheme[] | undefined): Pick<ThemeChoice, 'saved'> => (saved?.length ? { saved } : {});

/** `null` follows the device. */
export const pickPreset = ({ saved }: ThemeChoice, id: string | null): ThemeChoice =>
  id && themePreset(id)
    ? { mode: 'pronto', preset: id, ...withSaved(saved) }
    : { mode: 'sistema', ...withSaved(saved) };

export const pickSaved = (choice: ThemeChoice, id: string): ThemeChoice =>
  choice.saved?.some((theme) => theme.id === id) ? { mode: 'meu', mine: id, saved: choice.saved } : choice;

/**
 * Counting starts after the list's length and skips taken ids: with "t1" and "t3" saved it tries
 * "t3", then returns "t4".
 */
const freeId = (saved: SavedTheme[]): string => {
  let number = saved.length + 1;
  while (saved.some(({ id }) => id === `t${number}`)) number++;
  return `t${number}`;
};

/** Adds a theme of the user's own, or replaces the one with its id, and switches to it. Throws the error message. */
export const saveOwnTheme = (choice: ThemeChoice, { id, name, tokens }: NamedTheme & { id?: string }): ThemeChoice => {
  if (!cleanThemeName(name)) throw new Error('dê um nome ao tema');
  const { theme, error } = validateTheme({ name, tokens });
  if (!theme) throw new Error(error);

  const saved = choice.saved ?? [];
  // A known id keeps its place in the list. An unknown one falls through and is added under a
  // fresh id.
  if (id && saved.some((old) => old.id === id))
    return { mode: 'meu', mine: id, saved: saved.map((old) => (old.id === id ? { id, ...theme } : old)) };
  // Must come after the replacement above, or a full list could no longer be edited.
  if (saved.length >= SAVED_THEMES_MAX)
    throw new Error(`você já tem ${SAVED_THEMES_MAX} temas; exclua um para criar outro`);
  const added = { id: freeId(saved), ...theme };
  return { mode: 'meu', mine: added.id, saved: [...saved, added] };
};

export const deleteOwnTheme = (choice: ThemeChoice, id: string): ThemeChoice => {
  const { saved, ...rest } = choice;
  // Both must match: `mine` alone doesn't mean that the theme is in use.
  const inUse = choice.mode === 'meu' && choice.mine === id;
  return { ...(inUse ? { mode: 'sistema' } : rest), ...withSaved(saved?.filter((theme) => theme.id !== id)) };
};
