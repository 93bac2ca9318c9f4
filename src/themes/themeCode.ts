import { toBase64Url } from '../base/bytes';
import type { ThemeSpec } from './themeOptions';
import { type ThemeResult, themeNameOf, validateTheme } from './themeSpec';

const PREFIX = 'vorla-tema:';
const CODE_MAX = 4000;

const BASE64 = /^(?:[A-Za-z\d+/]{4})*(?:[A-Za-z\d+/]{2}(?:==)?|[A-Za-z\d+/]{3}=?)?$/;

/** A strict decoder: throws for malformed base64 and UTF-8, which `atob` and `TextDecoder` of some phones let pass. */
const fromBase64Url = (code: string): string => {
  const base64 = code.replaceAll('-', '+').replaceAll('_', '/');
  if (!BASE64.test(base64)) throw new SyntaxError('base64');
  const bytes = atob(base64.padEnd(Math.ceil(base64.length / 4) * 4, '='));
  return decodeURIComponent(bytes.replace(/./gs, (byte) => `%${byte.charCodeAt(0).toString(16).padStart(2, '0')}`));
};

/** The theme as a text that people send each other. */
export const encodeTheme = (name: string, tokens: ThemeSpec): string =>
  PREFIX + toBase64Url(new TextEncoder().encode(JSON.stringify({ v: 1, name: themeNameOf(name), tokens })));

/** Reads a share code, or the plain JSON of a theme. */
export const decodeTheme = (text: string): ThemeResult => {
  const code = text.trim();
  if (code.length > CODE_MAX) return { error: 'código grande demais para um tema' };
  let value: unknown;
  try {
    value = JSON.parse(code.startsWith(PREFIX) ? fromBase64Url(code.slice(PREFIX.length).replace(/\s/g, '')) : code);
  } catch {
    return { error: 'não parece um código de tema do Vorla' };
  }
  return validateTheme(value);
};
