/*
 * Keeps the sanctions of each account, applies and lifts them, and tells the rest of the product
 * what they forbid. Requests by the staff pass the checks on permission and rank before `impose`
 * adds a record or `lift` marks one. Records stay in the account's list when they end or are
 * lifted, so whether one counts is worked out from the clock at each question. `barred` and
 * `restrictionsOf` answer from that, for the checks on writing and joining and for the account's
 * own screen.
 */
import { Hono } from 'hono';
import type { Restrictions } from '../../../src/api/account';
import type { SanctionNotice } from '../../../src/api/safety';
import { DAY } from '../../../src/base/calendar';
import { number, text } from '../../../src/base/json';
import { canLift, DIRECT_SANCTIONS, directSanctionError } from '../../../src/safety/audit';
import { type StaffPermission, staffRank } from '../../../src/safety/staffRoles';
import { saved } from '../../saved';
import { ageOf } from '../account/age';
import type { Check } from '../checks';
import type { Account, Product } from '../product';
import { body, type Env, knownAccount, Refusal } from '../request';
import { isService } from '../services';
import { nextId } from './ids';
import { audit, requireStaff, staffOf } from './staff';

/**
 * What the account is shown plus what is kept for the staff. `by` is empty when no staff member is
 * named.
 */
export interface Sanction extends SanctionNotice {
  by: string;
  created: number;
  lifted?: boolean;
}

/** The oldest first. */
export const sanctionsOf = saved('sanctions', (_: Account): Sanction[] => []);

/**
 * Used when a kind that runs for days is imposed without a number of them.
 */
const USUAL_DAYS = 7;

/**
 * Without an end it holds until lifted. The end itself no longer counts: a sanction until 1000
 * holds at 999 and not at 1000.
 */
const holds = ({ lifted, until }: Sanction, now: number): boolean => !lifted && (!until || until > now);

/** The sanctions of these kinds that are in force, the one that lasts longest first. */
export const inForce = (product: Product, account: Account, ...kinds: string[]): Sanction[] =>
  sanctionsOf(account)
    .filter((sanction) => kinds.includes(sanction.kind) && holds(sanction, product.clock.now()))
    .sort((a, b) => (b.until ?? Number.MAX_VALUE) - (a.until ?? Number.MAX_VALUE));

/** Applies a sanction without checking anybody's rights. */
export function impose(product: Product, account: Account, kind: string, reason: string, days = USUAL_DAYS, by = '') {
  const created = product.clock.now();
  // Kinds that do not run for days get no end, whatever `days` says.
  const lasts = DIRECT_SANCTIONS.some(({ id, withDays }) => id === kind && withDays);
  const sanction: Sanction = { id: nextId(product, 'sanction'), kind, reason, acked: false, by, created };
  if (lasts) sanction.until = created + days * DAY;
  sanctionsOf(account).push(sanction);
  return sanction;
}

/**
 * Suspending and banning need permissions of their own; the other kinds, such as `sem_links`, go
 * with silencing.
 */
const permissionFor = (kind: string): StaffPermission =>
  kind === 'suspender' || kind === 'banir' ? kind : 'silenciar';

/** Nobody acts on themselves, on their equals or on the network's own accounts. */
export function requireAbove(product: Product, by: string, { userId }: Account): void {
  // An account without a role is absent from the staff map, so the rank is asked for `undefined`.
  const rank = (id: string) => staffRank(staffOf(product).get(id));
  if (isService(product, userId) || rank(userId) >= rank(by))
    throw new Refusal(403, 'esta conta está fora do seu alcance');
}

/** Applies a sanction in a staff member's name, or refuses to. */
export function sanction(product: Product, by: string, account: Account, kind: string, why: string, days?: number) {
  // Rights come first, so somebody without them is refused before the input is judged. Nothing is
  // audited here: the callers do it, each under its own action name.
  requireStaff(product, by, permissionFor(kind));
  requireAbove(product, by, account);
  const error = directSanctionError(kind, why, days);
  if (error) throw new Refusal(400, error);
  return impose(product, account, kind, why.trim(), days, by);
}

/**
 * Marks the stored record and writes the audit entry itself, unlike `sanction`. It does not ask
 * whether the sanction still holds, which is up to the caller.
 */
export function lift(product: Product, by: string, account: Account, lifted: Sanction, reason: string): void {
  requireStaff(product, by, permissionFor(lifted.kind));
  requireAbove(product, by, account);
  lifted.lifted = true;
  audit(product, by, lifted.kind === 'banir' ? 'desbanir-da-rede' : `levantar-${lifted.kind}`, account.userId, reason);
}

/**
 * A silence counts just for writing, so somebody silenced can still join.
 */
export const sanctioned: Check = (product, { act, userId }) => barred(product, userId, act === 'write');

/** Why the account may not join or invite anywhere, nor write if it `speaks`: its age, or a sanction. */
export function barred(product: Product, userId: string, speaks: boolean): string | undefined {
  const account = product.accounts.get(userId);
  // An unknown account is not held back here.
  if (!account) return;
  if (ageOf(account, product.clock.now()).band === 'under13') return 'O Vorla é para quem tem 13 anos ou mais.';
  // The gravest reason is told first: an account both banned and silenced hears of the ban.
  if (inForce(product, account, 'banir').length) return 'sua conta foi banida da rede';
  if (inForce(product, account, 'suspender').length) return 'sua conta está suspensa';
  if (speaks && inForce(product, account, 'silenciar').length) return 'você está silenciado pela equipe';
}

