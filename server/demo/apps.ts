/*
 * Switches on a quiz in one channel and a raffle in another, and makes both look used. The quiz
 * gets its settings and ranking first, then a round is played through the same functions that the
 * real game uses, and a podium is posted. The raffle gets two participants.
 */
import { path } from '../../src/api/operation';
import { CHANNEL_EVENT } from '../../src/session/eventTypes';
import { Bot } from '../product/apps/appBots';
import { activate } from '../product/apps/apps';
import { ask, closeRound, takeAnswer } from '../product/apps/quiz/game';
import { podium } from '../product/apps/quiz/messages';
import { questionsOf } from '../product/apps/quiz/questions';
import { type Game, quizOf } from '../product/apps/quiz/state';
import { clickRaffle, raffleOf } from '../product/apps/raffle';
import { asChanserv, channelState } from '../product/channels/channelRooms';
import type { Demo } from './rooms';

const RANKING = { gabi: 4870, rafael: 3915, leo: 3240, marina: 2780, joao: 1655, tiago: 930, vitor: 410 };
const LAST_GAME = { rafael: 452, gabi: 385, marina: 310 };

/** A round that is over, which rafael got right and marina did not. */
async function playLastRound(host: Bot): Promise<void> {
  // A copy, so that the zero seconds hold for this one round and the channel's quiz keeps its own
  // setting.
  const config = { ...quizOf(host.channel).config, segundos: 0 };
  const game: Game = {
    config,
    questions: questionsOf('brasil').slice(0, 5),
    asked: 4,
    pauseEndsAt: 0,
    points: new Map(),
  };
  const round = await ask(host, game);
  const wrong = round.choices.find(({ id }) => id !== round.answer)!.id;
  // Both answers carry the round's own start as their time, so nobody has to wait for them.
  takeAnswer(game, round, host.product.userId('rafael'), round.answer!, round.startsAt);
  takeAnswer(game, round, host.product.userId('marina'), wrong, round.startsAt);
  closeRound(host, game);
}

/** A quiz that everybody may start, with its ranking, and a raffle that rafael may draw. */
export async function demoApps({ product }: Demo): Promise<void> {
  const switchOn = async (id: Bot['id'], name: string) => {
    const channel = [...product.channels.values()].find((one) => one.name === name)!;
    // A state event replaces the whole content of the one before, so the present settings are read
    // and sent along with the new `apps`.
    const settings = await channelState(product, channel.roomId, CHANNEL_EVENT);
    const address = path`/rooms/${channel.roomId}/state/${CHANNEL_EVENT}/`;
    await asChanserv(product, 'PUT', address, { ...settings, apps: [id] });
    const bot = new Bot(product, id, channel);
    await activate(bot);
    return bot;
  };
  const pointsOf = (byNick: Record<string, number>) =>
    new Map(Object.entries(byNick).map(([nick, points]) => [product.userId(nick), points]));

  const host = await switchOn('zembaroo', 'jogos');
  const quiz = quizOf(host.channel);
  // Has to come before `playLastRound`, which copies the configuration from here.
  quiz.config = { ...quiz.config, perguntas: 5, pausa: 5, quem_inicia: 'todos' };
  quiz.ranking = pointsOf(RANKING);
  await playLastRound(host);
  // These points are made up for the podium: those of the round above stay in its own `game`.
  await host.say(podium({ config: quiz.config, points: pointsOf(LAST_GAME) }, 'Fim de jogo'));

  const raffle = await switchOn('sorteio', 'tecnologia');
  for (const nick of ['nina', 'vitor'])
    await clickRaffle(raffle, raffleOf(raffle.channel)!.eventId, 'participar', product.userId(nick), 0);
}
