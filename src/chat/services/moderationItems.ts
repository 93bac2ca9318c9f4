/*
 * Builds the rows for acting on one person in a channel: role, mute, kick and ban, or the lifting
 * of a ban. What the session says about rights, membership and bans is read when the menu is
 * built, and rows that aren't allowed are left out. Outside a channel there are no rows at all.
 */
import { capital } from '../../base/strings';
import { GRANTABLE_ROLES } from '../../channels/roles';
import { PERSON_MUTE_CHOICES, untilText } from '../../channels/timedMutes';
import type { ChatSession } from '../../session/ChatSession';
import { modeDef, prefixMode } from '../../text/modeTable';
import { type MenuItem, menuOf } from '../menuItem';

/** What the user's role allows to do to somebody in a channel. */
export function moderationItems(session: ChatSession, roomId: string, userId: string, name: string): MenuItem[] {
  if (session.room(roomId)?.kind !== 'channel') return [];
  const rights = session.rights(roomId, userId);
  const member = session.members(roomId).find(({ id }) => id === userId);
  // A banned person gets the unban row or an empty menu, never the rows below. The right to unban
  // is compared with the channel's ban level, because it isn't taken from `rights`.
  if (session.bannedUsers(roomId).some(({ id }) => id === userId)) {
    const mayUnban = session.oper || session.powerOf(roomId, session.userId) >= session.levels(roomId).ban;
    const unban = () => session.unban(roomId, userId);
    return menuOf(mayUnban && { label: 'Desbloquear no canal', icon: 'check', hint: '/unban', onPress: unban });
  }
  // Kicking needs somebody who is in the member list, while a ban is also offered for a person who
  // isn't there.
  return menuOf(
    rights.mute && roleItem(session, roomId, userId),
    rights.mute && (member?.muted ? unmuteItem : muteItem)(session, roomId, userId),
    rights.kick &&
      member && {
        label: 'Tirar do canal',
        icon: 'door',
        hint: '/kick',
        danger: true,
        ask: {
          ...REASON,
          title: `Tirar ${name} do canal`,
          text: 'A pessoa sai do canal. Se ela deixou ligado “Voltar sozinho quando me tirarem” nas configurações dela, volta em seguida.',
          confirm: 'Tirar do canal',
          run: (reason) => session.kick(roomId, userId, reason),
        },
      },
    rights.ban && {
      label: 'Bloquear no canal',
      icon: 'block',
      hint: '/ban',
      danger: true,
      ask: {
        ...REASON,
        title: `Bloquear ${name} do canal`,
        text: 'A pessoa sai e não volta até alguém com cargo desbloquear (/unban).',
        confirm: 'Bloquear no canal',
        run: (reason) => session.ban(roomId, userId, reason),
      },
    },
  );
}

/**
 * Shared by the kick and ban questions. It can stand below the function that uses it because it is
 * read only when a menu is built.
 */
const REASON = { field: 'Motivo (aparece para todos)', danger: true };

function roleItem(session: ChatSession, roomId: string, userId: string): MenuItem {
  const held = prefixMode(session.levelIn(roomId, userId));
  const own = session.powerOf(roomId, session.userId);
  const give = (letter: string) => () => session.setRole(roomId, userId, letter);
  const role = modeDef(held);
  // Only roles strictly below the user's own power are offered: with power 50, a role of power 50
  // is left out. Global operators see them all.
  const choices = GRANTABLE_ROLES.map((letter) => modeDef(letter)!).filter(
    ({ power = 0 }) => session.oper || power < own,
  );
  return {
    label: 'Cargo no canal',
    icon: 'star',
    hint: role ? `${role.symbol} ${role.name}` : 'sem cargo',
    sub: [
      ...choices.map(({ letter, symbol, name }) => ({
        label: capital(name),
        hint: `${symbol} +${letter}`,
        checked: letter === held,
        onPress: give(letter),
      })),
      'sep',
      { label: 'Sem cargo', hint: held && `-${held}`, checked: !held, onPress: give('') },
    ],
  };
}

function unmuteItem(session: ChatSession, roomId: string, userId: string): MenuItem {
  // Without a known end the hint stays empty, though the row is still offered.
  const until = session.mutedUntil(roomId, userId);
  return {
    label: 'Devolver a voz',
    icon: 'unmute',
    hint: until ? untilText(until) : undefined,
    onPress: () => session.setMuted(roomId, userId, false),
  };
}

const muteItem = (session: ChatSession, roomId: string, userId: string): MenuItem => ({
  label: 'Silenciar no canal',
  icon: 'mute',
  sub: [
    { label: 'Por quanto tempo', header: true },
    ...PERSON_MUTE_CHOICES.map(({ label, ms }) => ({
      label,
      icon: 'mute' as const,
      // The end is reckoned on the server's clock, so a wrong device clock doesn't shift it. A
      // choice of 60000 ms at server time 1000000 ends at 1060000; a choice without `ms` passes no
      // end.
      onPress: () => session.setMuted(roomId, userId, true, ms ? session.serverNow() + ms : undefined),
    })),
  ],
});
