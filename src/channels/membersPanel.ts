// Dormant: a panel beside a channel, with its members, events and voice. The screens list members by memberGroups.ts.

import { type GroupableMember, group, groupMembers, isOffline, type MemberGroup, ordered } from './memberGroups';

export type SideBlock = 'events' | 'groups' | 'voice';

/** The order of the blocks beside a channel. */
export const sideOrder = (display: { voiceBelowRoles?: boolean; eventsAbove?: boolean }): SideBlock[] => {
  if (display.voiceBelowRoles) return ['events', 'groups', 'voice'];
  return display.eventsAbove ? ['events', 'voice', 'groups'] : ['voice', 'events', 'groups'];
};

export const stickyPinned = <T>(pinned: readonly T[]): T | undefined => pinned[0];

/** Ids of the members who are in a voice session or in the forum, and of the bots. */
export interface MemberSets {
  voice?: ReadonlySet<string>;
  forum?: ReadonlySet<string>;
  bots?: ReadonlySet<string>;
}

export type MemberMark = 'voz' | 'fórum' | 'ausente';

/** The marks beside a member's name: where they are, or that they are away. */
export const memberMarks = (member: GroupableMember, { voice, forum }: MemberSets): MemberMark[] => {
  if (isOffline(member)) return [];
  return [
    ...(voice?.has(member.id) ? (['voz'] as const) : []),
    ...(forum?.has(member.id) ? (['fórum'] as const) : []),
    ...(member.presence === 'unavailable' ? (['ausente'] as const) : []),
  ];
};

/** "[voz] [fórum] ausente" */
export const memberMarksText = (marks: readonly MemberMark[]): string =>
  marks.map((mark) => (mark === 'ausente' ? mark : `[${mark}]`)).join(' ');

/** The members by role, between those in a voice session and the bots. */
export const groupMembersRich = <M extends GroupableMember>(
  members: readonly M[],
  { voice, bots }: MemberSets,
  rolesAsOp = false,
): MemberGroup<M>[] => {
  const isBot = ({ id, service }: M) => service || bots?.has(id);
  const people = members.filter((member) => !isBot(member));
  const talking = people.filter((member) => voice?.has(member.id) && !isOffline(member));
  return [
    ...group('voice', 'Em voz', ordered(talking)),
    ...groupMembers(people, 'role', new Set(talking.map(({ id }) => id)), rolesAsOp),
    ...group('bots', 'Bots', ordered(members.filter(isBot))),
  ];
};
