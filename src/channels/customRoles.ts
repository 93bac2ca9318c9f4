// Dormant: checks and member groups for roles of a channel's own, which no screen offers yet.

import { letters } from '../base/strings';
import {
  type ChannelRole,
  defaultRoles,
  type EditorRights,
  MEMBER_ROLE_ID,
  NATIVE_INDICATORS,
  nativeKey,
  permissionDef,
  type Roles,
  roleListOf,
} from './permissions';

/**
 * Spread into single characters so that `includes` compares whole entries; on a plain string, ''
 * or a run such as "!#" would count as found.
 */
export const CUSTOM_INDICATORS: readonly string[] = [...'!#$^*=?<>|:;,./-'];
export const MAX_CUSTOM_ROLES = 25;
export const ROLE_NAME_MAX = 24;
export const CUSTOM_LEVEL_MIN = 1;
export const CUSTOM_LEVEL_MAX = 99;

export interface RoleCheck {
  ok: boolean;
  errors: string[];
}

/**
 * Keeps the order of the checks and drops repeats. An empty string would still count as an error,
 * so a condition must give false or undefined when it doesn't apply; that is why `validateRole`
 * writes `!!id`.
 */
function checkOf(found: (string | false | undefined)[]): RoleCheck {
  const errors = [...new Set(found.filter((error) => typeof error === 'string'))];
  return { ok: errors.length === 0, errors };
}

/**
 * Strict: two roles of equal level can't manage one another.
 */
export const canManageRole = (role: { level: number }, manager: { level: number }): boolean =>
  role.level < manager.level;

/**
 * Gives the first problem found. The length comes first, so a missing indicator, passed as '', is
 * reported as a wrong length and not as a character outside the list.
 */
function indicatorError(indicator: string, roleList: readonly ChannelRole[], roleId?: string): string | undefined {
  if (letters(indicator) !== 1) return 'o indicador tem de ter 1 caractere';
  if (NATIVE_INDICATORS.includes(indicator)) return 'esse indicador é de um cargo nativo';
  if (!CUSTOM_INDICATORS.includes(indicator)) return `use um destes: ${CUSTOM_INDICATORS.join(' ')}`;
  // For a new role `roleId` is undefined, so the indicators of the whole list count as taken.
  if (roleList.some((role) => role.id !== roleId && role.indicator === indicator)) {
    return 'outro cargo já usa esse indicador';
  }
}

/** `roleId` is the role that is being edited, which may keep its indicator. */
export const validateIndicator = (
  indicator: string | undefined,
  roleList: readonly ChannelRole[],
  roleId?: string,
): RoleCheck => checkOf([indicatorError(indicator ?? '', roleList, roleId)]);

/**
 * An `ownerOnly` permission is refused before the editor's own rights are looked at, so holding it
 * doesn't help.
 */
function grantError(id: string, editor: EditorRights): string | undefined {
  const entry = permissionDef(id);
  if (!entry) return `permissão desconhecida: ${id}`;
  if (entry.ownerOnly) return `${entry.label} não se delega`;
  if (!editor.permissions.includes(id)) return `você não pode conceder "${entry.label}", pois não a tem`;
}

