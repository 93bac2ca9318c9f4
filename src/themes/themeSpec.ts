/*
 * Turns untrusted JSON into a theme choice that the app can use. `parseThemeChoice` gathers the
 * user's own themes through `readSaved`, which passes candidates to `validateTheme`, and then
 * checks that the chosen mode still has a theme to point to. Validation reports the first error,
 * while a choice never fails: it falls back to following the device. Results are built afresh from
 * known fields, so unknown ones are left behind.
 */
import { isRecord, type Json, list, record, text } from '../base/json';
import { cut } from '../base/strings';
import {
  RADIUS_MAX,
  TEXT_SIZE_MAX,
  TEXT_SIZE_MIN,
  THEME_CHATBG_LABEL,
  THEME_COLOR_KEYS,
  THEME_COLOR_LABEL,
  THEME_CONTROLS_LABEL,
  THEME_DENSITY_LABEL,
  THEME_FONTS,
  THEME_ICONS_LABEL,
  type ThemeColors,
  type ThemeSpec,
} from './themeOptions';
import { themePreset } from './themePresets';

/** The type of the account data event that stores the choice. */
export const THEME_EVENT = 'net.brevantis.theme';

export const THEME_NAME_MAX = 30;
export const SAVED_THEMES_MAX = 20;

export interface NamedTheme {
  name: string;
  tokens: ThemeSpec;
}

/** One of the user's own themes. */
export interface SavedTheme extends NamedTheme {
  id: string;
}

export interface ThemeChoice {
  /** Follow the device, a ready-made theme (`preset`) or an own one (`mine`). */
  mode: 'sistema' | 'pronto' | 'meu';
  saved?: SavedTheme[];
  /**
   * May be present in any mode, so the last preset is remembered while it is not in use.
   */
  preset?: string;
  /**
   * The id of an entry in `saved`; the parser sets it only together with the mode 'meu'.
   */
  mine?: string;
}

/**
 * Each side declares the other's field as undefined, so a caller can destructure `theme` or
 * `error` before it knows which one it got.
 */
export type ThemeResult = { theme: NamedTheme; error?: undefined } | { theme?: undefined; error: string };

export const DEFAULT_THEME_CHOICE: ThemeChoice = { mode: 'sistema' };

export const cleanThemeName = (name: unknown): string => {
  // Whitespace goes first, because line breaks and tabs are control characters too: the other way
  // round, 'a\nb' would become 'ab' instead of 'a b'. Trimming comes last, since removing '<' from
  // '< a' leaves a space in front.
  const oneLine = text(name)
    .replace(/\s+/g, ' ')
    .replace(/[\u0000-\u001f\u007f<>]/g, '');
  return cut(oneLine.trim(), THEME_NAME_MAX);
};

/** A cleaned name, or the one that nameless themes get. */
export const themeNameOf = (name: unknown): string => cleanThemeName(name) || 'Meu tema';

/**
 * Accepts own keys only, so 'toString' is no option. The type check matters because
 * `Object.hasOwn` would turn ['normal'] into 'normal'.
 */
const isKeyOf = <T extends object>(options: T, key: unknown): key is keyof T =>
  typeof key === 'string' && Object.hasOwn(options, key);

/**
 * Both bounds are included. `Number.isInteger` doesn't convert, so '14', 19.5 and NaN are refused.
 */
const isWholeWithin = (value: unknown, min: number, max: number): value is number =>
  Number.isInteger(value) && (value as number) >= min && (value as number) <= max;

