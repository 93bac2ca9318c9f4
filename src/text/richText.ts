import { addressAt, labelledLinks, linkText } from './links';

/** A piece of running text. */
export type RichInline =
  | { t: 'text'; text: string }
  | { t: 'code'; text: string }
  | { t: 'bold' | 'italic' | 'strike'; children: RichInline[] }
  | { t: 'link'; url: string; children: RichInline[] };

/** A block of a forum post. */
export type RichBlock =
  | { t: 'p'; children: RichInline[] }
  | { t: 'h'; level: 1 | 2 | 3; children: RichInline[] }
  | { t: 'quote'; blocks: RichBlock[] }
  | { t: 'code'; text: string; lang?: string }
  | { t: 'ul' | 'ol'; items: RichInline[][] };

/** Limits the recursion: emphasis and links nest this deep, and markers further in are plain text. */
const MAX_INLINE_DEPTH = 4;
/** Limits the recursion: quotes nest this deep, and the ">" of deeper lines is plain text. */
const MAX_QUOTE_DEPTH = 20;

const EMPHASIS = [
  ['**', 'bold'],
  ['~~', 'strike'],
  ['*', 'italic'],
  ['_', 'italic'],
] as const;

const ESCAPABLE = '\\`*_~[]()#>-';
const LINK_END = /[)\s<>"']/g;

const isSpace = (character = ''): boolean => /\s/.test(character);
const isWord = (character = ''): boolean => /\w/.test(character);

interface Found {
  node: RichInline;
  end: number;
}

const codeAt = (text: string, at: number): Found | undefined => {
  const close = text.indexOf('`', at + 1);
  return close > at + 1 ? { node: { t: 'code', text: text.slice(at + 1, close) }, end: close + 1 } : undefined;
};

const emphasisAt = (text: string, at: number, depth: number): Found | undefined => {
  for (const [marker, t] of EMPHASIS) {
    if (!text.startsWith(marker, at)) continue;
    const start = at + marker.length;
    let close = text.indexOf(marker, start);
    // Of three closing asterisks, the first ends the italics that were opened inside.
    if (marker === '**' && text[close + 2] === '*' && text.slice(start, close).split('*').length % 2 === 0) close += 1;
    const end = close + marker.length;
    const insideWord = marker === '_' && (isWord(text[at - 1]) || isWord(text[end]));
    if (close > start && !isSpace(text[start]) && !isSpace(text[close - 1]) && !insideWord)
      return { node: { t, children: parseInline(text.slice(start, close), depth + 1) }, end };
  }
  return undefined;
};

/** Parses running text; `depth` counts the emphasis and links around it. */
export const parseInline = (text: string, depth = 0): RichInline[] => {
  const nodes: RichInline[] = [];
  const labelled = labelledLinks(text, LINK_END);
  const linkAt = (at: number): Found | undefined => {
    const link = labelled(at);
    if (!link) return undefined;
    const { label, url, end } = link;
    const children = parseInline(label, depth + 1);
    const isNamedOtherwise = linkText(inlinePlain(children), url) === url;
    return { node: { t: 'link', url, children: isNamedOtherwise ? [{ t: 'text', text: url }] : children }, end };
  };
  const bareLinkAt = (at: number): Found | undefined => {
    const url = at === 0 || /[\s(]/.test(text[at - 1]!) ? addressAt(text, at) : undefined;
    return url ? { node: { t: 'link', url, children: [{ t: 'text', text: url }] }, end: at + url.length } : undefined;
  };
  const nodeAt = (at: number): Found | undefined => {
    const character = text[at]!;
    if (character === '`') return codeAt(text, at);
    if (character === 'h' || character === 'H') return bareLinkAt(at);
    if (depth >= MAX_INLINE_DEPTH) return undefined;
    if (character === '[') return linkAt(at);
    return '*~_'.includes(character) ? emphasisAt(text, at, depth) : undefined;
  };

  let plain = '';
  const closePlain = () => {
    if (plain) nodes.push({ t: 'text', text: plain });
    plain = '';
  };
  for (let at = 0; at < text.length; ) {
    const escaped = text[at] === '\\' ? text[at + 1] : undefined;
    const found = nodeAt(at);
    if (escaped && ESCAPABLE.includes(escaped)) {
      plain += escaped;
      at += 2;
    } else if (found) {
      closePlain();
      nodes.push(found.node);
      at = found.end;
    } else {
      plain += text[at];
      at += 1;
    }
  }
  closePlain();
  return nodes;
};

const LISTS = [
  ['ul', /^\s*[-*•]\s+/],
  ['ol', /^\s*\d+[.)]\s+/],
] as const;

