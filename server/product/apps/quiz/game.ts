/*
 * Runs a channel's quiz from the opening to the podium in steps driven by polling. startGame
 * stores a game that is in its pause; a later play first reads new events, then asks the next
 * question or ends the open round if that is due. Typed answers arrive through read and
 * judgeWritten, those from cards go straight to takeAnswer, and closeRound adds the points of both
 * to the game and the channel's ranking. The state lives in quizOf, and the routes run play,
 * startGame and stopGame within bot.inTurn, since these steps await messages halfway.
 */
import { randomUUID } from 'node:crypto';
import { type Json, number, record, text } from '../../../../src/base/json';
import { choiceLetter, roundPoints } from '../../../../src/community/gameCards';
import { stripReplyFallback } from '../../../../src/text/conversation';
import { stripFormat } from '../../../../src/text/format';
import type { Channel } from '../../product';
import { Refusal } from '../../request';
import { type Bot, type BotApp, leftIfUnwanted, staysOf, unlessSilenced } from '../appBots';
import { LEVELS } from './config';
import { asking, greeting, isOnCards, opening, podium, solution } from './messages';
import { isRight, questionsOf, shuffled } from './questions';
import { type Game, quizOf, type Round } from './state';
import { voiceNewcomers } from './voice';

const READ_MS = 1000;
/** How many of the written answers to one question score. */
const SCORERS = 3;
const PAST_ROUNDS = 500;

/**
 * In milliseconds: 20 seconds at level dificil give 20 * 1000 * 0.75 = 15000.
 */
const timeOf = ({ config }: Game) => config.segundos * 1000 * LEVELS[config.nivel].time;

/** Whether the quiz polls the channel's events. */
export function isListening(channel: Channel): boolean {
  if (!staysOf(channel).has('zembaroo')) return false;
  const { game, config } = quizOf(channel);
  // Automatic voice needs the events between games too, so either reason keeps the polling going.
  return !!game || config.voz_automatica;
}

export const quizApp: BotApp = {
  async begin(bot) {
    // During a game the cursor stays put, or answers not yet read would be skipped.
    if (!quizOf(bot.channel).game) await listenFromNow(bot);
    await bot.say(greeting(quizOf(bot.channel).config));
  },
  end: (bot) => endGame(bot, 'Jogo interrompido'),
};

/** Moves the read cursor to the newest event, so that what was said before is no answer. */
export async function listenFromNow(bot: Bot): Promise<void> {
  const [newest] = await bot.eventsAfter();
  quizOf(bot.channel).lastRead = text(newest?.event_id);
}

export async function startGame(bot: Bot, theme: string, starter: string): Promise<void> {
  const quiz = quizOf(bot.channel);
  if (quiz.game) throw new Refusal(409, 'Já tem um jogo em andamento neste canal.');
  // A copy, so the theme holds for this game alone and later changes to the settings don't reach
  // it.
  const config = { ...quiz.config, tema: theme };
  const questions = shuffled(questionsOf(theme)).slice(0, config.perguntas);
  // Taken before the bot enters: a channel already being polled has a cursor that must not jump
  // over unread events.
  const wasListening = isListening(bot.channel);
  await bot.enter();
  if (!wasListening) await listenFromNow(bot);
  const pauseEndsAt = bot.product.clock.now() + config.pausa * 1000;
  const game: Game = { config, questions, asked: 0, pauseEndsAt, points: new Map() };
  await bot.say(opening(game, starter));
  // Stored only after the opening was sent, so a failure there leaves no game behind. A readAt of
  // 0 makes the next poll due at once.
  Object.assign(quiz, { game, readAt: 0 });
}

/** One poll: reads new events of the channel, and takes the game's next step when it is due. */
export async function play(bot: Bot): Promise<void> {
  const quiz = quizOf(bot.channel);
  const now = bot.product.clock.now();
  // Set before anything can fail, so a poll that throws is retried a second later and not
  // immediately.
  quiz.readAt = now + READ_MS;
  if (await leftIfUnwanted(bot, quizApp)) return;
  await read(bot);
  const { game } = quiz;
  if (!game) return;
  // A function, because the step below changes the round and the pause, and the last line needs
  // the new time.
  const dueAt = () => game.round?.endsAt ?? game.pauseEndsAt;
  try {
    if (dueAt() <= now) await (game.round ? endRound(bot, game, game.round) : ask(bot, game));
  } catch (error) {
    unlessSilenced(error);
    closeRound(bot, game);
    quiz.game = undefined;
  }
  // Brings the poll forward when a step is due sooner: with 300 ms left in a round, it comes in
  // 300 ms, not 1000.
  quiz.readAt = Math.min(quiz.readAt, dueAt());
}

/** Ends the game with what has been answered so far. */
export async function stopGame(bot: Bot): Promise<void> {
  if (!quizOf(bot.channel).game) throw new Refusal(409, 'Não tem jogo em andamento neste canal.');
  // A last read, so that answers sent since the previous poll still score.
  if (await bot.isIn()) await read(bot);
  await endGame(bot, 'Jogo encerrado').catch(unlessSilenced);
}

