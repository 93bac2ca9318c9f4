import { canEnterMinAge } from '../../../src/account/age';
import type { ApprovedEntry, FamilyRequest, FamilyRules, RequestInfo } from '../../../src/api/family';
import { MINUTE } from '../../../src/base/calendar';
import { number } from '../../../src/base/json';
import { CALL_EVENT, CHANNEL_EVENT } from '../../../src/session/eventTypes';
import type { Answer, Question } from '../../question';
import { ageOf } from '../account/age';
import type { Product } from '../product';
import { Refusal } from '../request';
import { nextId } from '../safety/ids';
import { APP_ACCOUNTS, isService } from '../services';
import { type Family, logAudit, note, supervised } from './family';
import { tellRequest } from './inbox';
import { lockOf } from './usage';

type Kind = FamilyRequest['kind'];

/** For each kind of attempt: the rule that blocks it, what an approval allows, and its name in the audit log. */
export const KINDS: Record<Kind, { rule: keyof FamilyRules; opens: ApprovedEntry['kind']; word: string }> = {
  friend: { rule: 'dm_approved_only', opens: 'contact', word: 'amizade' },
  dm: { rule: 'dm_approved_only', opens: 'contact', word: 'conversa' },
  call: { rule: 'calls_approved_only', opens: 'contact', word: 'chamada' },
  channel: { rule: 'channels_need_approval', opens: 'channel', word: 'canal' },
  bot: { rule: 'bots_approved_only', opens: 'bot', word: 'app ou bot' },
};

/** The channel that no family rule locks; only the staff can create it. */
export const HELP_CHANNEL = 'ajuda';

const ASKED = 'isso precisa da aprovação do seu responsável; o pedido já foi para ele';
/** A stranger doesn't learn that the account is a teenager's. */
const ASKED_BY_OTHER = 'uma conta aqui só fala com contatos aprovados; o seu pedido espera aprovação';

const isBot = (product: Product, id: string): boolean =>
  Object.keys(APP_ACCOUNTS).some((app) => product.userId(app) === id) ||
  !!product.accounts.get(id)?.modes.includes('B');

/** People who need no approval and whom no lock keeps away. */
const isClose = (product: Product, { user, guardians }: Family, id: string): boolean =>
  id === user || guardians.includes(id) || (isService(product, id) && !isBot(product, id));

/** What a request is about, as the activity list and the audit log name it. */
export const about = ({ kind, target, info }: Pick<FamilyRequest, 'kind' | 'target' | 'info'>) => ({
  activity: { detail: kind, target: (kind === 'bot' && info.name) || target, target_name: info.alias },
  audit: { detail: KINDS[kind].word, target: info.alias ? `#${info.alias}` : info.name || target },
});

const needsApproval = (product: Product, family: Family, kind: Kind, target: string): boolean =>
  !!family.rules[KINDS[kind].rule] &&
  !isClose(product, family, target) &&
  !family.approved.some((entry) => entry.target === target);

/**
 * Whether an attempt of, or at, this account needs a guardian's approval. If so, it becomes a pending request, or is
 * counted with the one that is pending already. Where it accepts an invitation, of the time `invitedAt`, only the first
 * try counts: apps accept by themselves, and retry while they are refused.
 */
export function holds(
  product: Product,
  user: string,
  kind: Kind,
  target: string,
  info: RequestInfo = {},
  invitedAt?: number,
): boolean {
  const family = supervised(product, user);
  if (!family || !needsApproval(product, family, kind, target)) return false;
  const asked = family.requests.filter((request) => request.target === target);
  const known = asked.find(({ status }) => !status);
  if (invitedAt !== undefined && (known || asked.some(({ created_at }) => created_at >= invitedAt))) return true;
  const { activity, audit } = about({ kind, target, info });
  note(product, family, { kind: 'blocked', ...activity });
  // Nobody has to decide about somebody whom the dependent has blocked.
  if (info.direction === 'in' && product.account(user).blocks.has(target)) return true;
  if (known) {
    known.attempts += 1;
    return true;
  }
  const id = nextId(product, 'familyRequest');
  const request: FamilyRequest = { id, kind, target, info, attempts: 1, created_at: product.clock.now() };
  family.requests.push(request);
  tellRequest(product, family, request);
  note(product, family, { kind: 'request', ...activity });
  logAudit(product, family, { actor: 'sistema', action: 'pedido', ...audit });
  return true;
}

type Contact = 'friend' | 'dm' | 'call';

/** Why `from` may not contact these people in this way. `invitedAt` is as in `holds`. */
type Reach = (product: Product, kind: Contact, from: string, people: string[], invitedAt?: number) => Answer;

function holdsContact(
  product: Product,
  kind: Contact,
  user: string,
  other: string,
  direction: 'in' | 'out',
  invitedAt?: number,
): boolean {
  const holdsAs = (as: Kind) => holds(product, user, as, other, { direction }, invitedAt);
  return user !== other && ((isBot(product, other) && holdsAs('bot')) || holdsAs(kind));
}

