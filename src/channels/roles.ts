import { capital } from '../base/strings';
import type { MemberEntry } from '../session/records';
import { modeDef } from '../text/modes';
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

/** Members whose handle or name begins with what was typed, and the one that it names in full. */
export const suggestMembers = (
  members: readonly MemberEntry[],
  typed: string,
  myId: string,
  max = 8,
): { suggest: MemberEntry[]; present?: MemberEntry } => {
  const query = typed
    .trim()
    .replace(/^[@~&%+]/, '')
    .toLowerCase();
  const others = members.filter(({ id }) => id !== myId);
  const named = (test: (name: string) => boolean) => (member: MemberEntry) =>
    test(localpart(member.id).toLowerCase()) || test(member.name.toLowerCase());
  return {
    suggest: others.filter(named((name) => name.startsWith(query))).slice(0, max),
    present: query ? others.find(named((name) => name === query)) : undefined,
  };
};

/** Adds the role to those that may use a feature, or takes it out. */
export const toggleRoleIn = (roles: readonly string[] = [], letter: string): string[] =>
  roles.includes(letter) ? roles.filter((role) => role !== letter) : [...roles, letter];
