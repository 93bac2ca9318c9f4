/*
 * Checks how role letters become labels, which roles somebody may give or change, and how typed
 * text finds a member. Both searches normalise the text in the same way and read the same index of
 * handles and names, but suggestions match prefixes, whereas a receiver needs a whole name, a
 * tapped id or a handle to settle on one person.
 */
import { expect, it } from 'vitest';
import type { MemberEntry } from '../session/records';
import { roleLabel, roleLocked, roleOptions, roleReceiver, suggestMembers } from './roles';

// 'constructor' is a name that plain objects inherit, so the lookup must not mistake it for a
// mode.
it('names roles', () => {
  expect(['q', 'h', '', 'constructor', 'm'].map(roleLabel)).toEqual([
    '~ Founder',
    '% Meio-operador',
    'Sem cargo',
    'Sem cargo',
    'Sem cargo',
  ]);
});

// The comparison is strict: at 100 the role 'a' is already missing, and at 10 even 'v' is. A
// global operator gets all four at level 0.
it.each([
  [150, false, 'aohv'],
  [100, false, 'ohv'],
  [25, false, 'v'],
  [10, false, ''],
  [0, true, 'aohv'],
])('level %i (global operator: %s) gives the roles "%s"', (power, oper, letters) => {
  expect(
    roleOptions(power, oper)
      .map(({ value }) => value)
      .join(''),
  ).toBe(letters);
});

it('locks the founder, equals and superiors', () => {
  const holder = (power: number, owner = false) => ({ power, owner });
  // A founder stays locked even for a global operator, whose status lifts just the comparison of
  // power.
  expect(roleLocked(holder(150, true), 150, true, true)).toBe(true);
  expect(roleLocked(holder(100), 100, false, true)).toBe(true);
  expect(roleLocked(holder(50), 100, false, true)).toBe(false);
  expect(roleLocked(holder(100), 0, true, true)).toBe(false);
});

it('suggests members by handle or name, never oneself', () => {
  const member = (id: string, name: string) => ({ id: `@${id}:vorla`, name }) as MemberEntry;
  const [me, sol, ana, lua] = [
    member('solange', 'eu'),
    member('sol', 'Maria'),
    member('ana', 'Solar'),
    member('lua', 'x'),
  ];
  const suggest = (typed: string) => suggestMembers([me, sol, ana, lua], typed, me.id);
  expect(suggest(' @SOL ')).toEqual({ suggest: [sol, ana], present: sol });
  expect(suggest('solar')).toEqual({ suggest: [ana], present: ana });
  // Somebody else may have the name without its accent.
  expect(suggest('Sólar')).toEqual({ suggest: [], present: undefined });
  // A lone sign leaves an empty query. Everybody is indexed under the empty prefix, so all but
  // oneself are suggested, but nobody counts as present.
  expect(suggest('@')).toEqual({ suggest: [sol, ana, lua], present: undefined });
  expect(suggest('@@sol').suggest).toEqual([]);
});

// Typing "ana" matches one member's name and another's handle, and the handle wins unless the
// first was tapped. A tapped id that no longer matches gives no receiver, and the choices then
// come from the suggestions, which need a typed "@".
it.each([
  ['ana', undefined, '@ana:x', []],
  ['@ana', '@falsa:x', '@falsa:x', []],
  ['@Bia', undefined, undefined, ['@b1:x', '@b2:x']],
  ['@Bia', '@b2:x', '@b2:x', []],
  ['@ana', '@saiu:x', undefined, ['@falsa:x', '@ana:x']],
  ['b', undefined, undefined, []],
])('finds whom %s means for a role, after a tap on %s', (typed, tapped, id, ids) => {
  const people = Object.entries({ '@falsa:x': 'ana', '@ana:x': 'Aninha', '@b1:x': 'Bia', '@b2:x': 'bia' }).map(
    ([id, name]) => ({ id, name }) as MemberEntry,
  );
  const { receiver, choices } = roleReceiver(people, typed, '@eu:x', tapped);
  expect([receiver?.id, choices.map((one) => one.id)]).toEqual([id, ids]);
});
