import { nickColor } from '../text/nickColor';
import type { ThemeTokens } from './theme';
import { mix, readableAccent } from './themes/contrast';

const made = new WeakMap<ThemeTokens, Map<string, string>>();

/** How much of the warning colour lies behind a line that mentions the user. */
const TINT = 0.14;

/**
 * The colour of a text that comes near the wanted one and can be read: on cards, mentions and the background, or on the
 * accent colour with `onAccent`.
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

/** The muted colour at 60 %, or as near to that as can be read on these grounds. */
export const dimInk = (t: ThemeTokens, grounds = [t.card, t.bg]): string =>
  grounds.reduce((nearest, card) => readableAccent(nearest, { fg: t.mf, card }), mix(t.mf, grounds[0]!, 0.4));
