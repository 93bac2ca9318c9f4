/*
 * Checks how a channel's members are split into labelled groups, by status or by role, and the
 * side panel helpers built on that grouping. `member` builds a person and `shown` flattens groups
 * to strings, so one expectation pins both the order of the groups and the order inside them. The
 * grouping cases share `people` and only read it.
 */
import { expect, it } from 'vitest';
import { type GroupableMember, groupMembers, type MemberGrouping } from './memberGroups';
import { groupMembersRich, memberMarks, memberMarksText, sideOrder, stickyPinned } from './membersPanel';

const member = (name: string, power = 0, presence: GroupableMember['presence'] = 'online', service = false) => ({
  id: `@${name}`,
  name,
  power,
  presence,
  service,
});

const shown = (groups: { label: string; members: { name: string }[] }[]) =>
  groups.map(({ label, members }) => `${label}: ${members.map(({ name }) => name).join(' ')}`);

const people = [
  member('zoe', 100),
  member('Érica', 50),
  member('dono', 150, 'offline'),
  member('ana', 50, 'busy'),
  member('mudo', -1),
  member('meio', 25),
  member('voz', 10),
  member('ChanServ', 0, 'online', true),
];

// Status groups keep the input order, role groups sort by name with offline members last. So dono,
// power 150 but offline, drops to Membros and follows mudo. With roles as operators, 25 and 100
// both become operator power, and meio and zoe join Op.
it.each<[MemberGrouping, boolean, string[]]>([
  ['status', false, ['Online: zoe Érica ana mudo meio voz', 'Offline: dono', 'Serviços: ChanServ']],
  [
    'role',
    false,
    ['Admin: zoe', 'Op: ana Érica', 'Meio-op: meio', 'Voz: voz', 'Membros: mudo dono', 'Serviços: ChanServ'],
  ],
  ['role', true, ['Op: ana Érica meio zoe', 'Voz: voz', 'Membros: mudo dono', 'Serviços: ChanServ']],
])('groups by %s (roles as operators: %s)', (grouping, rolesAsOp, groups) => {
  expect(shown(groupMembers(people, grouping, undefined, rolesAsOp))).toEqual(groups);
});

it('hides nobody behind somebody else of the same name', () => {
  const twins = [member('Gato', 50, 'offline'), member('rex'), member('gato')];
  expect(shown(groupMembers(twins, 'status'))).toEqual(['Online: rex gato', 'Offline: Gato']);
  expect(shown(groupMembers(twins, 'status', new Set(['@gato'])))).toEqual(['Online: rex', 'Offline: Gato']);
});

it('sets apart who talks and who is a bot', () => {
  const sets = { voice: new Set(['@zoe', '@dono']), forum: new Set(['@zoe']), bots: new Set(['@voz']) };
  // dono is in the voice set but offline, so he stays in Membros. voz is a bot through the set,
  // ChanServ through its `service` mark.
  expect(shown(groupMembersRich(people.slice(0, 3).concat(people.slice(6)), sets))).toEqual([
    'Em voz: zoe',
    'Op: Érica',
    'Membros: dono',
    'Bots: ChanServ voz',
  ]);
  expect(memberMarksText(memberMarks(member('zoe', 0, 'unavailable'), sets))).toBe('[voz] [fórum] ausente');
  expect(memberMarks(people[2]!, sets)).toEqual([]);
  expect(sideOrder({ eventsAbove: true })).toEqual(['events', 'voice', 'groups']);
});

it('keeps the first pinned message in sight, if any', () =>
  expect([['a', 'b'], []].map(stickyPinned)).toEqual(['a', undefined]));
