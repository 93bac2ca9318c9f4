/*
 * Turns an app's question into a chat message and back. For sending, validateCard reports the
 * first problem and cardContent then builds the message without any checks of its own, so
 * validation has to come first. Reading is lenient instead: parseGameCard cuts long texts and
 * leaves out unusable choices, and gives up only without an app or a title. The remaining
 * functions letter the choices, and time and score a round.
 */
import { momentOf } from '../base/calendar';
import { isRecord, type Json, list, record, text } from '../base/json';
import { cut, letters } from '../base/strings';

/** The field of a text message that holds a card. */
export const GAME_CARD_FIELD = 'app.quindaro.card';

export const CARD_MAX_TITLE = 80;
export const CARD_MAX_BODY = 500;
export const CARD_MAX_CHOICES = 6;
export const CARD_MAX_LABEL = 60;
export const CARD_MAX_ENDS_MS = 600_000;
/** Bytes of its JSON text. */
export const CARD_MAX_DATA = 2048;
/** Rate limit: the least time between two cards of one app. */
export const CARD_MIN_INTERVAL_MS = 2000;

const MAX_ROUND = 64;
/**
 * Without the g flag, so test keeps no position between calls.
 */
const CHOICE_ID = /^[a-z0-9_-]{1,16}$/;

export interface CardChoice {
  id: string;
  label: string;
}

/** What an app fills in to send a card. */
export interface GameCardInput {
  title: string;
  body?: string;
  choices?: CardChoice[];
  /**
   * In milliseconds on the clock of Date.now, at most CARD_MAX_ENDS_MS ahead when the card is
   * validated.
   */
  ends?: number;
  /** The game round that the choices answer. */
  round?: string;
  data?: unknown;
}

/** A question of a channel app, with lettered choices. */
export interface GameCard extends GameCardInput {
  app: string;
  app_name: string;
}

/**
 * Spreading splits by code point, so the cut can't leave half of a surrogate pair, as a slice of
 * the string could.
 */
const firstLetters = (value: string, max: number) => [...value].slice(0, max).join('');

/**
 * Null counts as left out for the optional fields, except `data`, where null is a value that is
 * sent.
 */
const isMissing = (value: unknown) => value === undefined || value === null;

function choicesError(choices: unknown): string {
  if (!Array.isArray(choices)) return 'opções do cartão: use uma lista';
  if (choices.length > CARD_MAX_CHOICES) return `o cartão tem no máximo ${CARD_MAX_CHOICES} opções`;
  const seen = new Set<string>();
  // The order decides which error is reported: a bad id first, then a repeated one, then the
  // label.
  for (const { id, label } of choices.map(record)) {
    const words = letters(text(label).trim());
    if (!CHOICE_ID.test(text(id))) return 'id da opção: minúsculas, números, _ ou - (até 16)';
    if (seen.has(text(id))) return `a opção “${id}” está repetida`;
    if (!words || words > CARD_MAX_LABEL) return `cada opção: de 1 a ${CARD_MAX_LABEL} letras`;
    seen.add(text(id));
  }
  return '';
}

function endsError(ends: unknown, now: number): string {
  // NaN compares false with everything, so without isFinite it would pass both this check and the
  // next.
  if (typeof ends !== 'number' || !Number.isFinite(ends) || ends <= now)
    return 'o fim do cartão precisa estar no futuro';
  return ends > now + CARD_MAX_ENDS_MS ? 'o fim do cartão pode ser no máximo daqui a 10 minutos' : '';
}

function dataError(data: unknown): string {
  let json: string | undefined;
  try {
    json = JSON.stringify(data);
  } catch {
    // A circular reference, or a BigInt.
  }
  // Stringify also gives undefined without throwing, as for a function, so both kinds of failure
  // end here.
  if (json === undefined) return 'dados do cartão: use JSON';
  return new TextEncoder().encode(json).length > CARD_MAX_DATA ? 'dados do cartão: até 2 KB' : '';
}

