/*
 * Carries out what a guardian decides about a dependent: changing the rules, answering requests
 * and taking approvals back. The routes first get the family through `familyFor`, then change it
 * in place and leave a note and an audit entry. Steps that ask the homeserver come before the
 * change they belong to, so a failure there leaves the family as it was and the guardian can try
 * again. Answers to requests queue up per family, because such a step gives another answer time to
 * slip in.
 */
import { Hono } from 'hono';
import type { FamilyRequest, FamilyRules } from '../../../src/api/family';
import { path } from '../../../src/api/operation';
import { DAY_MINUTES } from '../../../src/base/calendar';
import { keptWith } from '../../../src/base/keptWith';
import { queue } from '../../../src/base/promises';
import { APPROVAL_SWITCHES } from '../../../src/safety/familyRules';
import { fmtMinutes } from '../../../src/safety/familyTexts';
import { asChanserv, channelState, peopleIn } from '../channels/channelRooms';
import { askFriendship, unfriend } from '../people/people';
import type { Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { type Family, familiesOf, familyFor, logAudit, note, supervised } from './family';
import { about, KINDS } from './gate';
import { tellDecision, tellRemoval } from './inbox';

/** Words a rule's new value for the audit log; false for an invalid value. */
type Told = (value: unknown) => string | false;

/**
 * These makers return one function that both validates and words a value, so a rule can't be
 * accepted without a text for the audit log.
 */
const onOrOff =
  (label: string): Told =>
  (value) =>
    typeof value === 'boolean' && `${label.toLowerCase()}: ${value ? 'sim' : 'não'}`;

/**
 * Takes 00:00 to 23:59 with two digits each: '24:00' and '7:30' are invalid.
 */
const timeOfDay =
  (label: string): Told =>
  (value) =>
    typeof value === 'string' && /^([01]\d|2[0-3]):[0-5]\d$/.test(value) && `${label} às ${value}`;

/**
 * Whole minutes up to a full day. 0 is valid and lifts the limit, which is why it gets a text of
 * its own: the result has to be truthy to count as valid.
 */
const limit: Told = (value) =>
  typeof value === 'number' &&
  Number.isInteger(value) &&
  value >= 0 &&
  value <= DAY_MINUTES &&
  (value ? `limite diário de ${fmtMinutes(value)}` : 'sem limite diário');

/**
 * A map, so that a patch with a key such as `constructor` finds no rule, where a plain object
 * would find an inherited one.
 */
const RULES = new Map<string, Told>([
  ...APPROVAL_SWITCHES.map(({ key, label }): [string, Told] => [key, onOrOff(label)]),
  ['daily_limit_min', limit],
  ['rest_on', onOrOff('horário de descanso')],
  ['rest_start', timeOfDay('descanso começa')],
  ['rest_end', timeOfDay('descanso termina')],
]);

/** Applies the patch atomically: one invalid value refuses all of it. */
export function changeRules(product: Product, family: Family, by: string, patch: object): void {
  // Every entry is tried before anything is stored. An unknown rule gives undefined and fails like
  // an invalid value.
  if (!Object.entries(patch).every(([rule, value]) => RULES.get(rule)?.(value)))
    throw new Refusal(400, 'regra inválida');
  // Values that are already in force drop out. If none is left, version, notes and audit log stay
  // untouched.
  const changes = Object.entries(patch).filter(([rule, value]) => family.rules[rule as keyof FamilyRules] !== value);
  if (!changes.length) return;
  Object.assign(family.rules, patch);
  family.version += 1;
  note(product, family, { kind: 'rules' });
  // A patch of `rest_on: true` and `rest_start: '21:30'` reads "horário de descanso: sim; descanso
  // começa às 21:30".
  const detail = changes.map(([rule, value]) => RULES.get(rule)?.(value)).join('; ');
  logAudit(product, family, { actor: by, action: 'regras', detail });
}

/**
 * Has no await, so nothing comes between the test of `status` and its setting.
 */
export function decide(product: Product, family: Family, by: string, request: FamilyRequest, approve: boolean): void {
  // A request has no status until it is decided, and the first decision stands.
  if (request.status) throw new Refusal(409, 'este pedido já foi decidido');
  const at = product.clock.now();
  const { kind, target, info } = request;
  const status = approve ? 'approved' : 'denied';
  const { activity, audit } = about(request);
  Object.assign(request, { status, decided_at: at, decided_by: by });
  note(product, family, { kind: status, ...activity });
  logAudit(product, family, { actor: by, action: approve ? 'aprovar' : 'recusar', ...audit });
  tellDecision(product, family, request, { at, kind: status, ...activity });
  if (!approve) return;
  // The approval is stored under the kind that the request opens, not its own: a 'friend' request
  // leaves a 'contact'.
  family.approved.push({ kind: KINDS[kind].opens, target, name: info.alias ?? info.name, at, by });
  if (kind !== 'friend') return;
  // The request goes on to whom it was meant for, who may still say no.
  const [dependent, other] = [product.account(family.user), product.account(target)];
  // 'in' means that the other person had asked the dependent, so they are again the one who asks.
  if (info.direction === 'in') askFriendship(product, other, dependent);
  else askFriendship(product, dependent, other);
}

/** Withdraws the dependent's invitation to a channel. In a conversation the network has no account that could. */
async function withdrawInvitation(product: Product, user: string, channel: string): Promise<void> {
  // Only a pending invitation is withdrawn. Somebody who has joined already stays in the channel.
  const { membership } = await channelState(product, channel, 'm.room.member', user);
  if (membership === 'invite') await asChanserv(product, 'POST', path`/rooms/${channel}/kick`, { user_id: user });
}

/** Both parents may answer a request at once. */
const turnsOf = keptWith((_: Family) => queue());

/** What only a guardian does. */
export const decisions = (product: Product): Hono<Env> =>
  new Hono<Env>()
    .put('/v1/family/dependents/:user/rules', async (c) => {
      // Read before the family is looked up, so no wait separates finding the family from changing
      // it.
      const patch = await body(c);
      const family = familyFor(product, c.var.me.userId, c.req.param('user'), 'decide');
      changeRules(product, family, c.var.me.userId, patch);
      return c.json(family.rules);
    })
    .post('/v1/family/requests/:request/:decision{approve|deny}', async (c) => {
      const { userId } = c.var.me;
      const isIt = ({ id }: FamilyRequest) => String(id) === c.req.param('request');
      // The address names no dependent, so the request's id is sought in all families. Ids are
      // compared as strings, since that is how the address gives them.
      const owner = [...familiesOf(product).values()].find(({ requests }) => requests.some(isIt));
      const family = familyFor(product, userId, owner?.user ?? '', 'decide');
      const request = family.requests.find(isIt)!;
      const approve = c.req.param('decision') === 'approve';
      // The second parent's answer waits for the first to finish and then meets the 409 in
      // `decide`. Side by side, both would see an open request while the withdrawal is under way.
      await turnsOf(family)(async () => {
        // Before the decision, which is final: the homeserver may fail.
        if (!approve && !request.status && request.kind === 'channel')
          await withdrawInvitation(product, family.user, request.target);
        decide(product, family, userId, request, approve);
      });
      return c.json({});
    })
    .delete('/v1/family/dependents/:user/approved/:kind/:target', async (c) => {
      const { userId } = c.var.me;
      const { user, kind, target } = c.req.param();
      const family = familyFor(product, userId, user, 'decide');
      const entry = family.approved.find((one) => one.kind === kind && one.target === target);
      if (!entry) throw new Refusal(404, 'isto já não está nos aprovados');

      // Revokes what the approval had allowed, as long as its rule is in force.
      const { dm_approved_only, channels_need_approval, bots_approved_only }: Partial<FamilyRules> =
        supervised(product, user)?.rules ?? {};
      // For somebody no longer supervised the rules are empty, so this and the next two steps do
      // nothing and only the entry goes. The kick is skipped for who has already left.
      if (kind === 'channel' && channels_need_approval && (await peopleIn(product, target)).includes(user))
        await asChanserv(product, 'POST', path`/rooms/${target}/kick`, { user_id: user });
      if (kind === 'contact' && dm_approved_only) unfriend(product, product.account(user), target);
      // A target with '@' is a user ID, not an app that could be switched off.
      if (kind === 'bot' && bots_approved_only && !target.startsWith('@'))
        product.account(user).apps.set(target, false);

      // After the kick, so a homeserver failure keeps the entry. The list is read afresh here,
      // which preserves an approval added in the meantime.
      family.approved = family.approved.filter((one) => one !== entry);
      const channel = kind === 'channel' ? entry.name : undefined;
      // A channel is named with '#', others by their name, and what has no name by its id.
      const named = channel ? `#${channel}` : (entry.name ?? target);
      const removal = { at: product.clock.now(), kind: 'removed', target: named, target_name: channel };
      note(product, family, removal);
      tellRemoval(product, family, removal);
      logAudit(product, family, { actor: userId, action: 'remover_aprovado', target: named });
      return c.json({});
    });
