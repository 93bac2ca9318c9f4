import { MONO } from './themes/themeTokens';

/** How texts of conversations are drawn in the compact look (`irc`): by what they shrink, and in which font. */
export const compact = (irc: boolean): { k: number; ff?: string } => (irc ? { k: 0.88, ff: MONO } : { k: 1 });
