/*
 * Serves the marketplace of apps and keeps the app accounts in step with their channels. An app
 * for users is just a switch on the person's account, while an app for rooms has an account of its
 * own that `activate` joins to the channel before its `BotApp` begins. Building the routes also
 * starts the polling that makes those accounts leave again. Joining, starting and leaving all run
 * under the channel's mutex, so they can't overlap in one channel.
 */
import { Hono } from 'hono';
import type { AppEntry } from '../../../src/community/apps';
import { OPERATOR } from '../../../src/text/levels';
import { refuseHeld, usingApp } from '../family/gate';
import type { Account, Product } from '../product';
import { type Env, Refusal } from '../request';
import { Bot, type BotApp, type BotId, botFor, leftIfUnwanted, staysOf } from './appBots';
import { quizApp } from './quiz/game';
import { raffleApp } from './raffle';

const app = (id: string, name: string, description: string, more: Partial<AppEntry>): AppEntry => ({
  id,
  name,
  description,
  scope: 'public',
  status: 'approved',
  ...more,
});

const UNENCRYPTED = 'Não funciona em canais criptografados.';

/**
 * `reach` decides how an app is switched on: the `/v1/me/apps` routes accept only those with
 * `user`. `default` marks an app as installed until the person chooses otherwise.
 */
const MARKETPLACE: AppEntry[] = [
  app('lembretes', 'Lembretes', 'Avisa você de uma mensagem na hora que escolher.', { reach: ['user'], default: true }),
  app('agendar', 'Agendar', 'Manda uma mensagem mais tarde, mesmo com o app fechado.', {
    reach: ['user'],
    default: true,
  }),
  app('zembaroo', 'Zembaroo', `Perguntas e respostas contra o relógio, com o ranking do canal. ${UNENCRYPTED}`, {
    reach: ['room'],
    category: 'jogos',
    commands: [
      { name: 'zembaroo', description: 'Configura, inicia e para o jogo', min_level: OPERATOR },
      { name: 'ranking', description: 'Mostra o ranking do canal' },
    ],
    permissions: ['jogos', 'mensagens.enviar_como_bot'],
  }),
  app('sorteio', 'Sorteio', `Ao ser ativado, abre um sorteio com um número para cada pessoa. ${UNENCRYPTED}`, {
    reach: ['room'],
    category: 'comunidade',
    commands: [{ name: 'sorteio', description: 'Abre um sorteio', min_level: OPERATOR }],
    permissions: ['estado', 'mensagens.enviar_como_bot'],
  }),
];

/** The apps that have an account of their own. */
const BOT_APPS: Record<BotId, BotApp> = { zembaroo: quizApp, sorteio: raffleApp };

/**
 * The id comes from the address, so only own keys count: a plain `in` would also accept inherited
 * names such as `constructor`.
 */
const hasBot = (id: string): id is BotId => Object.hasOwn(BOT_APPS, id);

/** Joins an app's account to its channel, and starts the app there. */
export const activate = (bot: Bot): Promise<unknown> =>
  bot.inTurn(async () => {
    await bot.enter();
    await BOT_APPS[bot.id].begin(bot);
  });

/** Polls the channels, so that an app's account leaves where it has been switched off. */
const watchStays = (product: Product) =>
  product.clock.timers(() =>
    [...product.channels.values()].flatMap((channel) =>
      Array.from(staysOf(channel), ([id, at]) => ({
        at,
        run() {
          const bot = new Bot(product, id, channel);
          // Sets the next check before the work starts. If the check fails, the entry is then due
          // in a minute instead of staying overdue; if the account leaves, `leave` deletes it.
          bot.lookLater();
          return bot.inTurn(() => leftIfUnwanted(bot, BOT_APPS[id]));
        },
      })),
    ),
  );

/**
 * `??` falls back on the default only where nothing is stored, so a stored `false` keeps a default
 * app switched off.
 */
const installed = ({ apps }: Account, { id, default: usual = false }: AppEntry) => apps.get(id) ?? usual;

export const installedApps = (account: Account): string[] =>
  MARKETPLACE.filter((entry) => installed(account, entry)).map(({ id }) => id);

/** Apps of the marketplace, and the OAuth grants that the user gave to third-party apps. */
export function apps(product: Product): Hono<Env> {
  watchStays(product);
  return new Hono<Env>()
    .get('/v1/apps', (c) =>
      c.json({ apps: MARKETPLACE.map((entry) => ({ ...entry, installed: installed(c.var.me, entry) })) }),
    )
    .on(['POST', 'DELETE'], '/v1/me/apps/:app', (c) => {
      const id = c.req.param('app');
      const found = MARKETPLACE.find((entry) => entry.id === id && entry.reach?.includes('user'));
      if (!found) throw new Refusal(404, 'app desconhecido');
      // Only switching on can be refused here; switching off stays possible.
      if (c.req.method === 'POST') refuseHeld(usingApp(product, c.var.me.userId, id, found.name));
      // `DELETE` stores `false` and keeps the key, since without it a default app would count as
      // installed again.
      c.var.me.apps.set(id, c.req.method === 'POST');
      return c.json({ installed: c.req.method === 'POST' });
    })
    .get('/v1/users/app-bots', (c) => c.json({ users: Object.keys(BOT_APPS).map((id) => product.userId(id)) }))
    .post('/v1/apps/:app/rooms/:room/ativado', async (c) => {
      const { app: id, room } = c.req.param();
      if (!hasBot(id)) throw new Refusal(404, 'app desconhecido');
      await activate((await botFor(product, c, id, room, OPERATOR)).bot);
      return c.json({});
    })
    .get('/v1/me/oauth-grants', (c) => c.json({ grants: c.var.me.grants }))
    .delete('/v1/me/oauth-grants/:client', (c) => {
      const { me } = c.var;
      const left = me.grants.filter(({ client_id }) => client_id !== c.req.param('client'));
      if (left.length === me.grants.length) throw new Refusal(404, 'este app já não tem acesso');
      me.grants = left;
      return c.json({});
    });
}
