// Dormant: the cards of bots and of games in one shape. The screens draw each kind on its own.

import { isRecord, type Json, list, record, text } from '../base/json';
import { type BotCard, parseCard } from './botCards';
import { cardContent, type GameCardInput, parseGameCard, validateCard } from './gameCards';

/** A bot's card or a person's game card, in one shape. */
export interface UnifiedCard extends BotCard {
  by: 'bot' | 'pessoa';
  ends?: number;
  round?: string;
  data?: unknown;
}

const written = (value: unknown) => (typeof value === 'number' ? String(value) : text(value));

/** Reads a card written with the words of a bot card ("text", "buttons") or of a game card ("body", "choices"). */
export function normalizeCardInput(input: Json): GameCardInput {
  const { ends, round, data } = input;
  const body = input.text ?? input.body;
  const choices = input.buttons ?? input.choices;
  return {
    title: text(input.title),
    ...(body != null && { body: written(body) }),
    ...(Array.isArray(choices) && {
      choices: choices.map(record).map(({ id, label }) => ({ id: written(id), label: written(label) })),
    }),
    ...(ends != null && { ends: Number(ends) }),
    ...(round != null && { round: written(round) }),
    ...(data !== undefined && { data }),
  };
}

export function unifiedCardOf(content: Json, edited?: Json): UnifiedCard | undefined {
  const botCard = parseCard(content, edited);
  if (botCard) return { by: 'bot', ...botCard };
  const card = parseGameCard(content);
  if (!card) return;
  const { app, app_name, title, body, choices, ...rest } = card;
  return {
    by: 'pessoa',
    app: { id: app, name: app_name },
    title,
    text: body ?? title,
    buttons: choices ?? [],
    once: true,
    closes: false,
    ...rest,
    state: { closed: false, counts: {} },
  };
}

export const validateUnifiedCard = (input: unknown, now = Date.now()): string =>
  validateCard(isRecord(input) ? normalizeCardInput(input) : input, now);

export const unifiedCardContent = (app: string, appName: string, input: Json): Json =>
  cardContent(app, appName, normalizeCardInput(input));

/** The card field of a bot's message. */
export function unifiedBotCard(input: Json): Json {
  const { title, body, choices = [] } = normalizeCardInput(input);
  const asked = list(input.buttons).map(record);
  return {
    ...(title && { title }),
    text: body ?? title,
    buttons: choices.map((choice, i) => ({ ...choice, ...picked(asked[i], 'style', 'min_role') })),
    ...picked(input, 'once', 'closes'),
  };
}

const picked = (from: Json | undefined, ...fields: string[]): Json =>
  Object.fromEntries(fields.filter((field) => from?.[field] !== undefined).map((field) => [field, from?.[field]]));
