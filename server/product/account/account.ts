import { Hono } from 'hono';
import { type DeletionRequest, EXCLUSAO_PRAZO_DIAS } from '../../../src/account/deletion';
import type { Privacy } from '../../../src/api/account';
import { SEGUNDO_FATOR_HEADER } from '../../../src/api/secondFactor';
import { DAY } from '../../../src/base/calendar';
import { type Json, oneOf, shortText } from '../../../src/base/json';
import type { SearchPrefs } from '../../../src/people/search';
import { localpart } from '../../../src/text/nick';
import { installedApps } from '../apps/apps';
import { supervised } from '../family/family';
import { tellGuardians } from '../family/inbox';
import { takeBack } from '../notify/pushes';
import { profileOf } from '../people/profiles';
import { scrapsAbout } from '../people/scraps';
import { postsBy } from '../posts/store';
import type { Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { reportsBy } from '../safety/reports';
import { ageOf } from './age';
import { requireSecondFactor } from './secondFactor';

/** Sanitizes `change`: the fields that `settings` has and whose new value is valid. */
const known = <T extends object>(settings: T, change: Json, fits: (value: unknown) => boolean): Partial<T> =>
  Object.fromEntries(
    Object.entries(change).filter(([key, value]) => Object.hasOwn(settings, key) && fits(value)),
  ) as Partial<T>;

/** Tells guardians of a deletion that was asked for. */
const noticeOf = ({ criado_em }: DeletionRequest): string => `exclusao-${criado_em}`;

/** The account's own settings, its export and its deletion. */
export const account = (product: Product): Hono<Env> =>
  new Hono<Env>()
    // Only a staff console would read a device's report, so it is not kept.
    .post('/v1/me/aparelho', (c) => c.json({}))

    .get('/v1/me/busca', (c) => c.json(c.var.me.searchPrefs))
    .put('/v1/me/busca', async (c) => {
      const change = known<SearchPrefs>(c.var.me.searchPrefs, await body(c), (value) => typeof value === 'boolean');
      return c.json(Object.assign(c.var.me.searchPrefs, change));
    })
    .get('/v1/me/privacy', (c) => c.json(c.var.me.privacy))
    .put('/v1/me/privacy', async (c) => {
      const change = known<Privacy>(c.var.me.privacy, await body(c), (value) =>
        Boolean(oneOf(['friends', 'friends_followers', 'public'], value, null)),
      );
      return c.json(Object.assign(c.var.me.privacy, change));
    })

    .get('/v1/me/export', (c) => {
      const { userId, modes, birthday, contact, searchPrefs, privacy, friends, following, blocks, reminders } =
        c.var.me;
      return c.json({
        conta: userId,
        modos: modes,
        idade: ageOf(c.var.me, product.clock.now()),
        aniversario: birthday,
        contato: contact,
        busca: searchPrefs,
        privacidade: privacy,
        bio: profileOf(c.var.me).bio,
        extras: profileOf(c.var.me).extras,
        recados: scrapsAbout(product, c.var.me),
        amigos: [...friends.keys()],
        seguindo: [...following],
        bloqueios: [...blocks.values()],
        denuncias: reportsBy(product, userId),
        apps: installedApps(c.var.me),
        lembretes: reminders,
        publicacoes: postsBy(product, userId),
      });
    })

    .get('/v1/me/deletion-request', (c) => c.json({ pedido: c.var.me.deletion ?? null }))
    .post('/v1/me/deletion-request', async (c) => {
      const { me } = c.var;
      const { tipo, motivo } = await body(c);
      const kind = oneOf(['conta', 'dados'], tipo, null);
      if (!kind) throw new Refusal(400, 'diga o que excluir: a conta ou só os dados');
      if (me.deletion?.ativo) return c.json({ pedido: me.deletion, ja_existia: true });
      requireSecondFactor(product, me, 'excluir-conta', c.req.header(SEGUNDO_FATOR_HEADER));
      const now = product.clock.now();
      const pedido: DeletionRequest & { motivo: string } = {
        tipo: kind,
        motivo: shortText(motivo, 500),
        estado: 'aberto',
        ativo: true,
        criado_em: now,
        vence_em: now + EXCLUSAO_PRAZO_DIAS * DAY,
      };
      me.deletion = pedido;
      const family = supervised(product, me.userId);
      const title = `${localpart(me.userId)} pediu a exclusão ${kind === 'conta' ? 'da conta e dos dados' : 'dos dados'}.`;
      if (family) tellGuardians(product, family, { id: noticeOf(pedido), app_id: 'familia', title, at: now });
      return c.json({ pedido });
    })
    .delete('/v1/me/deletion-request', (c) => {
      const { deletion } = c.var.me;
      if (!deletion?.ativo) throw new Refusal(404, 'você não tem pedido em andamento');
      Object.assign(deletion, { estado: 'cancelado', ativo: false });
      takeBack(product, noticeOf(deletion));
      return c.json({ pedido: deletion });
    });
