/*
 * Gives a role symbol its colour: `@` follows the theme's `prt`, three symbols have fixed colours,
 * and any other string falls back to the theme's `mf`.
 */
import type { ThemeTokens } from '../themes/themeTokens';

const ROLE_COLOR = new Map([
  ['~', '#b27411'],
  ['&', '#8a5cc4'],
  ['%', '#4d79c7'],
]);

export const roleColor = (symbol: string, t: ThemeTokens): string =>
  symbol === '@' ? t.prt : (ROLE_COLOR.get(symbol) ?? t.mf);
