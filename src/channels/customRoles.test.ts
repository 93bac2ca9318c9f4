/*
 * Checks custom roles against one shared set: the native roles plus "guarda" at level 25 and
 * "chefe" at 50. Validation is done in the name of an operator at level 50, which puts "chefe"
 * just out of reach. The error lists are compared whole, so their order matters too. The rest
 * covers how members are grouped by role and how roles are offered for choice.
 */
import { expect, it } from 'vitest';
import { customRoleOptions, groupMembersByRole, validateIndicator, validateRole } from './customRoles';
import { type ChannelRole, DEFAULT_MATRIX, defaultRoles } from './permissions';
import { role } from './permissions.testing';

const roles = [
  ...defaultRoles(),
  role('guarda', { indicator: '#', level: 25 }),
  role('chefe', { indicator: '$', level: 50, separate: false }),
];
const operator = { level: 50, permissions: DEFAULT_MATRIX['@'] };

// "#" belongs to "guarda", so it is free only when that role itself is checked. An emoji counts as
// one character and fails for not being on the list, not for its length.
it.each<[string | undefined, string | undefined, string[]]>([
  ['!', undefined, []],
  ['#', 'guarda', []],
  ['#', undefined, ['outro cargo já usa esse indicador']],
  ['~', undefined, ['esse indicador é de um cargo nativo']],
  ['🎉', undefined, ['use um destes: ! # $ ^ * = ? < > | : ; , . / -']],
  ['!!', undefined, ['o indicador tem de ter 1 caractere']],
  [undefined, undefined, ['o indicador tem de ter 1 caractere']],
])('checks the indicator %s of role %s', (indicator, id, errors) => {
  expect(validateIndicator(indicator, roles, id)).toEqual({ ok: !errors.length, errors });
});

const NAME = 'o nome tem de ter de 1 a 24 caracteres';
const LEVEL = 'o nível vai de 1 a 99';
const ABOVE = 'só dá para usar nível menor que o seu';

// Names are trimmed and counted by character, so 24 emoji fit although they take 48 UTF-16 units.
// Level 49 is the highest that an operator at 50 can give, and an unknown permission sent twice is
// reported once.
it.each<[Partial<ChannelRole>, string[]]>([
  [{ name: ` ${'🎉'.repeat(24)} `, level: 49, permissions: ['moderacao.banir_membros'] }, []],
  [{ id: 'guarda', indicator: '#' }, []],
  [{ name: 'x'.repeat(25), level: 0 }, [NAME, LEVEL]],
  [{ name: ' ', level: 1.5, indicator: '#' }, [NAME, LEVEL, 'outro cargo já usa esse indicador']],
  [{ name: undefined, level: 100 }, [NAME, LEVEL, ABOVE]],
  [{ id: 'sumiu', level: 50 }, ['cargo não encontrado', ABOVE]],
  [{ id: '+' }, ['cargos nativos não se editam aqui']],
  [{ id: 'chefe' }, ['só edita cargo de nível menor que o seu']],
  [
    { permissions: ['nova', 'geral.excluir_canal', 'nova', 'geral.gerenciar_senha'] },
    [
      'permissão desconhecida: nova',
      'Excluir canal não se delega',
      'você não pode conceder "Gerenciar senha", pois não a tem',
    ],
  ],
])('checks a role with %j', (fields, errors) => {
  // Without an `id` in `fields` this is a new role; with one it is an edit of that role.
  const proposed = { name: 'Novo', indicator: '!', level: 20, ...fields };
  expect(validateRole(proposed, roles, operator)).toEqual({ ok: !errors.length, errors });
});

// The limit holds for new roles only: with 25 in place a new one is refused, but editing "r3"
// passes.
it('takes 25 custom roles, which can still be edited', () => {
  const errors = (count: number, id?: string) => {
    const custom = Array.from({ length: count }, (_, at) => role(`r${at}`, { indicator: '#' }));
    return validateRole({ ...role('novo'), id }, [...defaultRoles(), ...custom], operator).errors;
  };
  expect([errors(24), errors(25), errors(25, 'r3')]).toEqual([[], ['o canal aceita até 25 cargos personalizados'], []]);
});

/**
 * Native roles are given both by symbol and by name, and "sumiu" matches no role, so it must be
 * ignored.
 */
const members = [
  { name: 'ana', customRoleIds: ['chefe', 'sumiu'] },
  { name: 'bia', nativeRoleId: '+', customRoleIds: ['guarda'] },
  { name: 'caio', nativeRoleId: 'halfop', customRoleIds: ['guarda'] },
  { name: 'duda', nativeRoleId: 'op' },
  { name: 'eva' },
];
/**
 * Stored versions of native roles override the defaults: "op" loses its own group, and "voice" at
 * 60 rises above "%".
 */
const stored = [role('op', { builtin: true, level: 50, separate: false }), role('voice', { builtin: true, level: 60 })];

// A bare array groups by role unless told otherwise, while an object needs `separate_roles` or the
// argument, or else all fall into one group. In the first case bia is under "guarda", which at 25
// outranks "+", and ana under "other", since "chefe" isn't separate.
it.each<[Parameters<typeof groupMembersByRole>[1], boolean | undefined, string]>([
  [roles, undefined, '@: duda | guarda: bia | %: caio | other: ana,eva'],
  [{ roles: stored, separate_roles: true }, undefined, '+: bia | %: caio | other: ana,duda,eva'],
  [{ roles: [] }, true, '@: duda | %: caio | +: bia | other: ana,eva'],
  [{ roles }, undefined, 'all: ana,bia,caio,duda,eva'],
])('groups members by their highest separate role (%#)', (given, separate, expected) => {
  const groups = groupMembersByRole(members, given, separate);
  expect(groups.map((group) => `${group.key}: ${group.members.map(({ name }) => name)}`).join(' | ')).toBe(expected);
  expect(groupMembersByRole([], given, separate)).toEqual([]);
});

// Sorting the frozen copy in place would throw. "@" and "chefe" share level 50, and the native one
// comes first.
it('offers all roles from the highest down, and leaves the list as it is', () => {
  expect(
    customRoleOptions(Object.freeze([...roles]))
      .map(({ id }) => id)
      .join(' '),
  ).toBe('~ & @ chefe % guarda + •');
  // The native roles are offered even when the channel stores none.
  const labels = customRoleOptions({ roles: [] }).map(({ label }) => label);
  expect(labels.join()).toBe('~ Proprietário,& Administrador,@ Operador,% Meio-operador,+ Voz,• Membro');
});
