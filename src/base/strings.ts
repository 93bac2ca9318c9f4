/** Letters as people count them in limits: Unicode code points. */
export const letters = (text: string): number => [...text].length;

const CHARACTER =
  /(?:\p{RI}{2}|.)(?:\p{M}|\p{Emoji_Modifier}|[\u{e0020}-\u{e007f}]|\u200d\p{Extended_Pictographic})*/gsu;

/** The characters that people see: an accent, a skin tone, a flag or a family stays with its own. */
export const characters = (text: string): string[] => text.match(CHARACTER) ?? [];

/** The first `max` UTF-16 units, never ending inside a character. */
export const cut = (text: string, max: number): string => text.slice(0, max).replace(/[\uD800-\uDBFF]$/, '');

export const byteLength = (text: string): number => new TextEncoder().encode(text).length;

/** As much of the text as fits into `max` bytes, without half a letter at its end. */
export function cutBytes(text: string, max: number): string {
  const bytes = new TextEncoder().encode(text);
  if (bytes.length <= max) return text;
  const end = bytes.subarray(0, max + 1).findLastIndex((byte) => byte < 0x80 || byte >= 0xc0);
  return new TextDecoder().decode(bytes.subarray(0, end));
}

/** At most `max` characters, the last one "…" when something was left out. */
export const shorten = (text: string, max: number): string =>
  text.length > max ? `${cut(text, max - 1).trimEnd()}…` : text;

/** With a capital first letter. */
export const capital = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);

/** One blank for every run of white space, none at the ends. */
export const squeeze = (text: string): string => text.replace(/\s+/g, ' ').trim();

/** The text with its marks that turn the writing around closed, so that they don't turn what stands after it. */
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

/** The form in which typed text finds written text: no accents, lower case. */
export const fold = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();

/** Whether typed text is found in one of these; what marks a channel or a person in front of it doesn't count. */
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

/** UTF-16 units: what some formats count, where an emoji takes two or more. */
export const units = (text: string): number => text.length;

/** Says by how much a text is too long; empty for one that fits. */
export const tooLong = (text: string, max: number, size = letters): string => {
  const over = size(text.trim()) - max;
  return over > 0 ? `Longo demais: ${counted(over, 'letra')} a mais.` : '';
};

/** "Resta 1 tentativa", "Restam 2 tentativas" */
export const triesLeft = (count: number): string =>
  `${count === 1 ? 'Resta' : 'Restam'} ${counted(count, 'tentativa')}`;

/** The parts that are there, with dots between them. */
export const dotted = (...parts: (string | false | 0 | undefined)[]): string => parts.filter(Boolean).join(' · ');