export function restrictionsOf(product: Product, account: Account): Restrictions {
  const all = inForce(product, account, 'sem_midia', 'sem_links');
  const has = (wanted: string) => all.some(({ kind }) => kind === wanted);
  // A reason shared by both kinds is told once. With links barred until day 3 and media until day
  // 5, both for `spam`, the result is `spam` until day 5, as the longest comes first.
  const reason = [...new Set(all.map((one) => one.reason))].join('; ');
  return { media: has('sem_midia'), links: has('sem_links'), reason, until: all[0]?.until };
}

/**
 * The sanctions in force, and silences that have ended, by which the account learns that it may write again. Who
 * imposed them is not told.
 */
const noticesOf = (product: Product, account: Account): SanctionNotice[] =>
  sanctionsOf(account).flatMap((one) => {
    const { id, kind, reason, until, acked } = one;
    if (holds(one, product.clock.now())) return { id, kind, reason, until, acked };
    // A silence that was lifted counts as ended too. It is held back while anything else still
    // keeps the account from writing, and goes out without `until`.
    return kind === 'silenciar' && !barred(product, account.userId, true) ? { id, kind, reason, acked } : [];
  });

/** Absent when the request names none; anything but a number is refused later. */
export const daysOf = (days: unknown): number | undefined => (days === undefined ? undefined : number(days));

/** Sanctions: the staff impose and lift them, and the accounts are told. */
export const sanctions = (product: Product): Hono<Env> =>
  new Hono<Env>()
    .get('/v1/me/restrictions', (c) => c.json(restrictionsOf(product, c.var.me)))
    .get('/v1/me/notices', (c) => c.json({ notices: noticesOf(product, c.var.me) }))
    .post('/v1/me/notices/:notice/ack', (c) => {
      // Searches the account's own sanctions, so the id of somebody else's is unknown here. The
      // parameter is text, hence the conversion.
      const notice = sanctionsOf(c.var.me).find(({ id }) => String(id) === c.req.param('notice'));
      if (!notice) throw new Refusal(404, 'aviso desconhecido');
      notice.acked = true;
      return c.json({});
    })

    .get('/v1/oper/users/:user/sanctions', async (c) => {
      requireStaff(product, c.var.me.userId, 'silenciar');
      const account = await knownAccount(product, c.req.param('user'));
      // Looking is recorded as well.
      audit(product, c.var.me.userId, 'ver-sancoes', account.userId);
      // A reversed copy: the stored list must stay oldest first.
      return c.json({ sanctions: sanctionsOf(account).toReversed() });
    })
    .post('/v1/oper/users/:user/sanctions', async (c) => {
      const by = c.var.me.userId;
      // The least permission that any kind needs; `sanction` asks again for the one that this kind
      // needs.
      requireStaff(product, by, 'silenciar');
      const account = await knownAccount(product, c.req.param('user'));
      const { kind, reason, days } = await body(c);
      if (!DIRECT_SANCTIONS.some(({ id }) => id === kind)) throw new Refusal(400, 'sanção desconhecida');
      const made = sanction(product, by, account, text(kind), text(reason), daysOf(days));
      audit(product, by, `sancao-${made.kind}`, account.userId, made.reason);
      return c.json(made);
    })
    .post('/v1/oper/sanctions/:sanction/lift', async (c) => {
      requireStaff(product, c.var.me.userId, 'silenciar');
      const reason = text((await body(c)).reason).trim();
      const error = directSanctionError('', reason);
      if (error) throw new Refusal(400, error);
      // The request gives no account, so all are searched.
      for (const account of product.accounts.values()) {
        const found = sanctionsOf(account).find(({ id }) => String(id) === c.req.param('sanction'));
        if (!found) continue;
        // A sanction that exists but cannot be lifted is a conflict, not an unknown one.
        if (!canLift(found, product.clock.now())) throw new Refusal(409, 'não há o que levantar nesta sanção');
        lift(product, c.var.me.userId, account, found, reason);
        return c.json(found);
      }
      throw new Refusal(404, 'sanção desconhecida');
    })
    .post('/v1/oper/users/:user/ban', async (c) => {
      const by = c.var.me.userId;
      requireStaff(product, by, 'banir');
      const account = await knownAccount(product, c.req.param('user'));
      const made = sanction(product, by, account, 'banir', text((await body(c)).reason));
      audit(product, by, 'banir-da-rede', account.userId, made.reason);
      return c.json(made);
    })
    .delete('/v1/oper/users/:user/ban', async (c) => {
      requireStaff(product, c.var.me.userId, 'banir');
      const account = await knownAccount(product, c.req.param('user'));
      const bans = inForce(product, account, 'banir');
      if (!bans.length) throw new Refusal(409, 'esta conta não está banida');
      // Bans are not merged when imposed, so several can hold at once; one left over would keep
      // the account out. Each gets its own audit entry.
      for (const ban of bans) lift(product, c.var.me.userId, account, ban, '');
      return c.json({});
    });
