import { type Look, MONO } from './theme';

/** How the compact look draws the texts of conversations: by what they shrink, and in which font. */
export const compact = (look: Look): { k: number; ff?: string } =>
  look === 'compact' ? { k: 0.88, ff: MONO } : { k: 1 };