const readColors = (stored: Json): { colors: ThemeColors } | { error: string } => {
  const colors = THEME_COLOR_KEYS.map((key) => [key, text(stored[key]).trim().toLowerCase()] as const);
  // Tests the trimmed, lower-case form, so ' #F5F3F1 ' passes and '#fff' doesn't. The first wrong
  // colour in the order of the keys names the error.
  const wrong = colors.find(([, color]) => !/^#[0-9a-f]{6}$/.test(color));
  return wrong
    ? { error: `cor "${THEME_COLOR_LABEL[wrong[0]]}" inválida: use #rrggbb` }
    : { colors: Object.fromEntries(colors) as ThemeColors };
};

/** Validates a stored or received theme: the whole of it, or the first error. */
export const validateTheme = (value: unknown): ThemeResult => {
  // `typeof null` is 'object', hence the second test. An array gets past this line and is refused
  // for its missing tokens.
  if (typeof value !== 'object' || !value) return { error: 'o tema não é um objeto' };
  const { name, tokens } = value as Json;
  if (!isRecord(tokens)) return { error: 'faltam os tokens do tema' };
  if (!isRecord(tokens.colors)) return { error: 'faltam as cores do tema' };
  const read = readColors(tokens.colors);
  if ('error' in read) return read;

  // `mono` and `chatBg` have no check below: an unknown value gets a default instead of costing
  // the user the whole theme.
  const { scheme, font, mono, textSize, radius, density, controls, icons, chatBg } = tokens;
  if (scheme !== 'light' && scheme !== 'dark') return { error: 'scheme: use "light" ou "dark"' };
  if (!isKeyOf(THEME_FONTS, font)) return { error: 'fonte desconhecida' };
  if (!isWholeWithin(textSize, TEXT_SIZE_MIN, TEXT_SIZE_MAX))
    return { error: `tamanho do texto: de ${TEXT_SIZE_MIN} a ${TEXT_SIZE_MAX}` };
  if (!isWholeWithin(radius, 0, RADIUS_MAX)) return { error: `cantos: de 0 a ${RADIUS_MAX}` };
  if (!isKeyOf(THEME_DENSITY_LABEL, density)) return { error: 'densidade desconhecida' };
  if (!isKeyOf(THEME_CONTROLS_LABEL, controls)) return { error: 'tamanho dos botões desconhecido' };
  if (!isKeyOf(THEME_ICONS_LABEL, icons)) return { error: 'estilo dos ícones desconhecido' };

  return {
    theme: {
      name: themeNameOf(name),
      tokens: {
        scheme,
        colors: read.colors,
        font,
        mono: isKeyOf(THEME_FONTS, mono) ? mono : 'codigo',
        textSize,
        density,
        controls,
        radius,
        icons,
        chatBg: isKeyOf(THEME_CHATBG_LABEL, chatBg) ? chatBg : 'liso',
      },
    },
  };
};

/** The user's own themes that are valid, deduplicated by id. */
const readSaved = (stored: unknown[]): SavedTheme[] => {
  const saved: SavedTheme[] = [];
  for (const item of stored) {
    const id = text(record(item).id);
    // Compares with accepted themes only: a broken entry doesn't reserve its id, and a later valid
    // one may still take it. Among valid ones the first wins.
    if (!/^[a-z0-9-]{1,24}$/.test(id) || saved.some((other) => other.id === id)) continue;
    const { theme } = validateTheme(item);
    if (theme) saved.push({ id, ...theme });
    if (saved.length === SAVED_THEMES_MAX) break;
  }
  return saved;
};

/** Reads the stored choice. `custom` is the legacy format, with a single theme of the user's own. */
export const parseThemeChoice = (value: unknown): ThemeChoice => {
  const { mode, preset, mine, custom, saved: stored } = record(value);
  // The legacy theme comes last, so a saved 'meu' takes precedence over it, and it is left out
  // once 20 valid ones precede it. Its id is written after the spread to override any that it
  // carries.
  const saved = readSaved([...list(stored), ...(isRecord(custom) ? [{ ...custom, id: 'meu' }] : [])]);
  const ready = typeof preset === 'string' && themePreset(preset) ? preset : undefined;
  // A `mine` that is a string wins even if it matches no theme; the mode then falls back to
  // 'sistema'.
  const own = typeof mine === 'string' ? mine : custom ? 'meu' : undefined;

  // Spreading false or undefined adds nothing, so empty parts are absent from the result rather
  // than stored as undefined.
  const kept = { ...(saved.length > 0 && { saved }), ...(ready && { preset: ready }) };
  if (mode === 'pronto' && ready) return { mode, ...kept };
  if (mode === 'meu' && saved.some(({ id }) => id === own)) return { mode, ...kept, mine: own };
  return { mode: 'sistema', ...kept };
};
