import { keptWith } from '../base/keptWith';
import { capital } from '../base/strings';
import type { MemberEntry } from '../session/records';
import { modeDef } from '../text/modeTable';
import { localpart } from '../text/nick';

/** The roles that staff can give. The founder's is not among them. */
export const GRANTABLE_ROLES = ['a', 'o', 'h', 'v'] as const;

export interface RoleOption {
  value: string;
  label: string;
}

/** "@ Operador" for "o". */
export const roleLabel = (letter: string): string => {
  const { symbol, name = '' } = modeDef(letter) ?? {};
  return symbol ? `${symbol} ${capital(name)}` : 'Sem cargo';
};

/** The roles below one's own; all of them for global operators and where `all` is set. */
export const roleOptions = (myPower: number, isOper: boolean, all = false): RoleOption[] =>
  GRANTABLE_ROLES.filter((letter) => all || isOper || (modeDef(letter)?.power ?? 0) < myPower).map((value) => ({
    value,
    label: roleLabel(value),
  }));

/** `powersLevel` is what the room asks for to change its power levels. */
export const canGiveRoles = (myPower: number, powersLevel: number, isOper: boolean): boolean =>
  isOper || myPower >= powersLevel;

/** Whether the user may not change this person's role. */
export const roleLocked = (
  holder: { owner: boolean; power: number },
  myPower: number,
  isOper: boolean,
  canGive: boolean,
): boolean => holder.owner || !canGive || (!isOper && holder.power >= myPower);

const handleOf = ({ id }: MemberEntry): string => localpart(id).toLowerCase();

/**
 * A prefix index over the members' handles and names, and one of whole names, memoized by list: a keystroke costs one
 * lookup.
 */
const indexOf = keptWith((members: readonly MemberEntry[]) => {
  const beginning = new Map<string, MemberEntry[]>();
  const named = new Map<string, MemberEntry[]>();
  const add = (index: typeof named, key: string, member: MemberEntry) => {
    const found = index.get(key);
    if (!found) index.set(key, [member]);
    else if (found.at(-1) !== member) found.push(member);
  };
  for (const member of members) {
    for (const name of new Set([handleOf(member), member.name.toLowerCase()])) {
      add(named, name, member);
      for (let end = 0; end <= name.length; end += 1) add(beginning, name.slice(0, end), member);
    }
  }
  return { beginning, named };
});

const queryOf = (typed: string): string =>
  typed
    .trim()
    .replace(/^[@~&%+]/, '')
    .toLowerCase();

const namedBy = (members: readonly MemberEntry[], query: string, myId: string): MemberEntry[] =>
  (indexOf(members).named.get(query) ?? []).filter(({ id }) => query && id !== myId);

/** Autocomplete: members whose handle or name begins with what was typed, and the first whose whole name it is. */
export const suggestMembers = (
  members: readonly MemberEntry[],
  typed: string,
  myId: string,
  max = 8,
): { suggest: MemberEntry[]; present?: MemberEntry } => {
  const query = queryOf(typed);
  const first = (indexOf(members).beginning.get(query) ?? []).slice(0, max + 1);
  return { suggest: first.filter(({ id }) => id !== myId).slice(0, max), present: namedBy(members, query, myId)[0] };
};

/**
 * Resolves who gets a role, or else the people to choose from. Names are not unique and anybody can copy one: a tapped
 * person wins, then a matching handle, and a text that still matches several people is `isUnclear`.
 */
export function roleReceiver(
  members: readonly MemberEntry[],
  typed: string,
  myId: string,
  tappedId?: string,
): { receiver?: MemberEntry; choices: MemberEntry[]; isUnclear?: boolean } {
  const query = queryOf(typed);
  const named = namedBy(members, query, myId);
  const handles = named.filter((member) => handleOf(member) === query);
  const meant = tappedId ? named.filter(({ id }) => id === tappedId) : handles.length ? handles : named;
  if (meant.length === 1) return { receiver: meant[0], choices: [] };
  if (meant.length) return { choices: meant, isUnclear: true };
  return { choices: typed.startsWith('@') ? suggestMembers(members, typed, myId).suggest : [] };
}

/** Adds the role to those that may use a feature, or takes it out. */
export const toggleRoleIn = (roles: readonly string[] | null | undefined, letter: string): string[] =>
  roles?.includes(letter) ? roles.filter((role) => role !== letter) : [...(roles ?? []), letter];
