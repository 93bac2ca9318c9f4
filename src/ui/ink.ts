import { nickColor } from '../text/chatTexts';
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

/** The muted colour at 60 %, or as near to that as can be read on `ground`; without one, on a conversation's own. */
export const dimInk = (t: ThemeTokens, ground?: string): string =>
  ground ? readableAccent(mix(t.mf, ground, 0.4), { fg: t.fg, card: ground }) : ink(mix(t.mf, t.card, 0.4), t);
