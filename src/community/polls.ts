import { DAY, momentOf } from '../base/calendar';
import { type Json, label, list, number, record, text, texts, unquoted } from '../base/json';
import { latestAnswers } from './answers';

/** MSC3381 polls. Each name is both an event type and the key of its part of the content. */
export const POLL_START = 'org.matrix.msc3381.poll.start';
export const POLL_RESPONSE = 'org.matrix.msc3381.poll.response';
export const POLL_END = 'org.matrix.msc3381.poll.end';
const UNDISCLOSED = 'org.matrix.msc3381.poll.undisclosed';
/** Our own addition to MSC3381: anonymity and a deadline. */
export const POLL_EXTRA = 'app.quindaro.poll';

const TEXT = 'org.matrix.msc1767.text';

export const POLL_MAX_QUESTION = 300;
export const POLL_MAX_ANSWER = 100;
export const POLL_MIN_ANSWERS = 2;
export const POLL_MAX_ANSWERS = 10;
export const POLL_MAX_DURATION_MS = 30 * DAY;

/** Other clients may offer more answers than ours. */
const SHOWN_ANSWERS = 20;

/** What somebody fills in to start a poll. */
export interface PollInput {
  question: string;
  answers: string[];
  /** Several choices allowed. */
  multiple: boolean;
  anonymous: boolean;
  endsAt?: number;
}

export interface Poll {
  question: string;
  answers: { id: string; text: string }[];
  maxSelections: number;
  anonymous: boolean;
  endsAt?: number;
}

/** An event that refers to a poll. */
export interface PollRelated {
  type: string;
  sender: string;
  senderName: string;
  ts: number;
  content: Json;
}

export interface PollAnswer {
  id: string;
  text: string;
  votes: number;
  mine: boolean;
  /** Names, absent when the poll is anonymous. */
  voters?: string[];
}

/** A poll as the viewer sees it. */
export interface PollTally {
  question: string;
  answers: PollAnswer[];
  /** People whose vote counts. */
  total: number;
  multiple: boolean;
  anonymous: boolean;
  closed: boolean;
  endsAt?: number;
  /** The viewer's answers. */
  mine: string[];
  canEnd: boolean;
}

const trimmed = ({ question, answers }: PollInput) => ({
  question: question.trim(),
  answers: answers.map((answer) => answer.trim()).filter(Boolean),
});

/** The first validation error, or null. */
export function validatePoll(input: PollInput, now = Date.now()): string | null {
  const { endsAt } = input;
  const { question, answers } = trimmed(input);
  if (endsAt !== undefined && !(Number.isFinite(endsAt) && endsAt > now)) {
    return 'o prazo da enquete precisa estar no futuro';
  }
  if (endsAt !== undefined && endsAt > now + POLL_MAX_DURATION_MS) {
    return 'o prazo da enquete pode ser no máximo de 30 dias';
  }
  if (!question) return 'escreva a pergunta da enquete';
  if (question.length > POLL_MAX_QUESTION) return `pergunta: até ${POLL_MAX_QUESTION} letras`;
  if (answers.length < POLL_MIN_ANSWERS) return `a enquete precisa de pelo menos ${POLL_MIN_ANSWERS} opções`;
  if (answers.length > POLL_MAX_ANSWERS) return `a enquete tem no máximo ${POLL_MAX_ANSWERS} opções`;
  if (answers.some((answer) => answer.length > POLL_MAX_ANSWER)) return `cada opção: até ${POLL_MAX_ANSWER} letras`;
  const words = answers.map((answer) => answer.toLocaleLowerCase('pt-BR'));
  const repeated = answers.find((_, i) => words.indexOf(words[i]!) < i);
  return repeated ? `a opção “${repeated}” está repetida` : null;
}

export function pollContent(input: PollInput): Json {
  const { question, answers } = trimmed(input);
  const { multiple, anonymous, endsAt } = input;
  const fallback = [question, ...answers.map((answer, i) => `${i + 1}. ${answer}`)].join('\n');
  return {
    [POLL_START]: {
      question: { [TEXT]: question, body: question },
      kind: 'org.matrix.msc3381.poll.disclosed',
      max_selections: multiple ? answers.length : 1,
      answers: answers.map((answer, i) => ({ id: `op${i + 1}`, [TEXT]: answer })),
    },
    [TEXT]: fallback,
    body: fallback,
    ...((anonymous || endsAt) && {
      [POLL_EXTRA]: { ...(anonymous && { anonymous }), ...(endsAt && { ends: Math.floor(endsAt) }) },
    }),
  };
}

