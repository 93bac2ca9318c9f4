/** What the editor's buttons do. */
export type FormatKind = 'bold' | 'italic' | 'strike' | 'code' | 'link' | 'codeblock' | 'h' | 'quote' | 'ul' | 'ol';

/** The whole text after an edit, and the new selection. */
export interface TextEdit {
  text: string;
  start: number;
  end: number;
}

const WRAPS = { bold: '**', strike: '~~', code: '`' };

const LINE_MARKS = {
  h: { typed: /^#{1,3}\s+/, written: () => '## ' },
  quote: { typed: /^>\s?/, written: () => '> ' },
  ul: { typed: /^[-*•]\s+/, written: () => '- ' },
  ol: { typed: /^\d+[.)]\s+/, written: (item: number) => `${item}. ` },
};

/** An underscore is plain text inside a word. */
const italicMark = (text: string, from: number, to: number): string => {
  const [before, after] = [text[from - 1] ?? '', text[to] ?? ''];
  const isPart = /[A-Za-z0-9]/.test(before + after);
  const isMarked = before === '*' && after === '*' && text[from - 2] !== '*' && text[to + 1] !== '*';
  return isPart || isMarked ? '*' : '_';
};

const lineStart = (text: string, at: number): number => text.slice(0, at).lastIndexOf('\n') + 1;

/** What stands before the words of a line. */
const LINE_START = /^\s*(?:>\s?|(?:#{1,3}|[-*•]|\d+[.)])\s+)*/;

/** Where the selected words of each line begin and end, without the blanks around them. */
const selectedWords = (text: string, from: number, to: number): [start: number, end: number][] => {
  let next = 0;
  return text.split('\n').flatMap((line): [number, number][] => {
    const at = next;
    next += line.length + 1;
    const open = Math.max(from, at + LINE_START.exec(line)![0].length);
    const words = text.slice(open, Math.min(to, at + line.length));
    const start = open + words.length - words.trimStart().length;
    return words.trim() ? [[start, start + words.trim().length]] : [];
  });
};

/**
 * Puts the marker around the words of each selected line, since it takes effect neither next to a blank nor across
 * paragraphs. It goes when it is there already, around the selection or inside it.
 */
const toggleWrap = (text: string, from: number, to: number, marker: string): TextEdit => {
  const { length } = marker;
  const isAround = text.slice(0, from).endsWith(marker) && text.startsWith(marker, to);
  if (from === to && !isAround)
    return { text: text.slice(0, from) + marker + marker + text.slice(to), start: from + length, end: from + length };
  const parts = isAround ? selectedWords(text, from - length, to + length) : selectedWords(text, from, to);
  const [start, end] = [parts[0]?.[0] ?? from, parts.at(-1)?.[1] ?? to];
  const isMarked = (words: string) => words.length >= 2 * length && words.startsWith(marker) && words.endsWith(marker);
  const bare = (words: string) =>
    words.slice(words.startsWith(marker) ? length : 0, words.endsWith(marker) ? -length : undefined);
  const wasMarked = isMarked(text.slice(start, end));
  const toggled = (words: string) =>
    wasMarked ? bare(words) : marker + (isMarked(words) ? bare(words) : words) + marker;

  let edited = text;
  for (const [first, last] of parts.toReversed())
    edited = edited.slice(0, first) + toggled(text.slice(first, last)) + edited.slice(last);
  const inside = wasMarked || !parts.length ? 0 : length;
  return { text: edited, start: start + inside, end: end + edited.length - text.length - inside };
};

const toggleLines = (text: string, from: number, to: number, kind: keyof typeof LINE_MARKS): TextEdit => {
  const { typed, written } = LINE_MARKS[kind];
  const start = lineStart(text, from);
  const nextBreak = text.indexOf('\n', to);
  const end = nextBreak < 0 ? text.length : nextBreak;
  const lines = text.slice(start, end).split('\n');
  const marked = lines.every((line) => !line.trim() || typed.test(line));
  let item = 0;
  const edited = lines
    .map((line) => {
      if (!line.trim()) return line;
      item += 1;
      const bare = line.replace(typed, '');
      return marked ? bare : written(item) + bare;
    })
    .join('\n');
  return { text: text.slice(0, start) + edited + text.slice(end), start, end: start + edited.length };
};

/** Puts a format on the selection, or takes it off. */
export const applyFormat = (
  text: string,
  selectionStart: number,
  selectionEnd: number,
  kind: FormatKind,
  linkPlaceholder = 'https://',
): TextEdit => {
  const start = Math.max(0, Math.min(selectionStart, selectionEnd));
  const end = Math.min(text.length, Math.max(selectionStart, selectionEnd));
  if (kind === 'italic') return toggleWrap(text, start, end, italicMark(text, start, end));
  if (Object.hasOwn(WRAPS, kind)) return toggleWrap(text, start, end, WRAPS[kind as keyof typeof WRAPS]);
  if (Object.hasOwn(LINE_MARKS, kind)) return toggleLines(text, start, end, kind as keyof typeof LINE_MARKS);

  const [before, selected, after] = [text.slice(0, start), text.slice(start, end), text.slice(end)];
  /** Replaces the selection, and selects the `inner` part of what comes in its place. */
  const replaced = (open: string, inner: string, close: string): TextEdit => ({
    text: before + open + inner + close + after,
    start: start + open.length,
    end: start + open.length + inner.length,
  });
  if (kind === 'link') return replaced(`[${selected || 'texto'}](`, linkPlaceholder, ')');
  const breakBefore = before && !before.endsWith('\n') ? '\n' : '';
  const breakAfter = after && !after.startsWith('\n') ? '\n' : '';
  return replaced(`${breakBefore}\`\`\`\n`, selected, `\n\`\`\`${breakAfter}`);
};

/** What Enter does inside a list or quote: starts the next item, or ends the list at an empty one. Null elsewhere. */
export const continueList = (text: string, cursor: number): TextEdit | null => {
  const start = lineStart(text, cursor);
  const item = /^(\s*)(?:([-*•>])|(\d+)([.)]))\s+(.*)$/s.exec(text.slice(start, cursor));
  if (!item) return null;
  const [, indent, bullet, number, point, content] = item;
  if (!content) return { text: text.slice(0, start) + text.slice(cursor), start, end: start };
  const added = `\n${indent}${bullet ?? `${Number(number) + 1}${point}`} `;
  const end = cursor + added.length;
  return { text: text.slice(0, cursor) + added + text.slice(cursor), start: end, end };
};

/**
 * `continueList` for a field that has already turned `before` into `after`, if by one line break: not every keyboard
 * sends a key event for Enter, and a phone's can't be prevented. `caret` tells which of several breaks in a row is new.
 */
export const continueTyped = (before: string, after: string, caret: number): TextEdit | null => {
  if (after.length !== before.length + 1) return null;
  const breaksAt = (at: number) => after === `${before.slice(0, at)}\n${before.slice(at)}`;
  let at = 0;
  while (at < before.length && before[at] === after[at]) at += 1;
  if (!breaksAt(at)) return null;
  while (at > 0 && at !== caret && before[at - 1] === '\n') at -= 1;
  return continueList(before, at);
};
