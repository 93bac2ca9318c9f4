/*
 * Checks the permission catalogue, the defaults derived from it and the sum of what a member's
 * roles grant. Stored roles go through `effectivePermissions` for the union of grants and through
 * `highestLevel` for the rank, while `can` and `canMe` answer for a single permission. The totals
 * hang together: the category sizes add up to the 215 entries, so a new permission changes several
 * expectations at once.
 */
import { expect, it } from 'vitest';
import {
  can,
  canMe,
  DEFAULT_MATRIX,
  defaultPermissionsFor,
  effectivePermissions,
  highestLevel,
  nativeApiId,
  nativeKey,
  PERMISSIONS,
  permissionsByCategory,
} from './permissions';
import { role } from './permissions.testing';

const [BAN, DELETE, ADMIN] = ['moderacao.banir_membros', 'geral.excluir_canal', 'avancado.administrador'];

it('has an id, a label and a sentence of its own for every permission', () => {
  for (const field of ['id', 'label', 'description'] as const) {
    // A Set drops duplicates, so its size proves both that the values are unique and that the
    // catalogue has 215 entries.
    expect(new Set(PERMISSIONS.map((entry) => entry[field])).size).toBe(215);
  }
  for (const { id, description } of PERMISSIONS) {
    expect(id).toMatch(/^[a-z_]+\.[a-z_]+$/);
    // The first word must be capitalised and end in r, as Portuguese infinitives do, and the one
    // full stop closes the sentence.
    if (id !== ADMIN) expect(description).toMatch(/^\p{Lu}\p{Ll}*r,? [^.]+\.$/u);
  }
});

it('groups permissions by category', () => {
  const groups = permissionsByCategory();
  expect(groups.map(({ permissions }) => permissions.length).join()).toBe('15,11,10,30,23,19,23,10,19,9,9,11,7,8,6,5');
  expect(PERMISSIONS.filter(({ ownerOnly }) => ownerOnly)).toEqual(groups[0]!.permissions.slice(-2));
  expect(permissionsByCategory(PERMISSIONS.slice(-1)).map(({ category }) => category.id)).toEqual(['publicacoes']);
});

it('gives each native role its defaults, under both of its ids', () => {
  const counts = Object.entries(DEFAULT_MATRIX).map(([id, list]) => `${id} ${nativeApiId(id)} ${list.length}`);
  expect(counts).toEqual(['~ owner 215', '& admin 213', '@ op 141', '% halfop 80', '+ voice 51', '• member 40']);
  expect(defaultPermissionsFor('halfop')).toEqual(DEFAULT_MATRIX['%']);
  expect([nativeKey('x'), nativeApiId('x'), defaultPermissionsFor('x')]).toEqual(['x', 'x', []]);
});

/**
 * The stored op has level 70 and no permissions, unlike its native 50 and its defaults, so each
 * result shows which source was used.
 */
const roles = [
  role('owner', { builtin: true }),
  role('op', { builtin: true, level: 70 }),
  role('admin', { builtin: true, permissions: [ADMIN, DELETE] }),
  role('guarda', { level: 30, permissions: [BAN, DELETE, 'nova'] }),
];

// DELETE drops out of guarda's grants as owner-only, while the unknown 'nova' stays in the set. In
// the last row builtin entries given as custom ids grant nothing, yet their stored levels count:
// the highest of 0, 20 and 70 is 70.
it.each<[string, string | undefined, string[] | undefined, string[], number]>([
  ['the owner, whatever is stored', 'owner', [], DEFAULT_MATRIX['~'], 200],
  ['somebody without a role', undefined, undefined, DEFAULT_MATRIX['•'], 0],
  ['a native role that the channel emptied', '@', [], [], 50],
  ['a native role that the channel changed', '&', ['guarda'], [ADMIN, BAN, 'nova'], 100],
  ['a custom role beside the defaults', 'voice', ['sumiu', 'guarda'], [...DEFAULT_MATRIX['+'], BAN, 'nova'], 30],
  ['a native role among the custom ones', 'x', ['admin', 'op'], [], 70],
])('knows the permissions and the level of %s', (_, native, custom, permissions, level) => {
  expect(effectivePermissions({ roles }, native, custom)).toEqual(new Set(permissions));
  expect(highestLevel(roles, native, custom)).toBe(level);
});

it('allows only what is held and in the catalogue', () => {
  const asked = [BAN, 'nova', DELETE];
  // 'nova' fails because the catalogue lacks it, DELETE because it is owner-only, although guarda
  // lists both.
  expect(asked.map((id) => can(roles, '•', ['guarda'], id))).toEqual([true, false, false]);
  expect(asked.map((id) => canMe({ level: 200, permissions: [BAN, 'nova'] }, id))).toEqual([true, false, false]);
  expect(canMe(null, BAN)).toBe(false);
});
