import { nickColor } from '../text/nickColor';
import { mix, readableAccent } from '../themes/contrast';
import type { ThemeTokens } from '../themes/themeTokens';

const made = new WeakMap<ThemeTokens, Map<string, string>>();

/** The share of the warning colour in the background of a line that mentions the user. */
const TINT = 0.14;

/**
 * The text colour nearest to `color` that has enough contrast: on cards, mentions and the background, or, with
 * `onAccent`, on the accent colour. Cached for each theme.
 */
export function ink(color: string, t: ThemeTokens, onAccent = false): string {
  const inks = made.get(t) ?? new Map<string, string>();
  made.set(t, inks);
  const key = color + onAccent;
  const known = inks.get(key);
  if (known) return known;
  const grounds = onAccent ? [t.pr] : [t.card, t.bg, mix(t.card, t.wa, TINT)];
  const fg = onAccent ? t.onPr : t.fg;
  const readable = grounds.reduce((nearest, card) => readableAccent(nearest, { fg, card }), color);
  inks.set(key, readable);
  return readable;
}

/** Somebody's colour for their written nick. */
export const nickInk = (userId: string, t: ThemeTokens): string => ink(nickColor(userId), t);

/** The muted colour at 60 %, or as near to that as the contrast with these backgrounds allows. */
export const dimInk = (t: ThemeTokens, grounds = [t.card, t.bg]): string =>
  grounds.reduce((nearest, card) => readableAccent(nearest, { fg: t.mf, card }), mix(t.mf, grounds[0]!, 0.4));