/** All validation errors of a custom role. A new one has no id yet. */
export function validateRole(
  proposed: Partial<ChannelRole> & Pick<ChannelRole, 'level'>,
  roleList: readonly ChannelRole[],
  editor: EditorRights,
): RoleCheck {
  const { id, name, indicator, level, permissions = [] } = proposed;
  // Trimmed first, so a name of spaces has length 0 and is refused.
  const nameLength = letters(name?.trim() ?? '');
  // `isInteger` also refuses NaN and fractions such as 1.5, which could pass the two comparisons
  // or confuse them.
  const isLevel = Number.isInteger(level) && level >= CUSTOM_LEVEL_MIN && level <= CUSTOM_LEVEL_MAX;
  const stored = roleList.find((role) => role.id === id);
  // Built-in roles don't use up the limit, and a full channel can still edit the roles it has,
  // since the check below applies without an id.
  const isFull = roleList.filter(({ builtin }) => !builtin).length >= MAX_CUSTOM_ROLES;
  // The checks don't stop at the first failure. An editor of level 50 may give at most 49 and may
  // touch a stored role of at most 49; testing the new level alone would let a role of level 80 be
  // lowered to 10.
  return checkOf([
    (nameLength < 1 || nameLength > ROLE_NAME_MAX) && `o nome tem de ter de 1 a ${ROLE_NAME_MAX} caracteres`,
    !isLevel && `o nível vai de ${CUSTOM_LEVEL_MIN} a ${CUSTOM_LEVEL_MAX}`,
    indicatorError(indicator ?? '', roleList, id),
    !!id && !stored && 'cargo não encontrado',
    stored?.builtin && 'cargos nativos não se editam aqui',
    !id && isFull && `o canal aceita até ${MAX_CUSTOM_ROLES} cargos personalizados`,
    level >= editor.level && 'só dá para usar nível menor que o seu',
    stored && !canManageRole(stored, editor) && 'só edita cargo de nível menor que o seu',
    ...permissions.map((permission) => grantError(permission, editor)),
  ]);
}

export interface CustomRoleHolder {
  nativeRoleId?: string;
  customRoleIds?: readonly string[];
}

export interface RoleGroup<Member extends CustomRoleHolder = CustomRoleHolder> {
  /** The role's id; "other" for those without a separate role, "all" where nobody is set apart. */
  key: string;
  /**
   * Absent for the keys "other" and "all".
   */
  role?: ChannelRole;
  members: Member[];
}

/**
 * The lookup in `groupMembersByRole` passes custom ids through `nativeKey` too, so a custom role
 * is found there only if that leaves its id unchanged.
 */
const keyOf = ({ id, builtin }: ChannelRole): string => (builtin ? nativeKey(id) : id);

/**
 * A missing role ranks as -1, below a role of level 0.
 */
const highestFirst = (a?: ChannelRole, b?: ChannelRole): number => (b?.level ?? -1) - (a?.level ?? -1);

/** Groups members by the highest of their roles that the list sets apart (`separate`), the highest group first. */
export function groupMembersByRole<Member extends CustomRoleHolder>(
  members: readonly Member[],
  roles: Roles,
  separate = 'roles' in roles ? !!roles.separate_roles : true,
): RoleGroup<Member>[] {
  if (!separate) return members.length ? [{ key: 'all', members: [...members] }] : [];
  // Later entries replace earlier ones with the same key, so the channel's version of a native
  // role wins over the default.
  const known = new Map([...defaultRoles(), ...roleListOf(roles)].map((role) => [keyOf(role), role]));
  const groups = new Map<string, RoleGroup<Member>>();
  for (const member of members) {
    const held = [member.nativeRoleId ?? MEMBER_ROLE_ID, ...(member.customRoleIds ?? [])];
    // Unknown ids and roles that aren't `separate` drop out before sorting. With a separate role
    // of level 10 and another of level 50 that isn't, the member goes under the first. On equal
    // levels the native role wins, as it stands first and the sort is stable.
    const [role] = held
      .map((id) => known.get(nativeKey(id)))
      .filter((one) => one?.separate)
      .sort(highestFirst);
    const key = role ? keyOf(role) : 'other';
    if (!groups.has(key)) groups.set(key, { key, role, members: [] });
    groups.get(key)!.members.push(member);
  }
  // The group "other" has no role and so sinks to the end.
  return [...groups.values()].sort((a, b) => highestFirst(a.role, b.role));
}

export interface CustomRoleOption extends Pick<ChannelRole, 'id' | 'indicator' | 'level' | 'builtin'> {
  label: string;
}

/** Every role of the channel for a picker, whatever the rights of who looks. */
export function customRoleOptions(roles: Roles): CustomRoleOption[] {
  const list = roleListOf(roles);
  // `sort` reorders in place, so the channel's list is copied first.
  return (list.length ? [...list] : defaultRoles())
    .sort(highestFirst)
    .map(({ id, name, indicator, level, builtin }) => ({
      id,
      label: `${indicator} ${name}`,
      indicator,
      level,
      builtin,
    }));
}
