import { clientOf } from './client';
import { del, get, list, path, post, put, type Request, request } from './operation';

const dep = (user: string): string => path`/v1/family/dependents/${user}`;

const operations = {
  home: () => get<FamilyHome>('/v1/family'),
  createInvite: () => post<FamilyInvite>('/v1/family/invites'),
  redeem: (code: string) => post('/v1/family/invites/redeem', { code: code.trim() }),
  confirm: (code: string) => post(path`/v1/family/invites/${code}/confirm`),
  cancelInvite: (code: string) => del(path`/v1/family/invites/${code}`),

  summary: (user: string) => get<DependentSummary>(dep(user)),
  activity: (user: string, range: ActivityRange = 'today') =>
    get<FamilyActivity>(`${dep(user)}/activity?range=${range}`),
  audit: (user: string) => get(`${dep(user)}/audit`, list<FamilyAuditEntry>('audit')),
  setRules: (user: string, patch: Partial<FamilyRules>) => put(`${dep(user)}/rules`, patch),
  removeApproved: (user: string, kind: ApprovedEntry['kind'], target: string) =>
    del(dep(user) + path`/approved/${kind}/${target}`),
  unlink: (user: string) => del(dep(user)),
  decide: (id: FamilyRequest['id'], approve: boolean) =>
    post(`/v1/family/requests/${id}/${approve ? 'approve' : 'deny'}`),

  beat: (body: UsageBeatRequest) => ({ ...post<UsageBeatAnswer>('/v1/me/usage', body), timeout: true }),
};

/** The client of the family center and of the usage heartbeat. */
export class FamilyApi extends clientOf(operations) {
  call(method: Request['method'], address: string, body?: unknown): Promise<unknown> {
    return this.send(request(method, address, body));
  }

  protected override unreachable(failure: Error): Error {
    return failure;
  }
}

export interface FamilyHome {
  role: 'guardian' | 'dependent' | 'none';
  band: string;
  /** `pending` counts the requests that wait for a decision. */
  dependents: { user: string; pending: number }[];
  guardians: { user: string }[];
  invites: FamilyInvite[];
}

export interface FamilyInvite {
  code: string;
  /** Once it is redeemed, its creator has to confirm. */
  status: 'open' | 'redeemed';
  created_by: string;
  redeemed_by?: string;
  expires_at: number;
}

export interface DependentSummary {
  user: string;
  /** "15 anos" */
  age?: string;
  guardians: string[];
  /** False from the 18th birthday on. */
  active: boolean;
  today: { used_min: number; limit_min: number; lock: UsageLock };
  rules: FamilyRules;
  devices: FamilyDevice[];
  requests: FamilyRequest[];
  approved: ApprovedEntry[];
  history: FamilyRequest[];
  week: UsageDay[];
  blocked_24h: number;
}

export interface FamilyRules {
  dm_approved_only: boolean;
  calls_approved_only: boolean;
  channels_need_approval: boolean;
  bots_approved_only: boolean;
  /** Over all devices; 0 for none. */
  daily_limit_min: number;
  rest_on: boolean;
  /** "22:00" */
  rest_start: string;
  rest_end: string;
}

export interface FamilyRequest {
  id: number;
  kind: 'friend' | 'dm' | 'call' | 'channel' | 'bot';
  target: string;
  attempts: number;
  created_at: number;
  info: RequestInfo;
  /** Only on a decided request: "approved", or anything else for a refusal. */
  status?: string;
  decided_at?: number;
  decided_by?: string;
}

/** What the server knows of the other side. The lists of names may be shorter than their counts. */
export interface RequestInfo {
  /** "in" when the other side asked. */
  direction?: string;
  alias?: string;
  name?: string;
  min_age?: number;
  band?: string;
  verified?: boolean;
  since?: number;
  mutual_friends?: number;
  mutual_names?: string[];
  common_channels?: number;
  common_names?: string[];
  sanctions?: number;
  reports_open?: number;
}

export interface ApprovedEntry {
  kind: 'contact' | 'channel' | 'bot';
  target: string;
  name?: string;
  at: number;
  by: string;
}

export interface FamilyDevice {
  device: string;
  label?: string;
  online: boolean;
  /** Its last heartbeat knew the latest version of the rules. */
  applied: boolean;
  last_seen: number;
  today_min: number;
}

export interface UsageDay {
  /** "2026-03-01" */
  day: string;
  min: number;
}

export type ActivityRange = 'today' | 'yesterday' | 'week';

export interface FamilyActivity {
  used_min: number;
  blocked: number;
  timeline: ActivityEntry[];
  rooms: RoomUsage[];
}

export interface ActivityEntry {
  at: number;
  kind: string;
  detail?: string;
  target?: string;
  /** A channel's, without "#". */
  target_name?: string;
}

export interface RoomUsage {
  /** Empty for the time outside of channels. */
  room: string;
  name?: string;
  min: number;
}

export interface FamilyAuditEntry {
  at: number;
  /** A user id, or "sistema". */
  actor: string;
  action: string;
  target?: string;
  detail?: string;
}

export interface UsageLock {
  /** "rest" or "limit"; empty when nothing locks. */
  reason?: string;
  /** Shows in place of the app's own text. */
  msg?: string;
}

export interface UsageBeatRequest {
  room?: string;
  label: string;
  rules_version?: number;
}

export interface UsageBeatAnswer {
  /** Whether the account is supervised. */
  tracked: boolean;
  lock?: UsageLock;
  /** Seconds until the next heartbeat. */
  next_s?: number;
  rules_version?: number;
}