const textOf = (value: unknown) => label(record(value)[TEXT]) || label(record(value).body);

export function parsePoll(content: unknown): Poll | undefined {
  const start = record(record(content)[POLL_START]);
  const extra = record(record(content)[POLL_EXTRA]);
  const question = textOf(start.question);
  const byId = new Map<string, string>();
  for (const answer of list(start.answers)) {
    const [id, words] = [text(record(answer).id), textOf(answer)];
    if (id && words && !byId.has(id) && byId.size < SHOWN_ANSWERS) byId.set(id, words);
  }
  if (!question || !byId.size) return;
  const endsAt = momentOf(extra.ends) ?? 0;
  return {
    question,
    answers: [...byId].map(([id, words]) => ({ id, text: words })),
    maxSelections: Math.min(Math.max(1, Math.floor(number(unquoted(start.max_selections)))), byId.size),
    anonymous: extra.anonymous === true || start.kind === UNDISCLOSED,
    ...(endsAt > 0 && { endsAt }),
  };
}

/**
 * The content of a poll after an edit, which changes only what it names. Once anonymous, a poll stays so: people have
 * voted on that promise. Fields that nobody reads are left out, or thousands of edits could pile them up.
 */
export function editedPoll(content: Json, edit: Json): Json {
  const part = (name: string) => ({ ...record(content[name]), ...record(edit[name]) });
  const { question, answers, kind, max_selections } = part(POLL_START);
  const { anonymous, ends } = part(POLL_EXTRA);
  const edited = {
    [POLL_START]: { question, answers, kind, max_selections },
    [POLL_EXTRA]: { anonymous: parsePoll(content)?.anonymous || anonymous, ends },
  };
  return parsePoll(edited) ? edited : content;
}

/**
 * Counts the latest vote of each person up to the end of the poll. Its author and those whom `mayEnd` names can end it.
 * A vote without any known answer takes the earlier one back.
 */
export function tallyPoll(
  { sender, content }: { sender: string; content: unknown },
  related: PollRelated[],
  me: string,
  mayEnd: (userId: string) => boolean = () => false,
  now = Date.now(),
): PollTally | undefined {
  const poll = parsePoll(content);
  if (!poll) return;
  const { question, answers, maxSelections, anonymous, endsAt } = poll;
  const ends = (userId: string) => userId === sender || mayEnd(userId);

  const ended = related.filter((event) => event.type === POLL_END && ends(event.sender)).map((event) => event.ts);
  const cutOff = Math.min(...ended, endsAt ?? Number.POSITIVE_INFINITY);
  const closed = ended.length > 0 || (endsAt !== undefined && now >= endsAt);

  const known = new Set(answers.map(({ id }) => id));
  const votes = latestAnswers(related.filter((event) => event.type === POLL_RESPONSE && event.ts <= cutOff))
    .map((event) => {
      const chosen = texts(record(event.content[POLL_RESPONSE]).answers).filter((id) => known.has(id));
      return { ...event, ids: [...new Set(chosen)].slice(0, maxSelections) };
    })
    .filter(({ ids }) => ids.length);
  const mine = votes.find((vote) => vote.sender === me)?.ids ?? [];

  return {
    question,
    answers: answers.map((answer) => {
      const voters = votes.filter(({ ids }) => ids.includes(answer.id)).map(({ senderName }) => senderName);
      return {
        ...answer,
        votes: voters.length,
        mine: mine.includes(answer.id),
        ...(!anonymous && { voters }),
      };
    }),
    total: votes.length,
    multiple: maxSelections > 1,
    anonymous,
    closed,
    ...(endsAt && { endsAt }),
    mine,
    canEnd: !closed && ends(me),
  };
}

const refersTo = (eventId: string) => ({ 'm.relates_to': { rel_type: 'm.reference', event_id: eventId } });

/** An empty list of answers takes the vote back. */
export const pollResponseContent = (pollId: string, answerIds: string[]): Json => ({
  ...refersTo(pollId),
  [POLL_RESPONSE]: { answers: [...new Set(answerIds)] },
});

export function pollEndContent(pollId: string): Json {
  const body = 'A enquete foi encerrada.';
  return { ...refersTo(pollId), [POLL_END]: {}, [TEXT]: body, body };
}
