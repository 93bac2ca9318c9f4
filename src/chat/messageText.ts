import { parseFormat, splitLinks, stripFormat } from '../text/format';
import { codeOf, cutAt } from '../text/pieces';

/** A run of a message's text: a link, a mention, code, or plain text without any of these fields. */
export interface MessagePiece {
  text: string;
  url?: string;
  mention?: true;
  code?: true;
}

const FENCE = '```';

/**
 * Each run takes an element to draw, a block two, and a hostile message has 20,000. A drawing of 80 × 25 signs, each in
 * its colour, has 2,024.
 */
const MAX_RUNS = 2500;

const runsOf = (text: string): number =>
  parseFormat(text).reduce((sum, span) => sum + messagePieces(span.text).length, 0);

/** Splits a text at its Markdown code blocks, each between two fences. One with too many runs is code as a whole. */
export function splitBlocks(text: string): { block: boolean; text: string }[] {
  const parts = text.split(FENCE);
  // A fence that is never closed is plain text.
  if (parts.length % 2 === 0) parts.push(parts.splice(-2).join(FENCE));
  const blocks = parts
    .map((part, index) => (index % 2 ? codeBlock(part) : paragraph(part, index > 0, index < parts.length - 1)))
    .filter((part) => part.block || part.text);
  const runs = () => blocks.reduce((sum, part) => sum + (part.block ? 2 : runsOf(part.text)), 0);
  return text.length > MAX_RUNS && runs() > MAX_RUNS ? [codeBlock(text)] : blocks;
}

const codeBlock = (text: string) => ({ block: true, text: codeOf(stripFormat(text)).trimEnd() });

const paragraph = (text: string, isAfter: boolean, isBefore: boolean) => {
  const start = isAfter ? text.replace(/^\n+/, '') : text;
  return { block: false, text: isBefore ? start.trimEnd() : start };
};

/** Finds code, links and mentions in a paragraph. */
export const messagePieces = (text: string): MessagePiece[] =>
  text
    .split(/(`[^`\n]+`)/)
    .flatMap((part, index) =>
      index % 2
        ? { text: part.slice(1, -1), code: true as const }
        : splitLinks(part).flatMap((link) => (link.url ? link : withMentions(link.text))),
    );

const WORD_START = '(?<=^|[\\s([{"\'“‘«])';
const USER_ID = new RegExp(`${WORD_START}@([a-z\\d._=/+-]+):[a-z\\d.-]*[a-z\\d](?::\\d+)?`, 'gi');
const MENTION = new RegExp(`${WORD_START}@[\\p{L}\\p{N}_.-]*[\\p{L}\\p{N}_]`, 'gu');

/** Finds mentions: "@nick" at the beginning of a word. A whole user id is shortened to that. */
export function withMentions(text: string): MessagePiece[] {
  const short = text.replace(USER_ID, '@$1');
  const found = Array.from(short.matchAll(MENTION), ({ 0: mention, index: start }) => {
    return { start, end: start + mention.length, piece: { text: mention, mention: true as const } };
  });
  return cutAt(short, found);
}
