import type {
  ActivityEntry,
  ApprovedEntry,
  FamilyAuditEntry,
  FamilyRequest,
  FamilyRules,
} from '../../../src/api/family';
import { DAY } from '../../../src/base/calendar';
import type { SupervisedLine } from '../../../src/safety/supervisedTalks';
import { saved } from '../../saved';
import { ageOf } from '../account/age';
import type { Product } from '../product';
import { Refusal } from '../request';

/** All that is kept about one dependent, for as long as a guardian is linked. Lists have the oldest first. */
export interface Family {
  user: string;
  guardians: string[];
  rules: FamilyRules;
  /** Incremented with each change of the rules, so that a device with stale ones is noticed. */
  version: number;
  /** Pending while they have no status. */
  requests: FamilyRequest[];
  approved: ApprovedEntry[];
  audit: FamilyAuditEntry[];
  use: Use;
}

/** Usage data, which is erased when a guardian is unlinked. */
export interface Use {
  devices: Map<string, Device>;
  times: { day: string; device: string; room: string; ms: number }[];
  activity: ActivityEntry[];
  /** Chat lines from partner networks. */
  lines: (SupervisedLine & { rede: string })[];
  /** What locked the account at the last heartbeat. */
  lock: string;
}

export interface Device {
  label: string;
  /** Time, channel and version of the rules at its last heartbeat. */
  at: number;
  room: string;
  version: number;
}

export const noUse = (): Use => ({ devices: new Map(), times: [], activity: [], lines: [], lock: '' });

/** By the dependent's user id. */
export const familiesOf = saved('families', (_: Product) => new Map<string, Family>());

export const newFamily = (user: string): Family => ({
  user,
  guardians: [],
  rules: {
    dm_approved_only: false,
    calls_approved_only: false,
    channels_need_approval: false,
    bots_approved_only: false,
    daily_limit_min: 0,
    rest_on: false,
    rest_start: '22:00',
    rest_end: '07:00',
  },
  version: 1,
  requests: [],
  approved: [],
  audit: [],
  use: noUse(),
});

/** The family whose rules hold for this account: they end at 18. */
export function supervised(product: Product, userId: string): Family | undefined {
  const family = familiesOf(product).get(userId);
  return family && ageOf(product.account(userId), product.clock.now()).band === '13-17' ? family : undefined;
}

/** The family as one of its people may see it, or as a guardian may change it. Others don't learn that it exists. */
export function familyFor(product: Product, me: string, user: string, to: 'read' | 'decide'): Family {
  const family = familiesOf(product).get(user);
  if (family?.guardians.includes(me)) return family;
  if (!family || me !== user) throw new Refusal(403, 'você não é responsável por esta conta');
  if (to === 'decide') throw new Refusal(403, 'só o responsável pode fazer isso');
  return family;
}

export const waiting = ({ requests }: Family): FamilyRequest[] => requests.filter(({ status }) => !status);

/** Use and activity are shown for a week. */
export const KEPT_MS = 8 * DAY;
const ACTIVITY_MAX = 2000;

export function note(product: Product, { use }: Family, entry: Omit<ActivityEntry, 'at'>): void {
  const at = product.clock.now();
  use.activity = [...use.activity.filter((old) => old.at > at - KEPT_MS).slice(-ACTIVITY_MAX), { ...entry, at }];
}

export function logAudit(product: Product, family: Family, entry: Omit<FamilyAuditEntry, 'at'>): void {
  family.audit.push({ ...entry, at: product.clock.now() });
}