/** The language of a line that opens a code block; undefined on any other line. */
const fenceOf = (line: string): string | undefined => {
  const lang = line.startsWith('```') ? line.slice(3).trim() : undefined;
  return lang !== undefined && /^[\w+-]*$/.test(lang) ? lang : undefined;
};

const parseLines = (lines: readonly string[], depth: number): RichBlock[] => {
  const blocks: RichBlock[] = [];
  let paragraph: string[] = [];
  const closeParagraph = () => {
    if (paragraph.length > 0) blocks.push({ t: 'p', children: parseInline(paragraph.join('\n')) });
    paragraph = [];
  };
  /** The lines from `start` on that pass the test. */
  const run = (start: number, test: (line: string) => boolean): string[] => {
    let end = start;
    while (end < lines.length && test(lines[end]!)) end += 1;
    return lines.slice(start, end);
  };
  const blockAt = (at: number): { block: RichBlock; used: number } | undefined => {
    const line = lines[at]!;
    const lang = fenceOf(line);
    if (lang !== undefined) {
      const code = run(at + 1, (next) => fenceOf(next) !== '');
      return { block: { t: 'code', text: code.join('\n'), ...(lang && { lang }) }, used: code.length + 2 };
    }
    const [, marks, title] = /^(#{1,3})\s(.+)$/s.exec(line) ?? [];
    if (marks && title)
      return { block: { t: 'h', level: marks.length as 1 | 2 | 3, children: parseInline(title.trim()) }, used: 1 };
    if (line.startsWith('>') && depth < MAX_QUOTE_DEPTH) {
      const quoted = run(at, (next) => next.startsWith('>'));
      const inner = quoted.map((next) => next.replace(/^>\s?/, ''));
      return { block: { t: 'quote', blocks: parseLines(inner, depth + 1) }, used: quoted.length };
    }
    const list = LISTS.find(([, marker]) => marker.test(line));
    if (!list) return undefined;
    const [t, marker] = list;
    const items = run(at, (next) => marker.test(next));
    return { block: { t, items: items.map((item) => parseInline(item.replace(marker, ''))) }, used: items.length };
  };

  for (let at = 0; at < lines.length; ) {
    const found = blockAt(at);
    if (found) {
      closeParagraph();
      blocks.push(found.block);
    } else if (lines[at]!.trim()) {
      paragraph.push(lines[at]!);
    } else {
      closeParagraph();
    }
    at += found?.used ?? 1;
  }
  closeParagraph();
  return blocks;
};

/** How many marks and blocks a text may have; each takes an element to draw, and a hostile one has 20,000. */
const MAX_PARTS = 2000;

const partsIn = (part: RichBlock | RichInline): number => {
  if (part.t === 'text') return 0;
  if ('text' in part) return 1;
  if ('items' in part) return sumOf(part.items.flat()) + part.items.length;
  return 1 + sumOf('blocks' in part ? part.blocks : part.children);
};
const sumOf = (parts: readonly (RichBlock | RichInline)[]): number =>
  parts.reduce((sum, part) => sum + partsIn(part), 0);

/** Parses a post of the forum. One with too many parts is code as a whole. */
export const parseRich = (text: string): RichBlock[] => {
  const blocks = parseLines(text.replace(/\r\n?/g, '\n').split('\n'), 0);
  return sumOf(blocks) > MAX_PARTS ? [{ t: 'code', text }] : blocks;
};

const inlinePlain = (nodes: readonly RichInline[]): string =>
  nodes.map((node) => ('text' in node ? node.text : inlinePlain(node.children))).join('');

const blockPlain = (block: RichBlock): string => {
  switch (block.t) {
    case 'code':
      return block.text;
    case 'quote':
      return block.blocks.map(blockPlain).join('\n');
    case 'ul':
    case 'ol':
      return block.items.map(inlinePlain).join('\n');
    default:
      return inlinePlain(block.children);
  }
};

/** The text alone, for previews: no marks, and links without their addresses. */
export const richPlain = (text: string): string => parseRich(text).map(blockPlain).join('\n');

/** The trimmed text when it is a web address as a whole, else null. Dormant: nothing asks that. */
export const safeUrl = (text: string): string | null => {
  const url = text.trim();
  return /^https?:\/\/[^\s<>"']+$/i.test(url) ? url : null;
};
