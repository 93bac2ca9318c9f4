import { MONO } from '../themes/themeTokens';

/** The compact look (`irc`) of a conversation's texts: `k` scales their size, `ff` is their font family. */
export const compact = (irc: boolean): { k: number; ff?: string } => (irc ? { k: 0.88, ff: MONO } : { k: 1 });