/** The first validation error, or the empty text. */
export function validateCard(card: unknown, now = Date.now()): string {
  if (!isRecord(card)) return 'cartão inválido';
  const { body, choices, ends, round, data } = card;
  const title = letters(text(card.title).trim());
  if (!title) return 'o cartão precisa de título';
  if (title > CARD_MAX_TITLE) return `título do cartão: até ${CARD_MAX_TITLE} letras`;
  if (!isMissing(body) && (typeof body !== 'string' || letters(body.trim()) > CARD_MAX_BODY)) {
    return `corpo do cartão: até ${CARD_MAX_BODY} letras`;
  }
  // An empty round is an error; null or undefined means that there is none.
  const wrongRound = !isMissing(round) && (!text(round) || text(round).length > MAX_ROUND);
  // A check that passes gives false or the empty text, so || moves on to the next, and the first
  // message found is the result.
  return (
    (!isMissing(choices) && choicesError(choices)) ||
    (!isMissing(ends) && endsError(ends, now)) ||
    (wrongRound && 'rodada inválida') ||
    (data !== undefined && dataError(data)) ||
    ''
  );
}

/** The message of a valid card. Its `body` is the plain-text fallback for clients that don't know cards. */
export function cardContent(app: string, appName: string, card: GameCardInput): Json {
  // Lengths were validated after trimming, so the trimmed texts are the ones to send.
  const title = card.title.trim();
  const body = card.body?.trim();
  const choices = (card.choices ?? []).map(({ id, label }) => ({ id, label: label.trim() }));
  // Spreading false, 0, undefined or an empty text adds no key, so absent fields don't appear in
  // the card at all.
  return {
    msgtype: 'm.text',
    body: [
      `[${appName}] ${title}`,
      ...(body ? [body] : []),
      ...choices.map(({ label }, i) => `${choiceLetter(i)}) ${label}`),
    ].join('\n'),
    [GAME_CARD_FIELD]: {
      app,
      app_name: appName,
      title,
      ...(body && { body }),
      ...(choices.length && { choices }),
      ...(!isMissing(card.ends) && { ends: card.ends }),
      ...(card.round && { round: card.round }),
      ...(card.data !== undefined && { data: card.data }),
    },
  };
}

function choicesOf(entries: unknown): CardChoice[] {
  const choices = new Map<string, CardChoice>();
  for (const entry of list(entries).map(record)) {
    const id = text(entry.id);
    const label = firstLetters(text(entry.label).trim(), CARD_MAX_LABEL);
    // The size counts only the choices kept, so a seventh entry still gets in when an earlier one
    // was dropped. An id is taken only once its label has passed.
    if (choices.size < CARD_MAX_CHOICES && CHOICE_ID.test(id) && label && !choices.has(id))
      choices.set(id, { id, label });
  }
  return [...choices.values()];
}

/**
 * Gives undefined for a message that holds no card, as for one whose app or title is empty.
 */
export function parseGameCard(content: Json): GameCard | undefined {
  const card = record(content[GAME_CARD_FIELD]);
  const app = text(card.app);
  const title = firstLetters(text(card.title).trim(), CARD_MAX_TITLE);
  if (!app || !title) return;
  const body = firstLetters(text(card.body).trim(), CARD_MAX_BODY);
  const choices = choicesOf(card.choices);
  const ends = momentOf(card.ends);
  const round = text(card.round);
  return {
    app,
    app_name: cut(text(card.app_name).trim() || app, 40),
    title,
    ...(body && { body }),
    ...(choices.length && { choices }),
    ...(ends !== undefined && { ends }),
    ...(round && { round }),
    ...(card.data !== undefined && { data: card.data }),
  };
}

/** "A" for the first choice. */
export const choiceLetter = (index: number): string => String.fromCharCode(65 + index);

/**
 * Rounds up, so 1500 ms left reads 2, and 0 appears only once the time is over.
 */
export const secondsLeft = (end: number, now = Date.now()): number => Math.max(0, Math.ceil((end - now) / 1000));

/** Full points for an instant answer, falling steadily to half of them by the end of the round. */
export function roundPoints(points: number, elapsed: number, duration: number): number {
  // Also keeps the division below from dividing by zero.
  if (duration <= 0) return Math.round(points);
  // Clamped at both ends: a negative elapsed time earns no more than full points, and a late
  // answer no less than half.
  const left = Math.min(Math.max(duration - elapsed, 0), duration);
  // For 100 points and 2500 of 10000 ms elapsed, 7500 are left: 0.5 + 0.375 gives 87.5, rounded to
  // 88.
  return Math.round(points * (0.5 + (0.5 * left) / duration));
}