/** By the rules of `from` alone. Each of the people becomes a request at once. */
export const reachingOut: Reach = (product, kind, from, people, invitedAt) =>
  people.filter((other) => holdsContact(product, kind, from, other, 'out', invitedAt)).length ? ASKED : undefined;

/** By the rules of both sides. */
export const reaching: Reach = (product, kind, from, people, invitedAt) =>
  reachingOut(product, kind, from, people, invitedAt) ??
  (people.filter((other) => holdsContact(product, kind, other, from, 'in', invitedAt)).length
    ? ASKED_BY_OTHER
    : undefined);

/** Why the rest hours or the daily limit keep the account from these people; without `people`, from a channel. */
export function locked(product: Product, user: string, people?: string[]): Answer {
  const family = supervised(product, user);
  const now = product.clock.now();
  const reason = family && lockOf(family, now).reason;
  if (!reason || people?.every((id) => isClose(product, family, id))) return;
  const last = family.use.activity.at(-1);
  if (last?.kind !== 'lock' || now - last.at > MINUTE) note(product, family, { kind: 'lock' });
  return `${reason === 'rest' ? 'é horário de descanso' : 'o tempo de hoje acabou'}; só dá para falar com o seu responsável e no #ajuda`;
}

/** Why the account can't make a channel: no guardian can approve one that is not there yet. */
export const founding = (product: Product, user: string): Answer =>
  supervised(product, user)?.rules.channels_need_approval
    ? 'seu responsável aprova os canais em que você entra: peça para ele criar este'
    : undefined;

/** For routes: throws the gate's answer, if there is one, as a refusal. */
export function refuseHeld(answer: Answer): void {
  if (answer) throw new Refusal(403, answer);
}

export const usingApp = (product: Product, user: string, app: string, name: string): Answer =>
  holds(product, user, 'bot', app, { name }) ? ASKED : undefined;

const READERS = 'm.room.history_visibility';

const minAgeOf = ({ state }: Question): number => number(state(CHANNEL_EVENT).min_age, 13);

/** What the family's rules say to an event that nothing else refuses. */
export function familyGate(product: Product, question: Question): Answer {
  const { act, userId, roomId, invited, invitedAt, event, state } = question;
  // Accepting an invitation is no use of the time.
  const lockedFrom = (people?: string[]) => (invitedAt === undefined ? locked(product, userId, people) : undefined);
  const channel = product.channels.get(roomId);
  if (channel) {
    // An invitation counts as a message from one person to another, whatever room it is to.
    if (invited) return lockedFrom([invited]) ?? reaching(product, 'dm', userId, [invited]);
    if (channel.name === HELP_CHANNEL) return;
    const info = { alias: channel.name, min_age: minAgeOf(question) };
    return (
      lockedFrom() ?? (act === 'join' && holds(product, userId, 'channel', roomId, info, invitedAt) ? ASKED : undefined)
    );
  }

  // Every other room is a conversation, of however many.
  const people = [...question.members(), ...(invited ? [invited] : [])];
  const saysSomething = act === 'write' && event.state_key === undefined;
  // An empty room, or one that anybody may read, can have readers whom these rules never checked.
  const { history_visibility } = event.type === READERS && event.state_key === '' ? event.content : state(READERS);
  const isPublic = history_visibility === 'world_readable';
  if (act === 'write' && isPublic && supervised(product, userId)?.rules.dm_approved_only)
    return 'as regras da sua família não deixam escrever numa sala que qualquer pessoa lê';
  const lock = lockedFrom(saysSomething && (isPublic || people.length < 2) ? undefined : people);
  if (lock) return lock;
  if (invited)
    return reaching(product, 'dm', userId, [invited]) ?? (reaching(product, 'dm', invited, people) && ASKED_BY_OTHER);
  // A reason given on declining an invitation or leaving is no attempt to talk, so it makes no request.
  if (act === 'write' && event.type === 'm.room.member') {
    const shuns = (user: string, other: string) => {
      const family = supervised(product, user);
      return !!family && needsApproval(product, family, 'dm', other);
    };
    return people.some((other) => shuns(userId, other) || shuns(other, userId)) ? ASKED_BY_OTHER : undefined;
  }
  const call = event.type === CALL_EVENT ? reaching(product, 'call', userId, people) : undefined;
  return call ?? reaching(product, 'dm', userId, people, invitedAt);
}

/** Notes for the guardians that the dependent was refused in a channel above their age: once for each invitation. */
export function noteRefusal(product: Product, question: Question): void {
  const { act, userId, roomId, invitedAt = Number.POSITIVE_INFINITY } = question;
  const [family, channel] = [supervised(product, userId), product.channels.get(roomId)];
  if (!family || !channel || act !== 'join') return;
  if (family.use.activity.some(({ kind, target, at }) => kind === 'age' && target === roomId && at >= invitedAt))
    return;
  const { band, age } = ageOf(product.account(userId), product.clock.now());
  if (!canEnterMinAge(band, age, minAgeOf(question)))
    note(product, family, { kind: 'age', target: roomId, target_name: channel.name });
}
