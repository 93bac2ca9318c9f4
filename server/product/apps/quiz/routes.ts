/*
 * Serves the quiz over HTTP and registers the timers that poll the listening channels. A request
 * goes through open, which finds the bot and the channel's state and passes on the level needed;
 * asHost adds the rule on who may start or stop, and withRound looks up a round. Saving settings,
 * starting and stopping take the bot's turn, as polls do, so they don't interleave at an await.
 */
import { type Context, Hono } from 'hono';
import type { RoundResult } from '../../../../src/api/apps';
import { text } from '../../../../src/base/json';
import { OPERATOR } from '../../../../src/text/levels';
import type { Product } from '../../product';
import { body, type Env, Refusal } from '../../request';
import { Bot, botFor } from '../appBots';
import { checkedConfig, checkedTheme } from './config';
import { isListening, listenFromNow, play, startGame, stopGame, takeAnswer } from './game';
import { placesOf, quizOf } from './state';

const RANKING_SHOWN = 20;

/** Zembaroo: its settings and ranking in each channel, its games and their rounds. */
export function quiz(product: Product): Hono<Env> {
  product.clock.timers(() =>
    [...product.channels.values()].filter(isListening).map((channel) => {
      const bot = new Bot(product, 'zembaroo', channel);
      // The time comes from readAt, which play moves on and startGame resets, so those two set the
      // pace of the polling.
      return { at: quizOf(channel).readAt, run: () => bot.inTurn(() => play(bot)) };
    }),
  );

  const open = async (c: Context<Env>, needed = 0) => {
    const { bot, level } = await botFor(product, c, 'zembaroo', c.req.param('room') ?? '', needed);
    return { bot, level, quiz: quizOf(bot.channel) };
  };
  const asHost = async (c: Context<Env>) => {
    const opened = await open(c);
    if (opened.quiz.config.quem_inicia === 'cargo' && opened.level < OPERATOR)
      throw new Refusal(403, 'Neste canal só quem cuida dele (op ou mais) inicia e para o jogo.');
    return opened;
  };
  /** Waits for the apps' mutex: a client can see a card before the request that sent it has returned (a race). */
  const withRound = async (c: Context<Env>) => {
    if (c.req.param('app') !== 'zembaroo') throw new Refusal(404, 'este app não tem rodadas');
    const { bot, quiz } = await open(c);
    return bot.inTurn(async () => {
      const id = c.req.param('round') ?? '';
      // Past rounds are kept for cards only, so a typed round can no longer be found once it has
      // closed.
      const round = quiz.game?.round?.id === id ? quiz.game.round : quiz.past.get(id);
      if (!round) throw new Refusal(404, 'rodada não encontrada');
      return { quiz, round };
    });
  };

  const at = '/v1/apps/zembaroo/rooms/:room';
  const rounds = '/v1/apps/:app/rooms/:room/rounds/:round';
  return new Hono<Env>()
    .get(`${at}/config`, async (c) => c.json({ config: (await open(c)).quiz.config }))
    .put(`${at}/config`, async (c) => {
      const { bot, quiz } = await open(c, OPERATOR);
      const config = checkedConfig(await body(c));
      await bot.inTurn(async () => {
        // Voice switched on in an idle channel starts from the newest event, so earlier ones bring
        // no voice. This precedes the assignment: isListening would otherwise see the new setting,
        // and a failure here leaves the old one in place.
        if (config.voz_automatica && !isListening(bot.channel)) await bot.enter().then(() => listenFromNow(bot));
        quiz.config = config;
      });
      return c.json({ config });
    })

    .get(`${at}/ranking`, async (c) => {
      const places = placesOf((await open(c)).quiz.ranking);
      // Searched in the full list, so a player in place 35 still gets their own entry although
      // only 20 are shown.
      const me = places.find(({ user }) => user === c.var.me.userId) ?? null;
      return c.json({ ranking: places.slice(0, RANKING_SHOWN), me });
    })
    .post(`${at}/ranking/reset`, async (c) => {
      // Clears the channel's ranking but not the points of a running game, which are summed
      // separately.
      (await open(c, OPERATOR)).quiz.ranking.clear();
      return c.json({});
    })

    .post(`${at}/start`, async (c) => {
      const { bot, quiz } = await asHost(c);
      // A theme in the request applies to this game only; without one, the channel's setting is
      // checked again.
      const theme = checkedTheme((await body(c)).theme ?? quiz.config.tema);
      await bot.inTurn(() => startGame(bot, theme, c.var.me.userId));
      return c.json({});
    })
    .post(`${at}/stop`, async (c) => {
      const { bot } = await asHost(c);
      await bot.inTurn(() => stopGame(bot));
      return c.json({});
    })

    .get(rounds, async (c) => {
      const { answer, answers, endsAt } = (await withRound(c)).round;
      const mine = answers.get(c.var.me.userId);
      // Goes by the clock, so a round counts as closed from endsAt on, even if no poll has ended
      // it yet.
      const closed = product.clock.now() >= endsAt;
      // While the round is open, players learn only their own choice, not whether it was right.
      const told = closed
        ? { answer, mine, results: Array.from(answers.values(), ({ correct }) => ({ correct })) }
        : { mine: mine && { value: mine.value } };
      return c.json({ ...told, answered: answers.size, closed, ends_at: endsAt } satisfies RoundResult);
    })
    .post(`${rounds}/answer`, async (c) => {
      // Read before the round is looked up, so waiting for the body can't make the round found out
      // of date.
      const value = text((await body(c)).value);
      const { quiz, round } = await withRound(c);
      const { userId } = c.var.me;
      const now = product.clock.now();
      // From here to takeAnswer nothing awaits, so no second request can slip in between the
      // checks and the noting of the answer.
      if (round.answers.has(userId)) throw new Refusal(409, 'você já respondeu');
      // Refuses a past round, and also an open one whose time is up but which the next poll has
      // yet to close.
      if (quiz.game?.round !== round || now >= round.endsAt) throw new Refusal(409, 'a rodada já acabou');
      if (!round.choices.some(({ id }) => id === value)) throw new Refusal(400, 'opção desconhecida');
      takeAnswer(quiz.game, round, userId, value, now);
      return c.json({ value });
    });
}
