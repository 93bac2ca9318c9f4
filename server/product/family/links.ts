/*
 * Serves the endpoints that tie a teenager's account to an adult's and untie them, and the home
 * view that both see. Linking takes three steps: one side creates a code, the other redeems it,
 * and the creator confirms, which is when `link` runs. The invites live in one saved map per
 * product, keyed by code, and a clock timer removes each at its expiry. The pair is checked both
 * at redeeming and at confirming, because ages, sanctions or links can change in between.
 */
import { randomInt } from 'node:crypto';
import { Hono } from 'hono';
import type { FamilyHome, FamilyInvite } from '../../../src/api/family';
import { DAY, MINUTE } from '../../../src/base/calendar';
import { text } from '../../../src/base/json';
import { familyCodeFromUrl } from '../../../src/safety/familyEntry';
import { localpart } from '../../../src/text/nick';
import { saved } from '../../saved';
import { ageOf } from '../account/age';
import { takeBack, tell } from '../notify/pushes';
import { befriend } from '../people/people';
import type { Account, Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { barred } from '../safety/sanctions';
import { type Family, familiesOf, familyFor, logAudit, newFamily, note, noUse, waiting } from './family';
import { forgetRequests, takeRequestBack } from './inbox';

const GUARDIANS_MAX = 2;
/**
 * Redeemed invites count too, since `ownInvites` returns both kinds. Redeeming isn't held to this
 * limit, but it can use up the room for creating new codes.
 */
const INVITES_MAX = 5;
/** Without characters that are easily confused, such as 0 and O. */
const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';
/**
 * After five failures within GUESSES_MS, further tries are refused before the code is looked up,
 * so even a right code has to wait.
 */
const GUESSES = 5;
const GUESSES_MS = 15 * MINUTE;

/**
 * `redeemed_at` is kept so that the audit entry written at confirming can carry the time of the
 * redeeming.
 */
const invitesOf = saved('family.invites', (_: Product) => new Map<string, FamilyInvite & { redeemed_at?: number }>());
/** For the rate limit: when the account tried codes that don't exist. */
const guessesOf = saved('family.guesses', (_: Account) => ({ times: [] as number[] }));

/**
 * Both sides own an invite once it is redeemed: whoever used the code can list it and cancel it
 * too, not just its creator.
 */
const ownInvites = (product: Product, { userId }: Account): FamilyInvite[] =>
  [...invitesOf(product).values()].filter(({ created_by, redeemed_by }) => [created_by, redeemed_by].includes(userId));

/**
 * The role follows from the age alone, not from existing links: an adult without any dependent is
 * a 'guardian' as well.
 */
function roleOf(product: Product, account: Account): FamilyHome['role'] {
  const { band } = ageOf(account, product.clock.now());
  return band === '18+' ? 'guardian' : band === '13-17' ? 'dependent' : 'none';
}

/**
 * An account that has no family yet passes, as `undefined` isn't GUARDIANS_MAX. The test for
 * equality is enough because `link` adds one guardian at a time, after this check.
 */
function requireRoom(product: Product, dependent: Account): void {
  if (familiesOf(product).get(dependent.userId)?.guardians.length === GUARDIANS_MAX)
    throw new Refusal(409, 'a conta já tem dois responsáveis');
}

/**
 * Rules are in force once there is a daily limit or any switch is on: a limit of 0 with `rest_on`
 * set to true counts. Without rules, a second guardian needn't be a friend of the first.
 */
const hasRules = ({ rules }: Family): boolean => rules.daily_limit_min > 0 || Object.values(rules).includes(true);

/** Tells which of the two is the guardian and which the dependent; refuses a pair that can't be linked. */
function pairOf(product: Product, ...two: [Account, Account]): [guardian: Account, dependent: Account] {
  // The order in which the accounts are given doesn't matter. Two adults leave the dependent
  // undefined and two teenagers the guardian, so both pairs are refused below.
  const [guardian, dependent] = ['guardian', 'dependent'].map((role) =>
    two.find((one) => roleOf(product, one) === role),
  );
  if (!guardian || !dependent) throw new Refusal(400, 'o vínculo é entre um adulto e uma conta de 13 a 17 anos');
  const family = familiesOf(product).get(dependent.userId);
  if (family?.guardians.includes(guardian.userId)) throw new Refusal(409, 'estas contas já estão ligadas');
  requireRoom(product, dependent);
  if (barred(product, guardian.userId, false))
    throw new Refusal(403, 'uma conta suspensa ou banida não pode ser responsável');
  // Else any adult whom the dependent picks, or makes up, would get past the rules and could switch them off.
  if (family && hasRules(family) && !family.guardians.some((first) => guardian.friends.has(first)))
    throw new Refusal(403, 'com regras em vigor, o segundo responsável precisa ser amigo do primeiro no Vorla');
  return [guardian, dependent];
}

/** They become friends too: only friends can open a conversation. */
export function link(product: Product, guardian: Account, dependent: Account): Family {
  // The first guardian creates the record; a second one joins the same object, so its rules, usage
  // and requests carry on.
  const family = familiesOf(product).get(dependent.userId) ?? newFamily(dependent.userId);
  familiesOf(product).set(dependent.userId, family);
  family.guardians.push(guardian.userId);
  // A guardian needs no approval.
  const settled = waiting(family).filter(({ target }) => target === guardian.userId);
  for (const request of settled) takeRequestBack(product, request);
  // What isn't in `settled` stays, since the history of decided requests is read from the same
  // list.
  family.requests = family.requests.filter((request) => !settled.includes(request));
  dependent.guardian = 'linked';
  if (!guardian.friends.has(dependent.userId)) befriend(guardian, dependent, product.clock.now());
  note(product, family, { kind: 'linked', target: guardian.userId });
  return family;
}

/** Normalizes a code that was typed, or pasted as a link. */
const codeOf = (typed: string): string => (familyCodeFromUrl(typed) || typed).toUpperCase().replace(/[\s-]/g, '');

/** Asks whoever made the code to confirm the one who used it. */
const noticeOf = (code: string): string => `vinculo-${code}`;

/**
 * Confirming, cancelling and expiry all end here. The notice goes with the invite, so that its
 * creator isn't asked to confirm a code that is gone.
 */
function forgetInvite(product: Product, code: string): void {
  invitesOf(product).delete(code);
  takeBack(product, noticeOf(code));
}

/** Links between guardians and dependents, and the invite codes that create them. */
export function links(product: Product): Hono<Env> {
  // Given as a callback, so that each call lists the invites that exist at that moment. Redeeming
  // doesn't extend `expires_at`: an invite that nobody confirms within a day of its creation goes
  // as well.
  product.clock.timers(() =>
    [...invitesOf(product).values()].map(({ code, expires_at: at }) => ({
      at,
      run: () => forgetInvite(product, code),
    })),
  );
  return new Hono<Env>()
    .get('/v1/family', (c) => {
      const { me } = c.var;
      const families = familiesOf(product);
      // The role comes from the age but the two lists come from the links, so neither can be
      // derived from the other.
      const home: FamilyHome = {
        role: roleOf(product, me),
        band: ageOf(me, product.clock.now()).band,
        dependents: [...families.values()]
          .filter(({ guardians }) => guardians.includes(me.userId))
          .map((family) => ({ user: family.user, pending: waiting(family).length })),
        guardians: families.get(me.userId)?.guardians.map((user) => ({ user })) ?? [],
        invites: ownInvites(product, me),
      };
      return c.json(home);
    })
    .post('/v1/family/invites', (c) => {
      const { me } = c.var;
      const role = roleOf(product, me);
      if (role === 'none') throw new Refusal(403, 'informe sua idade para usar a Família');
      // Spares the dependent a code that nobody could redeem. For a guardian this can't be checked
      // yet, as the dependent isn't known before the redeeming.
      if (role === 'dependent') requireRoom(product, me);
      if (ownInvites(product, me).length >= INVITES_MAX)
        throw new Refusal(429, 'você já tem códigos demais; cancele um');
      // 32 letters in 8 places make 2^40 codes. They hold neither lower case nor separators, which
      // is why `codeOf` may change the case and drop spaces and hyphens.
      const code = Array.from({ length: 8 }, () => LETTERS[randomInt(LETTERS.length)]).join('');
      const invite: FamilyInvite = {
        code,
        status: 'open',
        created_by: me.userId,
        expires_at: product.clock.now() + DAY,
      };
      invitesOf(product).set(code, invite);
      return c.json(invite);
    })
    .post('/v1/family/invites/redeem', async (c) => {
      const { me } = c.var;
      const code = codeOf(text((await body(c)).code));
      const now = product.clock.now();
      const guesses = guessesOf(me);
      // The window slides: a failure at 10:00 no longer counts at 10:15.
      guesses.times = guesses.times.filter((at) => at > now - GUESSES_MS);
      if (guesses.times.length >= GUESSES) throw new Refusal(429, 'tentativas demais; espere uns minutos');
      const invite = invitesOf(product).get(code);
      // A retry after a lost answer.
      if (invite?.redeemed_by === me.userId) return c.json({});
      // An unknown code and one that somebody else redeemed get the same answer, and both count as
      // a guess. The refusals further down don't count, as the code itself was right.
      if (invite?.status !== 'open') {
        guesses.times.push(now);
        throw new Refusal(404, 'código inválido, vencido ou já usado');
      }
      if (invite.created_by === me.userId) throw new Refusal(400, 'este código é seu: passe para a outra pessoa');
      // Called for its checks alone. It has to come before the invite is changed, or a refused
      // pair would use up the code.
      pairOf(product, me, product.account(invite.created_by));
      Object.assign(invite, { status: 'redeemed', redeemed_by: me.userId, redeemed_at: now });
      const title = `${localpart(me.userId)} usou o seu código`;
      const notice = { id: noticeOf(code), app_id: 'familia', title, at: now };
      tell(product, product.account(invite.created_by), { ...notice, body: 'Confirme em Você › Menu › Família.' });
      return c.json({});
    })
    .post('/v1/family/invites/:code/confirm', (c) => {
      const { me } = c.var;
      const invite = invitesOf(product).get(codeOf(c.req.param('code')));
      // Whoever redeemed the code can't confirm it: they get the same answer as for an unknown
      // one.
      if (invite?.created_by !== me.userId) throw new Refusal(404, 'este convite não existe mais');
      const { redeemed_by: other, redeemed_at: at = 0 } = invite;
      if (!other) throw new Refusal(409, 'ninguém usou este código ainda');
      // Either side may have made the code, so `pairOf` sorts out the roles again. If it refuses,
      // the invite stays until it expires or is cancelled.
      const family = link(product, ...pairOf(product, me, product.account(other)));
      forgetInvite(product, invite.code);
      // The redeeming happened earlier, so its entry carries that time and goes in before the
      // entry for the link.
      family.audit.push({ at, actor: other, action: 'convite_usado' });
      logAudit(product, family, { actor: me.userId, action: 'vinculo' });
      return c.json({});
    })
    .delete('/v1/family/invites/:code', (c) => {
      const code = codeOf(c.req.param('code'));
      if (!ownInvites(product, c.var.me).some((invite) => invite.code === code))
        throw new Refusal(404, 'este convite não existe mais');
      forgetInvite(product, code);
      return c.json({});
    })
    .delete('/v1/family/dependents/:user', (c) => {
      const { userId } = c.var.me;
      const family = familyFor(product, userId, c.req.param('user'), 'decide');
      forgetRequests(c.var.me, family);
      family.guardians = family.guardians.filter((guardian) => guardian !== userId);
      // The devices, times, activity and chat lines go even if the other guardian stays.
      family.use = noUse();
      logAudit(product, family, { actor: userId, action: 'desfazer_vinculo' });
      // With the last guardian the whole record goes, including rules, requests and audit log, so
      // a later `link` starts from `newFamily`.
      if (!family.guardians.length) {
        familiesOf(product).delete(family.user);
        product.account(family.user).guardian = undefined;
      }
      return c.json({});
    });
}
