import { useMemo } from 'react';
import type { TextStyle } from 'react-native';
import type { ThemeTokens } from '../themes/themeTokens';
import { compact } from './compact';
import { type Look, useTheme } from './theme';

/** Makes the style of a text of that size. */
export type Font = (size: number, style?: TextStyle) => TextStyle;

/** In the compact look every text is smaller and monospaced, headings too. */
export function fontOf(t: ThemeTokens, look: Look): Font {
  const { k, ff } = compact(look === 'compact');
  return (size, style) => ({
    fontFamily: t.font,
    color: t.fg,
    ...style,
    fontSize: Math.round(size * k * 10) / 10,
    ...(ff && { fontFamily: ff, letterSpacing: 0 }),
  });
}

export function useFont(irc: boolean): Font {
  const t = useTheme();
  return useMemo(() => fontOf(t, irc ? 'compact' : 'modern'), [t, irc]);
}
