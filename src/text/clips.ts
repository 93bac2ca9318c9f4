import { type Json, record } from '../base/json';

/** A clip reaches `seconds` back from `at`, the moment it was marked. */
export interface ClipMark {
  at: number;
  seconds: number;
}

export const CLIP_FIELD = 'net.brevantis.clip';
export const CLIP_PREFIX = '✂ Clipe: ';
export const CLIP_TITLE_MAX = 80;
export const CLIP_DEFAULT_SECONDS = 30;
export const CLIP_MAX_SECONDS = 120;
/** Rate limit: least time between two clips of one user in one room. */
export const CLIP_COOLDOWN_MS = 15_000;

const MIN_SECONDS = 5;

/** Reads what follows "/clip": `[seconds] [title]`. A title may begin with a number that can't be a length. */
export const parseClip = (args: string): { title: string; seconds: number } | { error: string } => {
  const typed = args.trim();
  const [start = '', digits, unit] = /^(\d{1,3})(\s*s)?(?:\s+|$)/.exec(typed) ?? [];
  const rest = typed.slice(start.length);
  const isLength = Number(digits) >= MIN_SECONDS && Number(digits) <= CLIP_MAX_SECONDS;
  if (start && !isLength && (unit || !rest)) return { error: 'clip: de 5 a 120 segundos' };
  const seconds = isLength ? Number(digits) : CLIP_DEFAULT_SECONDS;
  const title = isLength ? rest : typed;
  if ([...title].length > CLIP_TITLE_MAX) return { error: 'título do clipe: até 80 letras' };
  return { title: title || 'lance do jogo', seconds };
};

export const clipContent = (title: string, seconds: number, at: number): Json => ({
  msgtype: 'm.text',
  body: CLIP_PREFIX + title,
  [CLIP_FIELD]: { at, seconds },
});

export const clipBody = (body: string): string =>
  body.startsWith(CLIP_PREFIX) ? body.slice(CLIP_PREFIX.length) : body;

export const parseClipMark = (content: unknown): ClipMark | null => {
  const { at, seconds } = record(record(content)[CLIP_FIELD]);
  const valid = typeof at === 'number' && typeof seconds === 'number' && seconds >= 1 && seconds <= CLIP_MAX_SECONDS;
  return valid ? { at, seconds } : null;
};

/** Dormant, like `parseClipMark`: a clip is a message in the chat, and no screen plays it yet. */
export const clipWindow = ({ at, seconds }: ClipMark): { from: number; to: number } => ({
  from: at - seconds * 1000,
  to: at,
});
