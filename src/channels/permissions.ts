// Dormant: what each role of a channel may do, for custom roles, which no screen offers yet.

import {
  type NativeIndicator,
  PERMISSION_CATALOG,
  type PermissionCategory,
  type PermissionEntry,
} from './permissionCatalog';

/** One role of a channel, as the product API describes it. */
export interface ChannelRole {
  /** For a native role its indicator ("@") or the API's word for it ("op"); both are accepted everywhere. */
  id: string;
  name: string;
  indicator: string;
  level: number;
  /** Its people are a group of their own in the member list. */
  separate: boolean;
  /** For a native role these override its defaults, also when the list is empty. */
  permissions: readonly string[];
  builtin: boolean;
  color?: string;
}

export interface RolesConfig {
  roles: readonly ChannelRole[];
  /** Whether the member list is grouped by role. */
  separate_roles?: boolean;
}

export type Roles = RolesConfig | readonly ChannelRole[];

/** The level and permissions of the person who edits the roles. */
export interface EditorRights {
  level: number;
  permissions: readonly string[];
}

export const roleListOf = (roles: Roles): readonly ChannelRole[] => ('roles' in roles ? roles.roles : roles);

export const { permissions: PERMISSIONS, categories: PERMISSION_CATEGORIES } = PERMISSION_CATALOG;

const ENTRIES = new Map(PERMISSIONS.map((entry) => [entry.id, entry]));

export const permissionDef = (id: string): PermissionEntry | undefined => ENTRIES.get(id);

export const isKnownPermission = (id: string): boolean => ENTRIES.has(id);

/** Leaves out empty categories. */
export const permissionsByCategory = (
  permissions = PERMISSIONS,
  categories = PERMISSION_CATEGORIES,
): { category: PermissionCategory; permissions: PermissionEntry[] }[] =>
  categories
    .map((category) => ({ category, permissions: permissions.filter((entry) => entry.category === category.id) }))
    .filter((group) => group.permissions.length > 0);

export const OWNER_ROLE_ID = '~';
export const MEMBER_ROLE_ID = '•';

/** From the highest down. */
export const NATIVE_ROLES = [
  { id: '~', name: 'Proprietário', indicator: '~', level: 200, separate: true },
  { id: '&', name: 'Administrador', indicator: '&', level: 100, separate: true },
  { id: '@', name: 'Operador', indicator: '@', level: 50, separate: true },
  { id: '%', name: 'Meio-operador', indicator: '%', level: 25, separate: true },
  { id: '+', name: 'Voz', indicator: '+', level: 10, separate: true },
  { id: '•', name: 'Membro', indicator: '•', level: 0, separate: false },
] as const;

export const NATIVE_INDICATORS: readonly string[] = NATIVE_ROLES.map(({ indicator }) => indicator);

const API_IDS = ['owner', 'admin', 'op', 'halfop', 'voice', 'member'];

/** "@" for "op"; any other text as it is. */
export const nativeKey = (id: string): string => NATIVE_INDICATORS[API_IDS.indexOf(id)] ?? id;

/** "op" for "@"; any other text as it is. */
export const nativeApiId = (id: string): string => API_IDS[NATIVE_INDICATORS.indexOf(id)] ?? id;

/** What a native role holds by default: its own permissions and those of all below it. */
export function defaultPermissionsFor(roleId: string): string[] {
  const place = NATIVE_INDICATORS.indexOf(nativeKey(roleId));
  const downwards = place < 0 ? [] : NATIVE_INDICATORS.slice(place);
  return PERMISSIONS.filter((entry) => downwards.includes(entry.default)).map(({ id }) => id);
}

export const DEFAULT_MATRIX = Object.fromEntries(
  NATIVE_INDICATORS.map((id) => [id, defaultPermissionsFor(id)]),
) as Record<NativeIndicator, string[]>;

export const defaultRoles = (): ChannelRole[] =>
  NATIVE_ROLES.map((role) => ({ ...role, permissions: defaultPermissionsFor(role.id), builtin: true }));

/** The union of what a member's roles grant: none takes anything away, and no permission implies another. */
export function effectivePermissions(
  roles: Roles,
  nativeRoleId = MEMBER_ROLE_ID,
  customRoleIds: readonly string[] = [],
): Set<string> {
  const key = nativeKey(nativeRoleId);
  if (key === OWNER_ROLE_ID) return new Set(ENTRIES.keys());
  const list = roleListOf(roles);
  const native = list.find(({ builtin, id }) => builtin && nativeKey(id) === key);
  const granted = [
    ...(native?.permissions ?? defaultPermissionsFor(key)),
    ...customRoleIds.flatMap((id) => list.find((role) => !role.builtin && role.id === id)?.permissions ?? []),
  ];
  return new Set(granted.filter((id) => !permissionDef(id)?.ownerOnly));
}

export const can = (
  roles: Roles,
  nativeRoleId: string | undefined,
  customRoleIds: readonly string[] | undefined,
  permission: string,
): boolean => isKnownPermission(permission) && effectivePermissions(roles, nativeRoleId, customRoleIds).has(permission);

/** Looks only at the list of granted permissions: unlike with `can`, the owner has nothing implicitly. */
export const canMe = (rights: EditorRights | null | undefined, permission: string): boolean =>
  !!rights && isKnownPermission(permission) && rights.permissions.includes(permission);

/** The level of the native role is fixed, whatever a channel has stored for it. */
export function highestLevel(
  roles: Roles,
  nativeRoleId = MEMBER_ROLE_ID,
  customRoleIds: readonly string[] = [],
): number {
  const levelIn = (list: readonly { id: string; level: number }[], id: string) =>
    list.find((role) => role.id === id)?.level ?? 0;
  return Math.max(
    levelIn(NATIVE_ROLES, nativeKey(nativeRoleId)),
    ...customRoleIds.map((id) => levelIn(roleListOf(roles), id)),
  );
}
