import { MINUTE, timeLeft } from '../base/calendar';
import { shortCounted } from '../base/numbers';
import { counted } from '../base/strings';
import type { PostPoll, SocialPost } from './posts';

export const POLL_MIN = 2;
export const POLL_MAX = 4;

export const OPTION_MAX = 80;

export const storyLeft = (end: number, now: number): string => {
  const minutes = Math.floor((end - now) / MINUTE);
  if (minutes <= 0) return 'agora';
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)} h`;
};

/** A token of a post's parsed body; `v` is the text to show. */
export type BodyPart = { t: 'text' | 'code' | 'block'; v: string } | { t: 'tag'; v: string; tag: string };

const HASHTAG = /(?<![\p{L}\p{N}_#])#([\p{L}\p{N}_]{2,50})(?![\p{L}\p{N}_])/gu;
const CODE = /```(?:[a-z0-9]*\n)?([\s\S]*?)```|`([^`\n]+)`/g;

/** Each tag once, in lower case and without "#". */
export const hashtags = (text: string): string[] => [
  ...new Set(Array.from(text.matchAll(HASHTAG), (match) => match[1]!.toLowerCase())),
];

const splitAt = (
  text: string,
  pattern: RegExp,
  found: (match: RegExpExecArray) => BodyPart,
  between: (text: string) => BodyPart[],
): BodyPart[] => {
  let end = 0;
  const parts = Array.from(text.matchAll(pattern), (match) => {
    const before = between(text.slice(end, match.index));
    end = match.index + match[0].length;
    return [...before, found(match)];
  });
  return [...parts.flat(), ...between(text.slice(end))];
};

const splitTags = (text: string): BodyPart[] =>
  splitAt(
    text,
    HASHTAG,
    ([v, tag]) => ({ t: 'tag', v, tag: tag!.toLowerCase() }),
    (plain) => (plain ? [{ t: 'text', v: plain }] : []),
  );

export const bodyParts = (body: string): BodyPart[] =>
  splitAt(
    body,
    CODE,
    ([, block, code]) => (block === undefined ? { t: 'code', v: code! } : { t: 'block', v: block.replace(/\n$/, '') }),
    splitTags,
  );

export const pollPercents = (poll: PostPoll): number[] =>
  poll.options.map((option) => (poll.total ? Math.round((option.votes / poll.total) * 100) : 0));

export const pollOpen = (poll: PostPoll, now: number): boolean => poll.closes > now;

export const pollLeft = (poll: PostPoll, now: number): string =>
  pollOpen(poll, now) ? `fecha em ${timeLeft(poll.closes - now)}` : 'encerrada';

/** Why the typed options make no poll; empty when they do. */
export const pollError = (typed: string[]): string => {
  const options = typed.map((option) => option.trim()).filter(Boolean);
  if (options.length < POLL_MIN) return 'a enquete precisa de pelo menos 2 opções';
  if (options.length > POLL_MAX) return 'a enquete aceita até 4 opções';
  if (options.some((option) => option.length > OPTION_MAX)) return 'cada opção: até 80 letras';
  return new Set(options.map((option) => option.toLowerCase())).size < options.length ? 'opções repetidas' : '';
};

/** `names` are some of the authors. A single one may have written all the replies. */
export const repliesLine = (count: number, names: string[]): string => {
  if (count <= 0) return '';
  const head = counted(count, 'resposta');
  const shown = names.slice(0, 2);
  if (!shown.length) return head;
  const others = shown.length > 1 ? count - shown.length : 0;
  const rest = others > 0 ? ` e ${others === 1 ? 'outra pessoa' : 'outras pessoas'}` : '';
  return `${head} · ${shown.join(', ')}${rest}`;
};

export interface TrendItem {
  room_id?: string | null;
  /** Without "#". */
  tag: string;
  count: number;
  /** Percent; null for a new tag. */
  growth: number | null;
}

export const trendLine = ({ count, growth }: TrendItem): { count: string; growth: string } => {
  const thousands = (Math.round(count / 100) / 10).toLocaleString('pt-BR', { maximumFractionDigits: 1 });
  return {
    count: shortCounted(count < 1000 ? String(count) : `${thousands} mil`, 'publicação', 'publicações'),
    growth: growth === null ? 'novo' : `${growth >= 0 ? '+' : ''}${Math.round(growth)}%`,
  };
};

/** The publications, newest first. Dormant: the home tab shows lives among them. */
export const statusFeed = (posts: SocialPost[]): SocialPost[] =>
  posts.filter((post) => post.kind === 'status').toSorted((a, b) => b.created - a.created);

/** The points of a sparkline, as an SVG polyline takes them. Dormant: trends show their growth as a number. */
export const sparkPoints = (values: number[], width: number, height: number): string => {
  const top = Math.max(1, ...values);
  const step = values.length > 1 ? width / (values.length - 1) : 0;
  return values
    .map((value, index) => `${(index * step).toFixed(1)},${(height - 2 - (value / top) * (height - 4)).toFixed(1)}`)
    .join(' ');
};

/** Merges `fields` into a post, also where another post quotes it. Dormant: `postMarks` keeps what changes. */
export const patchPost = (posts: SocialPost[], id: string, fields: Partial<SocialPost>): SocialPost[] =>
  posts.map((post) => {
    const patched = post.id === id ? { ...post, ...fields } : post;
    return patched.quoted?.id === id ? { ...patched, quoted: { ...patched.quoted, ...fields } } : patched;
  });
