/*
 * Resolves a theme's specification into the flat values that components draw with.
 * `themeFromTokens` lifts the colours to the top level, adds the metrics computed from the same
 * specification, and has `nativeFont` translate font keys into family names.
 */
import { type ThemeMetrics, themeMetrics } from './themeMetrics';
import { THEME_FONTS, type ThemeColor, type ThemeFont, type ThemeSpec } from './themeOptions';

export const INTER_NATIVE = 'Inter_400Regular';
export const DISPLAY_NATIVE = 'SpaceGrotesk_700Bold';
/** For titles and large headings. */
export const DISPLAY = DISPLAY_NATIVE;
export const MONO = 'monospace';

/** The resolved theme that everything is drawn with. */
export interface ThemeTokens extends Record<Exclude<ThemeColor, 'onpr'>, string>, ThemeMetrics {
  onPr: string;
  dark: boolean;
  textSize: number;
  /** Undefined for the system's font. */
  font?: string;
  /** For titles. */
  display?: string;
  mono: string;
  tokens: ThemeSpec;
}

/**
 * Inter is answered before the table is consulted. Verdana is replaced by the generic
 * 'sans-serif'.
 */
export function nativeFont(key: ThemeFont): string | undefined {
  if (key === 'inter') return INTER_NATIVE;
  const { native } = THEME_FONTS[key];
  return native === 'Verdana' ? 'sans-serif' : native;
}

export function themeFromTokens(spec: ThemeSpec): ThemeTokens {
  // `onpr` is taken out so that the result carries it only as `onPr`.
  const { onpr, ...colors } = spec.colors;
  return {
    ...colors,
    onPr: onpr,
    dark: spec.scheme === 'dark',
    ...themeMetrics(spec),
    textSize: spec.textSize,
    font: nativeFont(spec.font),
    display: spec.font === 'inter' ? DISPLAY : nativeFont(spec.font),
    mono: nativeFont(spec.mono) ?? MONO,
    tokens: spec,
  };
}
