import { escaped } from '../base/strings';
import { nickOf } from './nick';
import { cutAt, type Found } from './pieces';

const LETTER = '\\p{L}\\p{M}\\p{N}_';

function hasWord(text: string, words: string[], before: string, after: string): boolean {
  const wanted = words.filter(Boolean).map(escaped);
  return wanted.length > 0 && new RegExp(`(?<![${before}])(?:${wanted.join('|')})(?![${after}])`, 'iu').test(text);
}

/** Whether a text has one of these nicks as a whole word. */
export const mentions = (text: string, ...nicks: string[]): boolean =>
  hasWord(text, nicks, `${LETTER}.-`, `${LETTER}-`);

/** The same for notices, which would rather come once too often: "oi...ana vem" calls ana too. */
export const mayMention = (text: string, ...nicks: string[]): boolean => hasWord(text, nicks, LETTER, LETTER);

/** Shows user ids as nicks: "@gato:servidor" becomes "@gato", or "@" and the nick that `nameOf` leads to. */
export const mxidsToNames = (text: string, nameOf: (userId: string) => string | undefined): string =>
  text.replace(/@([a-z\d._=/+-]+):[a-z\d.-]+(?::\d+)?/gi, (userId: string, local: string) => {
    const name = nameOf(userId);
    return `@${name ? nickOf(userId, name) : local}`;
  });

export interface NamePiece {
  text: string;
  /** The user id of the person named. */
  id?: string;
}

/** Finds the names of these people in a text. Dormant, like `splitChannels`: messages mark only "@nick"s. */
export const splitNames = (text: string, people: readonly { userId: string; name?: string }[]): NamePiece[] => {
  const ids = new Map<string, string>();
  for (const { userId, name = '' } of people) {
    const key = name.trim();
    if (key.length >= 2 && !ids.has(key)) ids.set(key, userId);
  }
  if (ids.size === 0 || !text) return [{ text }];
  const names = [...ids.keys()].toSorted((a, b) => b.length - a.length).map(escaped);
  const pattern = new RegExp(`(?<![${LETTER}])[~&@%+]?(${names.join('|')})(?![${LETTER}])`, 'gu');
  const found = Array.from(text.matchAll(pattern), ({ 0: match, 1: name, index }): Found<NamePiece> => {
    return { start: index, end: index + match.length, piece: { text: name!, id: ids.get(name!)! } };
  });
  return cutAt(text, found);
};

export interface ChannelPiece {
  text: string;
  /** The name in lower case, without the "#". */
  channel?: string;
}

const CHANNEL = /(?<=^|[\s([{"'“—-])#([\p{L}\p{N}][\p{L}\p{N}_.-]{1,39})(?=$|[\s.,;:!?)\]}"'”])/gu;
/** "#1" counts something and "#fff" is a colour. */
const NO_CHANNEL = /^(?:\d+|[\da-f]{3}|[\da-f]{6}|.)$/iu;

/** Finds the channels that a text names. */
export const splitChannels = (text: string): ChannelPiece[] => {
  const found = Array.from(text.matchAll(CHANNEL), ({ 1: typed, index }): Found<ChannelPiece> => {
    const name = typed!.replace(/[.-]+$/, '');
    return { start: index, end: index + 1 + name.length, piece: { text: `#${name}`, channel: name.toLowerCase() } };
  }).filter(({ piece }) => !NO_CHANNEL.test(piece.channel!));
  return found.length > 0 ? cutAt(text, found) : [{ text }];
};

const NO_LETTER = /[^\p{L}\p{N}]/gu;

const head = (text: string, count: number): string => Array.from(text).slice(0, count).join('');

export const abbrev = (text: string, count = 2): string => head(text.replace(NO_LETTER, ''), count).toLowerCase();

/** Dormant: channels show a # or their picture. */
export const channelAbbrev = (text: string): string => `#${abbrev(text)}`;

/** One or two capitals for a name: "GP" for "gato.preto". Dormant: `Avatar` shows one. */
export const initials = (text: string): string => {
  const [first, second] = text
    .split(/[\s._-]+/)
    .map((part) => part.replace(NO_LETTER, ''))
    .filter(Boolean);
  if (!first) return '?';
  return (second ? head(first, 1) + head(second, 1) : head(first, 2)).toUpperCase();
};