async function read(bot: Bot): Promise<void> {
  const quiz = quizOf(bot.channel);
  const events = await bot.eventsAfter(quiz.lastRead);
  // Before the cursor moves, so that a failure leaves nobody without a voice: the next poll reads the same events.
  if (quiz.config.voz_automatica) await voiceNewcomers(bot, events);
  quiz.lastRead = text(events.at(-1)?.event_id) || quiz.lastRead;
  const { game } = quiz;
  if (game?.round && !isOnCards(game.config))
    for (const event of events) if (event.sender !== bot.userId) judgeWritten(game, game.round, event);
}

function judgeWritten(game: Game, round: Round, event: Json): void {
  const [user, at, content] = [text(event.sender), number(event.origin_server_ts), record(event.content)];
  // An edit carries m.new_content and is ignored, so nobody can correct an answer afterwards.
  if (event.type !== 'm.room.message' || content.msgtype !== 'm.text' || 'm.new_content' in content) return;
  // Compares the time of the event, not of the reading, so an answer sent in time counts even if
  // the poll comes later.
  if (at >= round.endsAt || round.answers.has(user)) return;
  const written = stripFormat(stripReplyFallback(text(content.body))).trim();
  if (round.choices.length) {
    // Turns "B)" and "b." into "b". Text that is no choice's id is ignored, so chatting doesn't
    // use up the player's one answer.
    const letter = written.toLowerCase().replace(/[).]$/, '');
    if (round.choices.some(({ id }) => id === letter)) takeAnswer(game, round, user, letter, at);
  } else if (round.answers.size < SCORERS && isRight(round.question, written, LEVELS[game.config.nivel].typos)) {
    takeAnswer(game, round, user, '', at);
    // The third right answer ends the round at its own time: later events of the same batch fail
    // the check on endsAt, and play finds the round due right after reading.
    if (round.answers.size === SCORERS) round.endsAt = at;
  }
}

/** Notes a choice, or a written answer that is right. */
export function takeAnswer(game: Game, round: Round, user: string, value: string, at: number): void {
  // Without choices only right answers get here, since judgeWritten drops the wrong ones and lets
  // the player try again.
  const correct = !round.choices.length || value === round.answer;
  const points = correct ? roundPoints(LEVELS[game.config.nivel].points, at - round.startsAt, timeOf(game)) : 0;
  round.answers.set(user, { value, correct, points });
}

/** Opens the game's next round. */
export async function ask(bot: Bot, game: Game): Promise<Round> {
  // There is a question left: checkedTheme refuses a theme without any, and endRound ends the game
  // after the last.
  const question = game.questions[game.asked]!;
  const labels = game.config.modo === 'marcacao' ? shuffled([question.right[0]!, ...question.wrong]) : [];
  const choices = labels.map((label, index) => ({ id: choiceLetter(index).toLowerCase(), label }));
  const answer = choices.find(({ label }) => label === question.right[0])?.id;
  const startsAt = bot.product.clock.now();
  const endsAt = startsAt + timeOf(game);
  const round: Round = { id: randomUUID(), question, choices, answer, startsAt, endsAt, answers: new Map() };
  await bot.say(asking(game, round));
  // Set only once the message is out: a failed send leaves no open round, and asking counts on
  // asked not yet including this question.
  game.round = round;
  game.asked += 1;
  return round;
}

/** Hands out the points of the open round. */
export function closeRound({ channel, product }: Bot, game: Game): void {
  const { round } = game;
  if (!round) return;
  const { ranking, past } = quizOf(channel);
  const now = product.clock.now();
  round.endsAt = Math.min(round.endsAt, now);
  // An answer worth 0 points adds no entry, so such a player doesn't appear in the ranking through
  // it.
  for (const [user, { points }] of round.answers)
    for (const sum of points ? [game.points, ranking] : []) sum.set(user, (sum.get(user) ?? 0) + points);
  if (isOnCards(game.config)) past.set(round.id, round);
  // A Map keeps insertion order, so the first key is the oldest round.
  if (past.size > PAST_ROUNDS) past.delete(past.keys().next().value!);
  game.round = undefined;
  game.pauseEndsAt = now + game.config.pausa * 1000;
}

async function endRound(bot: Bot, game: Game, round: Round): Promise<void> {
  // The last round is left open here, because endGame closes it itself; closing it twice is
  // avoided that way.
  if (game.asked === game.questions.length) return endGame(bot, 'Fim de jogo');
  closeRound(bot, game);
  if (!isOnCards(game.config)) await bot.say(solution(round));
}

async function endGame(bot: Bot, title: string): Promise<void> {
  const quiz = quizOf(bot.channel);
  const { game } = quiz;
  if (!game) return;
  const { round } = game;
  closeRound(bot, game);
  // Cleared before the messages, so a failed send can't leave a finished game running.
  quiz.game = undefined;
  if (round && !isOnCards(game.config)) await bot.say(solution(round));
  await bot.say(podium(game, title));
}
