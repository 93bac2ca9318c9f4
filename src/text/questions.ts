import type { Json } from '../base/json';
import type { ChatLine } from '../session/records';

/** Content field that marks a message as a question for the presenter of the channel's live. */
export const QUESTION_FIELD = 'net.brevantis.question';
export const QUESTION_PREFIX = 'Pergunta: ';
export const QUESTION_MAX = 500;

/** Checks what follows "/pergunta". */
export const questionError = (text: string): string | null => {
  const { length } = text.trim();
  if (length === 0) return 'uso: /pergunta texto (marca a pergunta para quem apresenta a live)';
  return length > QUESTION_MAX ? 'pergunta: até 500 letras' : null;
};

export const questionContent = (text: string): Json => ({
  msgtype: 'm.text',
  body: QUESTION_PREFIX + text.trim(),
  [QUESTION_FIELD]: {},
});

export const questionBody = (body: string): string =>
  body.startsWith(QUESTION_PREFIX) ? body.slice(QUESTION_PREFIX.length) : body;

const reactionCount = (line: ChatLine): number =>
  (line.reactions ?? []).reduce((total, reaction) => total + reaction.count, 0);

/** The questions, those with the most reactions first, then the oldest. Dormant: no screen lists them yet. */
export const tvQuestions = (lines: ChatLine[]): ChatLine[] =>
  lines
    .filter((line) => line.question && !line.removed)
    .toSorted((a, b) => reactionCount(b) - reactionCount(a) || a.ts - b.ts);
