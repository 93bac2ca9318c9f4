/*
 * Keeps the short messages that people leave on each other's profile walls, from being left to
 * being approved, rejected, reported or deleted. A new one passes the check of its text,
 * `closedTo` and the family gate, and is then either published at once or waits for the owner. The
 * lists of a wall are filtered by `sees`, while routes on a single scrap find it with `scrapIn`,
 * which also lets in its author. All scraps are in one map for the product; settings and barred
 * people belong to each owner's wall.
 */
import { type Context, Hono } from 'hono';
import type { Scrap, ScrapWall } from '../../../src/api/people';
import { oneOf, text } from '../../../src/base/json';
import { fold } from '../../../src/base/strings';
import { checkScrap, DEFAULT_SCRAP_SETTINGS, SCRAP_WHO, type ScrapSettings } from '../../../src/people/profile';
import { canRemoveScrap, canReportScrap, SCRAP_REPORT_REASONS } from '../../../src/people/scraps';
import { saved } from '../../saved';
import { reaching, refuseHeld } from '../family/gate';
import type { Account, Product } from '../product';
import { body, type Env, knownAccount, Refusal } from '../request';
import { fileReport } from '../safety/reports';
import { isBlockBetween, mayKnow } from './people';
import { passed } from './profiles';

interface StoredScrap extends Scrap {
  approved: boolean;
  /** Users who reported it, and no longer see it. */
  reporters: Set<string>;
}

/** By id, in the order in which they were left. */
const scrapsOf = saved('scraps', (_: Product) => new Map<string, StoredScrap>());

/**
 * The default settings are one object shared by all walls, so a change must replace `settings`
 * whole, as the settings route does; `barred` is a new set for each account.
 */
export const wallOf = saved('wall', (_: Account) => ({ settings: DEFAULT_SCRAP_SETTINGS, barred: new Set<string>() }));

export function addScrap(product: Product, scrap: Omit<StoredScrap, 'id' | 'reporters'>): void {
  const id = crypto.randomUUID();
  scrapsOf(product).set(id, { ...scrap, id, reporters: new Set() });
}

/**
 * Copies only the fields meant for clients: `approved` and above all `reporters` must not go out
 * with them.
 */
const shown = ({ id, author, owner, body, created }: Scrap): Scrap => ({ id, author, owner, body, created });

/** Newest first. */
const scrapsWhere = (product: Product, wanted: (scrap: StoredScrap) => boolean): Scrap[] =>
  [...scrapsOf(product).values()].filter(wanted).reverse().map(shown);

/** For the data export. */
export const scrapsAbout = (product: Product, me: Account) => ({
  recebidos: scrapsWhere(product, ({ owner }) => owner === me.userId),
  enviados: scrapsWhere(product, ({ author }) => author === me.userId),
  configuracoes: wallOf(me).settings,
  bloqueados: [...wallOf(me).barred],
});

/** The one rule of who sees a scrap: who may know its owner, the owner alone while it waits, nobody across a block. */
const sees = (product: Product, me: Account, { owner, author, approved, reporters }: StoredScrap): boolean =>
  (approved || owner === me.userId) &&
  !reporters.has(me.userId) &&
  mayKnow(product, me, product.account(owner)) &&
  ![owner, author].some((id) => isBlockBetween(me, product.account(id)));

/** Why somebody may leave no scrap on that wall. */
function closedTo(product: Product, me: Account, owner: Account): string | undefined {
  if (me === owner) return 'Este mural é o seu.';
  const { settings, barred } = wallOf(owner);
  // Barring and a block get the same words, so the person can't tell from them which it was.
  if (barred.has(me.userId) || isBlockBetween(me, owner)) return 'Você não pode deixar recado aqui.';
  const isFriend = owner.friends.has(me.userId);
  const refusals: Record<ScrapSettings['who'], string | undefined> = {
    everyone: undefined,
    friends_followers:
      isFriend || me.following.has(owner.userId) ? undefined : 'Só amigos e seguidores deixam recado aqui.',
    friends: isFriend ? undefined : 'Só amigos deixam recado aqui.',
    nobody: 'Este mural está fechado para novos recados.',
  };
  // For an owner under 18, even 'everyone' means those who may know them; a stranger is told that
  // only friends may write. `refusals.friends` is surely set here, since a friend would have
  // passed `mayKnow`. 'nobody' keeps its own message.
  if (settings.who !== 'nobody' && !mayKnow(product, me, owner)) return refusals.friends;
  return refusals[settings.who];
}

