import { twoDigits } from '../base/dates';
import { number, record } from '../base/json';
import { IRC_COLOR_COUNT } from './ircColors';
import { addressAt, labelledLinks, linkText } from './links';
import { cutAt, type Found } from './pieces';

/** The control characters of IRC formatting. All but `color` and `reset` switch their style on and off. */
export const FMT = {
  bold: '\x02',
  color: '\x03',
  reset: '\x0f',
  mono: '\x11',
  reverse: '\x16',
  italic: '\x1d',
  strike: '\x1e',
  underline: '\x1f',
} as const;

/** A run of text in one style. A mark is absent when off, a colour when it is the default one. */
export interface FormatSpan {
  text: string;
  bold?: true;
  italic?: true;
  underline?: true;
  strike?: true;
  mono?: true;
  fg?: number;
  bg?: number;
}

/** A piece of a text; a link when it has an address. */
export interface LinkPart {
  text: string;
  url?: string;
}

const CODE = /(\x03(?:\d{1,2}(?:,\d{1,2})?)?|[\x02\x0f\x11\x16\x1d-\x1f])/;
const CODES = new RegExp(CODE, 'g');

const TOGGLES = new Map(
  (['bold', 'italic', 'underline', 'strike', 'mono', 'reverse'] as const).map((style) => [FMT[style] as string, style]),
);

type Style = Omit<FormatSpan, 'text'> & { reverse?: true };

/** In a code, 99 stands for the default colour. */
const colorOf = (digits: string): number | undefined => (Number(digits) < IRC_COLOR_COUNT ? Number(digits) : undefined);

const restyled = (style: Style, code: string): Style => {
  const toggle = TOGGLES.get(code);
  if (toggle) return { ...style, [toggle]: style[toggle] ? undefined : true };
  if (code === FMT.reset) return {};
  const [fg, bg] = code.slice(1).split(',');
  if (!fg) return { ...style, fg: undefined, bg: undefined };
  return { ...style, fg: colorOf(fg), bg: bg ? colorOf(bg) : style.bg };
};

const spanOf = (text: string, { reverse, fg, bg, ...marks }: Style): FormatSpan => {
  const colors = reverse ? { fg: bg ?? 0, bg: fg ?? 1 } : { fg, bg };
  const on = Object.entries({ ...marks, ...colors }).filter(([, value]) => value !== undefined);
  return { text, ...Object.fromEntries(on) };
};

/** Parses a text with format codes into its runs. */
export const parseFormat = (text: string): FormatSpan[] => {
  const spans: FormatSpan[] = [];
  let style: Style = {};
  text.split(CODE).forEach((piece, index) => {
    if (index % 2 === 1) style = restyled(style, piece);
    else if (piece) spans.push(spanOf(piece, style));
  });
  return spans;
};

export const stripFormat = (text: string): string => text.replace(CODES, '');

/** Dormant: nothing asks whether a text has formats. */
export const hasFormat = (text: string): boolean => CODE.test(text);

export const withoutColors = (text: string): string =>
  text.replace(CODES, (code) => (code.startsWith(FMT.color) ? '' : code));

export const colorCode = (fg: number, bg?: number): string =>
  FMT.color + twoDigits(fg) + (bg === undefined ? '' : `,${twoDigits(bg)}`);

/** The text after its colour code; null and undefined stand for the default colour. */
export const inColor = (text: string, fg: number | null | undefined, bg: number | null | undefined): string => {
  const readsAsBackground = /^,\d/.test(text);
  return colorCode(fg ?? IRC_COLOR_COUNT, bg ?? (readsAsBackground ? IRC_COLOR_COUNT : undefined)) + text;
};

const LABEL_MAX = 200;

/** Finds the web addresses in a text, bare or written as "[label](address)". */
export const splitLinks = (text: string): LinkPart[] => {
  const linkAt = labelledLinks(text);
  const found: Found<LinkPart>[] = [];
  for (const { index: start } of text.matchAll(/\[|\bhttps?:\/\//gi)) {
    if (start < (found.at(-1)?.end ?? 0)) continue;
    const link = linkAt(start);
    const url = addressAt(text, start);
    if (link && link.label.length <= LABEL_MAX)
      found.push({ start, end: link.end, piece: { text: linkText(link.label, link.url), url: link.url } });
    else if (url) found.push({ start, end: start + url.length, piece: { text: url, url } });
  }
  return cutAt(text, found);
};

/** Dormant: previews take `richPlain`. */
export const plainLinks = (text: string): string =>
  splitLinks(text)
    .map((part) => part.text)
    .join('');

/** Account data with the colour that the user writes in. */
export const WRITE_COLOR_EVENT = 'app.quindaro.write_color';

const storedColor = (value: unknown): number | null => {
  const color = number(value, -1);
  return Number.isInteger(color) && color >= 0 && color < IRC_COLOR_COUNT ? color : null;
};

export const writeColorOf = (content: unknown): number | null => storedColor(record(content).color);

export const writeBackgroundOf = (content: unknown): number | null => storedColor(record(content).bg);

/** Wraps an outgoing text in the user's colours, unless it is blank or has colours of its own. */
export const withWriteColor = (text: string, fg: number | null, bg: number | null = null): string =>
  (fg === null && bg === null) || !text.trim() || text.includes(FMT.color) ? text : inColor(text, fg, bg) + FMT.reset;
