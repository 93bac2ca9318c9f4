// Dormant: hands the user's theme to a mini-app's frame. No screen runs mini-apps yet.

import { text } from '../../base/json';

/** The variables that hand the user's theme to a mini-app. */
export const APP_STYLE_VARS = 'sans mono fs r r-sm pr onpr prt bg card fg mf bd sec ok wa de'
  .split(' ')
  .map((name) => `--${name}`);

/** Sanitizes the value of a CSS variable: undefined when it could load an address or run code. */
export function appStyleValue(given: unknown): string | undefined {
  const value = text(given).trim();
  return /^[\w\s.,#%()"'+/-]{1,300}$/.test(value) && !/url\s*\(|expression/i.test(value) ? value : undefined;
}

/** The variables for a frame, without those whose value is refused. */
export function appStyle<F>(read: (name: string) => unknown, fontFace?: F) {
  const vars: Record<string, string> = {};
  for (const name of APP_STYLE_VARS) {
    const value = appStyleValue(read(name));
    if (value) vars[name] = value;
  }
  return { vars, ...(fontFace !== undefined && { fontFace }) };
}