/** The walls of the profiles. */
export function scraps(product: Product): Hono<Env> {
  const named = (c: Context<Env>) => knownAccount(product, c.req.param('user') ?? '');
  /** Who may not see a scrap doesn't learn that it exists; its author knows. */
  const scrapIn = (c: Context<Env>) => {
    const { me } = c.var;
    const scrap = scrapsOf(product).get(c.req.param('scrap') ?? '');
    // The author gets through even when they can't see it, say while it waits, and so may delete
    // it, or is told 403 and not 404.
    if (!scrap || (scrap.author !== me.userId && !sees(product, me, scrap)))
      throw new Refusal(404, 'este recado não existe mais');
    return scrap;
  };
  const onOwnWall = (c: Context<Env>) => {
    const scrap = scrapIn(c);
    if (scrap.owner !== c.var.me.userId) throw new Refusal(403, 'só quem é dono do mural pode fazer isso');
    return scrap;
  };
  const seenOn = (me: Account, owner: Account, approved: boolean) =>
    scrapsWhere(product, (one) => one.owner === owner.userId && one.approved === approved && sees(product, me, one));

  return new Hono<Env>()
    .get('/v1/users/:user/scraps', async (c) => {
      const [{ me }, owner] = [c.var, await named(c)];
      const reason = closedTo(product, me, owner);
      return c.json({ scraps: seenOn(me, owner, true), can_leave: !reason, reason } satisfies ScrapWall);
    })
    .post('/v1/users/:user/scraps', async (c) => {
      const [{ me }, owner] = [c.var, await named(c)];
      // The text is checked first, so an unfit one gets 400 even on a closed wall. This is also
      // the last await: the checks below still hold when the scrap is stored.
      const said = passed(checkScrap(text((await body(c)).body)));
      // Until it is approved, a scrap is a private message to the owner.
      refuseHeld(closedTo(product, me, owner) ?? reaching(product, 'dm', me.userId, [owner.userId]));
      // Settled once, when the scrap is left: changing the settings or the friendship later
      // neither publishes nor withdraws it.
      const approved = wallOf(owner).settings.auto_friends && owner.friends.has(me.userId);
      addScrap(product, { author: me.userId, owner: owner.userId, body: said, created: product.clock.now(), approved });
      return c.json({ approved });
    })
    .delete('/v1/scraps/:scrap', (c) => {
      const scrap = scrapIn(c);
      if (!canRemoveScrap(scrap, c.var.me.userId))
        throw new Refusal(403, 'só quem escreveu ou é dono do mural pode remover');
      scrapsOf(product).delete(scrap.id);
      return c.json({});
    })
    .post('/v1/scraps/:scrap/report', async (c) => {
      const { userId } = c.var.me;
      // The body is read before the scrap is looked up, so that no other request can remove it
      // between the lookup and the report.
      const reason = oneOf(SCRAP_REPORT_REASONS, (await body(c)).reason, null);
      const scrap = scrapIn(c);
      if (!reason) throw new Refusal(400, 'escolha um motivo');
      if (!canReportScrap(scrap, userId)) throw new Refusal(403, 'você não pode denunciar o seu próprio recado');
      // The report carries a copy of the text, because the scrap may be deleted just below.
      const details = `Recado no mural de ${scrap.owner}: ${scrap.body}`;
      // Without capitals and accents, these reasons are the ids of those in other reports.
      fileReport(product, userId, { kind: 'user', target: scrap.author }, fold(reason), details);
      if (userId === scrap.owner) scrapsOf(product).delete(scrap.id);
      else scrap.reporters.add(userId);
      return c.json({});
    })

    .get('/v1/me/scraps/pending', (c) => {
      const { me } = c.var;
      // Barring somebody hides all their pending scraps at once, which ends a flood.
      return c.json({ scraps: seenOn(me, me, false).filter(({ author }) => !wallOf(me).barred.has(author)) });
    })
    .post('/v1/me/scraps/:scrap/approve', (c) => {
      onOwnWall(c).approved = true;
      return c.json({});
    })
    .post('/v1/me/scraps/:scrap/reject', (c) => {
      // Doesn't ask whether the scrap is still waiting: the owner can take down an approved one
      // this way too.
      scrapsOf(product).delete(onOwnWall(c).id);
      return c.json({});
    })

    .get('/v1/me/scraps/settings', (c) => c.json(wallOf(c.var.me).settings))
    .put('/v1/me/scraps/settings', async (c) => {
      const { who: wanted, auto_friends } = await body(c);
      // Takes the id from the known list, so an unknown or non-text value ends as undefined and is
      // refused.
      const who = SCRAP_WHO.find(({ id }) => id === wanted)?.id;
      if (!who || typeof auto_friends !== 'boolean') throw new Refusal(400, 'diga quem pode deixar recado');
      wallOf(c.var.me).settings = { who, auto_friends };
      return c.json({ who, auto_friends });
    })
    .get('/v1/me/scraps/blocks', (c) => c.json({ blocked: [...wallOf(c.var.me).barred] }))
    .put('/v1/me/scraps/blocks/:user', async (c) => {
      // Barring changes no stored scrap: approved ones stay on the wall, and waiting ones are
      // listed again if the person is let back in.
      wallOf(c.var.me).barred.add((await named(c)).userId);
      return c.json({});
    })
    .delete('/v1/me/scraps/blocks/:user', (c) => {
      wallOf(c.var.me).barred.delete(c.req.param('user'));
      return c.json({});
    });
}
