import { cut } from '../base/strings';

/** At most `max` characters, the last one "…" when something was left out. */
export const shorten = (text: string, max: number): string =>
  text.length > max ? `${cut(text, max - 1).trimEnd()}…` : text;

/** A channel's name with one "#". */
export const hashed = (channel: string): string => `#${channel.replace(/^#/, '')}`;
