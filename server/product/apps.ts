import { Hono } from 'hono';
import type { AppEntry } from '../../src/community/apps';
import type { Account } from './product';
import { type Env, Refusal } from './request';

const app = (id: string, name: string, description: string, more: Partial<AppEntry>): AppEntry => ({
  id,
  name,
  description,
  scope: 'public',
  status: 'approved',
  ...more,
});

const MARKETPLACE: AppEntry[] = [
  app('lembretes', 'Lembretes', 'Avisa você de uma mensagem na hora que escolher.', { reach: ['user'], default: true }),
  app('agendar', 'Agendar', 'Manda uma mensagem mais tarde, mesmo com o app fechado.', {
    reach: ['user'],
    default: true,
  }),
  app('eventos', 'Eventos', 'Marca dia e hora, e lembra quem vai.', { reach: ['room'], default: true }),
];

const installed = ({ apps }: Account, { id, default: usual = false }: AppEntry) => apps.get(id) ?? usual;

/** Apps of the marketplace, and the outside apps that the user let into the account. */
export const apps = (): Hono<Env> =>
  new Hono<Env>()
    .get('/v1/apps', (c) =>
      c.json({ apps: MARKETPLACE.map((entry) => ({ ...entry, installed: installed(c.var.me, entry) })) }),
    )
    .on(['POST', 'DELETE'], '/v1/me/apps/:app', (c) => {
      const id = c.req.param('app');
      if (!MARKETPLACE.some((entry) => entry.id === id && entry.reach?.includes('user')))
        throw new Refusal(404, 'app desconhecido');
      c.var.me.apps.set(id, c.req.method === 'POST');
      return c.json({ installed: c.req.method === 'POST' });
    })
    .get('/v1/me/oauth-grants', (c) => c.json({ grants: c.var.me.grants }))
    .delete('/v1/me/oauth-grants/:client', (c) => {
      const { me } = c.var;
      const left = me.grants.filter(({ client_id }) => client_id !== c.req.param('client'));
      if (left.length === me.grants.length) throw new Refusal(404, 'este app já não tem acesso');
      me.grants = left;
      return c.json({});
    });
