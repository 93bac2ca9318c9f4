import { Hono } from 'hono';
import { cors } from 'hono/cors';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { refusalOf } from '../../src/base/failures';
import type { Clock } from '../clock';
import { account } from './account/account';
import { age } from './account/age';
import { appPasswords } from './account/appPasswords';
import { contact } from './account/contact';
import { secondFactor, secondFactorQuestion } from './account/secondFactor';
import { apps } from './apps/apps';
import { quiz } from './apps/quiz/routes';
import { cardClicks } from './apps/raffle';
import { calls } from './calls/calls';
import { agents } from './channels/agents';
import { channelEntry } from './channels/channelEntry';
import { channels } from './channels/channels';
import { inviteLinks, invitePreview } from './channels/inviteLinks';
import { joinRequests } from './channels/joinRequests';
import { webhookAddresses, webhooks } from './channels/webhooks';
import { widget, widgetPages } from './channels/widget';
import { family } from './family/routes';
import { gifFiles, gifs } from './gifs/gifs';
import { MatrixRefusal, matrixAt } from './matrix';
import { inbox } from './notify/inbox';
import { pushDevices, pushGateway } from './notify/pushes';
import { channelLinks } from './partners/channelLinks';
import { partnerNetworks } from './partners/partnerNetworks';
import { birthdays } from './people/birthdays';
import { people } from './people/people';
import { profiles } from './people/profiles';
import { scraps } from './people/scraps';
import { search } from './people/search';
import { posts } from './posts/routes';
import { Product, type PushService } from './product';
import { type Env, Refusal, signedIn } from './request';
import { restraints } from './restraints';
import { legal } from './safety/legal';
import { safety } from './safety/routes';
import { openServices } from './services';
import { uncalled } from './uncalled';

export interface ProductOptions {
  /** The address of the homeserver whose accounts use the product. */
  homeserver: string;
  /** Password of the network's own accounts there. */
  servicePassword: string;
  /** Replaces `fetch` for requests to the homeserver, where both servers run in one process. */
  send?: typeof fetch;
  /** Receives what would go out by e-mail or SMS. */
  log?: (line: string) => void;
  /** Without one, push messages go nowhere. */
  push?: PushService;
  clock: Clock;
  /** What an earlier run saved. */
  earlier?: object;
}

/** Error code of an unknown route, by which a client tells it from a record that doesn't exist. */
export const NO_ROUTE = 'SEM_ROTA';

/** The product's REST API beside any Matrix homeserver, and what it keeps. */
export async function productApp({
  homeserver,
  servicePassword,
  send,
  log = console.info,
  push = async () => 'sent',
  clock,
  earlier,
}: ProductOptions): Promise<{ app: Hono<Env>; product: Product }> {
  const matrix = matrixAt(homeserver, send);
  const product = new Product(
    { matrix, services: await openServices(matrix, servicePassword), log, push, clock },
    earlier,
  );
  const app = new Hono<Env>();
  app.use(
    cors({
      origin: '*',
      allowMethods: ['GET', 'POST', 'PUT', 'PATCH', 'DELETE'],
      allowHeaders: ['Authorization', 'Content-Type', 'X-2FA-Token'],
      maxAge: 86400,
    }),
  );
  for (const routes of [
    secondFactorQuestion(product),
    legal(),
    gifFiles(),
    invitePreview(product),
    webhookAddresses(product),
    widgetPages(product),
    pushGateway(product),
  ])
    app.route('/', routes);
  app.get('/v1/atualizacoes/:app/:platform/:version', (c) => c.json({ disponivel: false }));

  app.use(signedIn(product)).route('/', restraints(product));
  for (const routes of [
    safety(product),
    family(product),
    uncalled(),
    secondFactor(product),
    age(product),
    account(product),
    contact(product),
    apps(product),
    people(product),
    birthdays(product),
    profiles(product),
    scraps(product),
    search(product),
    gifs(),
    channels(product),
    channelEntry(product),
    inviteLinks(product),
    joinRequests(product),
    webhooks(product),
    agents(product),
    widget(product),
    inbox(product),
    pushDevices(product),
    cardClicks(product),
    quiz(product),
    posts(product),
    calls(product),
    partnerNetworks(product),
    channelLinks(product),
    appPasswords(product),
  ])
    app.route('/', routes);

  app.notFound((c) => c.json({ error: 'endereço desconhecido', code: NO_ROUTE }, 404));
  app.onError((error, c) => {
    if (error instanceof Refusal)
      return c.json({ error: error.message, ...error.more }, error.status as ContentfulStatusCode);
    if (error instanceof MatrixRefusal) {
      const { status, errcode, message } = error;
      const told = refusalOf({ httpStatus: status, data: { errcode, error: message } }, `erro ${status}`);
      return c.json({ error: told, code: errcode }, status as ContentfulStatusCode);
    }
    console.error(error);
    return c.json({ error: 'algo deu errado no servidor' }, 500);
  });
  return { app, product };
}
