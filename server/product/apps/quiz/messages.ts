/*
 * Builds the contents of the quiz's messages, as plain text or as a card, without sending them or
 * changing state. isOnCards decides how a question looks, and the game also uses it to tell
 * whether typed messages are to be judged. The greeting and the podium depend on so_texto alone,
 * so a game with written answers can still end with a card.
 */
import type { ZembarooConfig } from '../../../../src/api/apps';
import type { Json } from '../../../../src/base/json';
import { counted } from '../../../../src/base/strings';
import { cardContent, choiceLetter, type GameCardInput } from '../../../../src/community/gameCards';
import {
  pointsText,
  ZEMBAROO_APP_ID,
  ZEMBAROO_APP_NAME,
  ZEMBAROO_NIVEIS,
  zembarooThemeLabel,
} from '../../../../src/community/zembaroo';
import { localpart } from '../../../../src/text/nick';
import { LEVELS } from './config';
import { type Game, placesOf, type Round } from './state';

const PODIUM = 3;
/** Limit for a list of names, however many people share a place. */
const MOST_NAMED = 8;

/** Whether the players answer on a card, where nobody sees the others' choices. */
export const isOnCards = ({ modo, so_texto }: ZembarooConfig): boolean => modo === 'marcacao' && !so_texto;

/** Without `m.mentions`, whoever has the nick that an answer or a score holds would be mentioned. */
const NOBODY = { 'm.mentions': {} };

const plain = (body: string): Json => ({ msgtype: 'm.text', body, ...NOBODY });

/**
 * NOBODY is spread last, so it wins over any mentions in the card's own content.
 */
const card = (input: GameCardInput): Json => ({
  ...cardContent(ZEMBAROO_APP_ID, ZEMBAROO_APP_NAME, input),
  ...NOBODY,
});

const cardOrText = ({ so_texto }: ZembarooConfig, input: GameCardInput): Json =>
  so_texto ? plain(`${input.title}\n${input.body}`) : card(input);

export const greeting = (config: ZembarooConfig) =>
  cardOrText(config, {
    title: 'O Zembaroo chegou!',
    body: 'Perguntas e respostas contra o relógio. Digite /ranking para ver quem está na frente.',
  });

export function opening({ config, questions: { length } }: Game, starter: string): Json {
  // checkedConfig takes its levels from this same list, so a level it has accepted is found here.
  const level = ZEMBAROO_NIVEIS.find(({ id }) => id === config.nivel)!.label.toLowerCase();
  const how =
    config.modo === 'texto'
      ? 'Escreva a resposta: os três primeiros a acertar pontuam.'
      : `${config.so_texto ? 'Escreva a letra' : 'Toque na opção'}: vale a primeira escolha.`;
  const count = counted(length, 'pergunta');
  const theme = zembarooThemeLabel(config.tema);
  return plain(`${localpart(starter)} começou um jogo: ${theme}, ${count}, nível ${level}. ${how}`);
}

export function asking({ config, questions, asked }: Game, { id, question, choices, startsAt, endsAt }: Round): Json {
  // The round isn't counted in asked yet: with asked at 0 of 10 questions this gives "Pergunta 1
  // de 10".
  const which = `Pergunta ${asked + 1} de ${questions.length}`;
  if (isOnCards(config)) {
    const body = `${which} · vale até ${LEVELS[config.nivel].points} pontos`;
    return card({ title: question.text, body, choices, ends: endsAt, round: id });
  }
  const lettered = choices.map(({ label }, index) => `${choiceLetter(index)}) ${label}`);
  // Shows the time after the level's share, rounded: 25 seconds at dificil are 18.75 and appear as
  // 19.
  return plain([`${which} (${Math.round((endsAt - startsAt) / 1000)} s): ${question.text}`, ...lettered].join('\n'));
}

export function solution({ question, answer, answers }: Round): Json {
  // Keeps the order in which the answers came. With 10 scorers, 8 are named and " e mais 2"
  // follows.
  const scorers = [...answers].filter(([, { correct }]) => correct);
  const named = scorers.slice(0, MOST_NAMED).map(([user, { points }]) => `${localpart(user)} +${points}`);
  const more = scorers.length > named.length ? ` e mais ${scorers.length - named.length}` : '';
  // With choices the letter comes first, as in "B) Marte"; a written question has no answer id and
  // shows just the first accepted spelling.
  const right = `${answer ? `${answer.toUpperCase()}) ` : ''}${question.right[0]}`;
  return plain(`Resposta: ${right}. ${named.length ? `Pontos: ${named.join(', ')}${more}.` : 'Ninguém acertou.'}`);
}

export function podium({ config, points }: Pick<Game, 'config' | 'points'>, title: string) {
  // Ties can bring more than three names: ranks 1, 2, 2, 2, 5 leave four. MOST_NAMED then caps the
  // list.
  const best = placesOf(points)
    .filter(({ rank }) => rank <= PODIUM)
    .slice(0, MOST_NAMED)
    .map((place) => `${place.rank}º ${place.name} · ${pointsText(place.points)} pontos`);
  return cardOrText(config, { title, body: best.join('\n') || 'Ninguém pontuou desta vez.', data: { kind: 'podium' } });
}
