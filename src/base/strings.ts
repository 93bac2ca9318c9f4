/** The length in Unicode code points, which is how length limits count. */
export const letters = (text: string): number => [...text].length;

/** With at most 30 marks, as in Unicode's Stream-Safe Text Format: a hostile text stacks thousands. */
const CHARACTER =
  /(?:\p{RI}{2}|.)(?:\p{M}|\p{Emoji_Modifier}|[\u{e0020}-\u{e007f}]|\u200d\p{Extended_Pictographic}){0,30}/gsu;

/**
 * The graphemes of a text: an accent, a skin tone, a flag or a joined family emoji stays in one piece. The phone's
 * script engine has no `Intl.Segmenter`.
 */
export const characters = (text: string): string[] => text.match(CHARACTER) ?? [];

/** A word of Latin, Greek or Cyrillic letters, which don't join, may be longer. */
const PART = new RegExp(
  `[^]{1,250}[ \\n\\t](?! )|[!-\\u04ff]{1,1000}(?!\\p{M})[ \\n\\t]?|(?:${CHARACTER.source}){1,100}`,
  'gsu',
);

/** Cuts a text into parts, after a blank where one comes soon, else between two characters. */
export const partsOf = (text: string): string[] => text.match(PART) ?? [];

/** The first `max` UTF-16 units, never ending with half a surrogate pair. */
export const cut = (text: string, max: number): string => text.slice(0, max).replace(/[\uD800-\uDBFF]$/, '');

export const byteLength = (text: string): number => new TextEncoder().encode(text).length;

/** As much of the text as fits into `max` bytes of UTF-8, never ending inside a code point. */
export function cutBytes(text: string, max: number): string {
  const bytes = new TextEncoder().encode(text);
  if (bytes.length <= max) return text;
  const end = bytes.subarray(0, max + 1).findLastIndex((byte) => byte < 0x80 || byte >= 0xc0);
  return new TextDecoder().decode(bytes.subarray(0, end));
}

/** Truncates to `max` UTF-16 units, the last one "…" when something was left out. */
export const shorten = (text: string, max: number): string =>
  text.length > max ? `${cut(text, max - 1).trimEnd()}…` : text;

/**
 * How many of the texts fill a few screens, `most` of them at the most: a list that drew at once twenty of 60,000 letters
 * could take a browser a minute.
 */
export function fillingScreens(texts: readonly string[], most: number): number {
  let count = 0;
  for (let sum = 0; count < most && sum < 20_000; count += 1) sum += texts[count]?.length ?? 0;
  return count;
}

/** More than the few lines of a preview show: a browser also lays out what it hides. */
export const preview = (text: string): string => shorten(text, 500);

/** A pattern for the text itself. `RegExp.escape` is missing in Node 22 and on phones. */
export const escaped = (text: string): string => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');

export const capital = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** Collapses each run of white space to one blank, and trims. */
export const squeeze = (text: string): string => text.replace(/\s+/g, ' ').trim();

/**
 * Closes the bidi controls (embeddings, overrides, isolates) that a text leaves open, so that they can't reverse what
 * stands after it.
 */
export const withTurnsClosed = (text: string): string => {
  const open = text.match(/[\u202a\u202b\u202d\u202e\u2066-\u2068]/g) ?? [];
  return (
    text +
    open
      .map((mark) => (mark < '\u2066' ? '\u202c' : '\u2069'))
      .reverse()
      .join('')
  );
};

/** Normalizes for searching: lower case, no accents. */
export const fold = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();

/** Whether one of the texts contains what was typed, ignoring case, accents and a leading # or @. */
export const finds = (typed: string, ...texts: (string | undefined)[]): boolean => {
  const wanted = fold(typed.trim().replace(/^[#@]/, ''));
  return texts.some((text) => text !== undefined && fold(text).includes(wanted));
};

/** "duvidas-gerais" for "Dúvidas gerais!" */
export const slugOf = (text: string): string =>
  fold(text)
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

export const parseUrl = (text: string): URL | null => {
  try {
    return new URL(text);
  } catch {
    return null;
  }
};

/** "1 resposta", "2 respostas" */
export const counted = (count: number, one: string, many = `${one}s`): string => `${count} ${count === 1 ? one : many}`;

/** The length in UTF-16 units, which is how some formats count: an emoji takes two or more. */
export const units = (text: string): number => text.length;

/** Says by how much a text is too long; empty for one that fits. */
export const tooLong = (text: string, max: number, size = letters): string => {
  const over = size(text.trim()) - max;
  return over > 0 ? `Longo demais: ${counted(over, 'letra')} a mais.` : '';
};

/** "Resta 1 tentativa", "Restam 2 tentativas" */
export const triesLeft = (count: number): string =>
  `${count === 1 ? 'Resta' : 'Restam'} ${counted(count, 'tentativa')}`;

/** Joins the parts that are there with " · ". */
export const dotted = (...parts: (string | false | 0 | undefined)[]): string => parts.filter(Boolean).join(' · ');
