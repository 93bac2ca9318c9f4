import { nickColor } from '../text/chatTexts';
import { readableAccent } from './contrast';
import type { ThemeTokens } from './theme';

const made = new WeakMap<ThemeTokens, Map<string, string>>();

/** Somebody's colour for their written nick, which can be read on cards and on the background. */
export function nickInk(userId: string, t: ThemeTokens): string {
  const color = nickColor(userId);
  const inks = made.get(t) ?? new Map<string, string>();
  made.set(t, inks);
  const ink = inks.get(color) ?? readableAccent(readableAccent(color, t), { fg: t.fg, card: t.bg });
  inks.set(color, ink);
  return ink;
}
