import type { MemberEntry } from '../session/records';
import { HALF_OPERATOR, OPERATOR } from '../text/levels';
import { prefixMode } from '../text/modeTable';

export type MemberGrouping = 'status' | 'role';

export const MEMBER_GROUPINGS: readonly { value: MemberGrouping; label: string; hint: string }[] = [
  { value: 'status', label: 'Por status', hint: 'Online e Offline' },
  { value: 'role', label: 'Por cargo', hint: 'Founder, Admin, Op, Meio-op, Voz e Membros' },
];

export const memberGroupingOf = (stored: unknown): MemberGrouping => (stored === 'role' ? 'role' : 'status');

/** Storage key of a grouping that one device has chosen. Dormant: the account keeps the choice. */
export const MEMBERS_GROUP_KEY = 'bv.membersGroup';

/** What the groups read of a member; `service` marks an account of the network's services. */
export type GroupableMember = Pick<MemberEntry, 'id' | 'name' | 'presence' | 'power'> & { service?: boolean };

export interface MemberGroup<M> {
  key: string;
  label: string;
  /** The role's prefix, or empty. */
  symbol: string;
  members: M[];
}

const ROLE_GROUPS = [
  { mode: 'q', symbol: '~', label: 'Founder' },
  { mode: 'a', symbol: '&', label: 'Admin' },
  { mode: 'o', symbol: '@', label: 'Op' },
  { mode: 'h', symbol: '%', label: 'Meio-op' },
  { mode: 'v', symbol: '+', label: 'Voz' },
  { mode: '', symbol: '', label: 'Membros' },
];

export const isOffline = ({ presence }: GroupableMember): boolean => presence === 'offline';

const { compare } = new Intl.Collator('pt-BR', { sensitivity: 'base' });

/** Online members first, then by name. */
export const ordered = <M extends GroupableMember>(members: readonly M[]): M[] =>
  members.toSorted((a, b) => Number(isOffline(a)) - Number(isOffline(b)) || compare(a.name, b.name));

/** A list of one group, or of none when it has no members, to spread into the other groups. */
export const group = <M>(key: string, label: string, members: M[], symbol = ''): MemberGroup<M>[] =>
  members.length ? [{ key, label, symbol, members }] : [];

/** With `rolesAsOp`, everyone from half-operator up counts as an operator. */
export const viewPower = (power: number, rolesAsOp: boolean): number =>
  rolesAsOp && power >= HALF_OPERATOR ? OPERATOR : power;

/** Staff who are offline stand among the ordinary members. */
export const roleShown = <M extends GroupableMember>(member: M): M =>
  isOffline(member) && member.power !== 0 ? { ...member, power: 0 } : member;

const byRole = <M extends GroupableMember>(people: readonly M[]): MemberGroup<M>[] => {
  const shown = people.map(roleShown);
  return ROLE_GROUPS.flatMap(({ mode, symbol, label }) => {
    const members = shown.filter(({ power }) => prefixMode(power) === mode);
    return group(`role:${mode || 'member'}`, label, ordered(members), symbol);
  });
};

const byStatus = <M extends GroupableMember>(people: readonly M[]): MemberGroup<M>[] => [
  ...group(
    'online',
    'Online',
    people.filter((member) => !isOffline(member)),
  ),
  ...group('offline', 'Offline', people.filter(isOffline)),
];

/** A channel's members as its list shows them; the network's services come last. */
export const groupMembers = <M extends GroupableMember>(
  members: readonly M[],
  grouping: MemberGrouping,
  exclude?: ReadonlySet<string>,
  rolesAsOp = false,
): MemberGroup<M>[] => {
  const people = members.filter(({ service, id }) => !service && !exclude?.has(id));
  const shown = rolesAsOp ? people.map((member) => ({ ...member, power: viewPower(member.power, true) })) : people;
  const services = members.filter(({ service }) => service);
  return [
    ...(grouping === 'role' ? byRole(shown) : byStatus(shown)),
    ...group('services', 'Serviços', ordered(services)),
  ];
};
