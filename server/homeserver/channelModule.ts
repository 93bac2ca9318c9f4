import { matchesGlob } from '../../src/base/glob';
import { type Json, list, number, text } from '../../src/base/json';
import { isServiceAccount, serverOf } from '../../src/session/people/accounts';
import { HALF_OPERATOR, OPERATOR } from '../../src/text/levels';
import { MODES_EVENT } from '../../src/text/modesState';
import { localpart } from '../../src/text/nick';
import { APP_ACCOUNTS } from '../product/services';
import { type Draft, forbidden, membershipOf, powers, stateEvent } from './authRules';
import type { Room } from './homeserver';

const COLOR = '\u0003';
/** The app shows a sticker as a picture, so a channel's modes hold it back as they do any message. */
const MESSAGES = ['m.room.message', 'm.sticker'];

/**
 * Whether a mask, id or nick in the list matches this person. Display names don't count: anybody can take one. IRC's masks
 * are "nick!user@host"; nick and user are the account's name.
 */
function lists(entries: unknown, userId: string): boolean {
  const [id, nick] = [userId.toLowerCase(), localpart(userId).toLowerCase()];
  const hostmask = `${nick}!${nick}@${serverOf(id)}`;
  return list(entries).some((entry) => {
    const mask = text(entry).toLowerCase();
    return (mask.includes('!') ? [hostmask] : [id, nick]).some((name) => matchesGlob(mask, name));
  });
}

/** Whether a channel's ban list keeps somebody out, its exceptions considered. */
export const isMasked = (modes: Json, userId: string): boolean =>
  lists(modes.bans, userId) && !lists(modes.excepts, userId);

/** How many people are in a room, without the network's own accounts. `me` is any account of this homeserver. */
export const countPeople = (room: Room, me: string): number =>
  [...room.members].filter(([id, { content }]) => content.membership === 'join' && !isServiceAccount(id, me)).length;

/** Enforces a channel's modes beyond the standard's rules: who may join, and what may be sent. Throws the refusal. */
export function enforceModes(room: Room, draft: Draft, now: number): void {
  const modes = stateEvent(room, MODES_EVENT)?.content;
  if (!modes) return;
  const { type, sender, content } = draft;
  const was = membershipOf(room, sender);

  if (type === 'm.room.member' && content.membership === 'join' && was !== 'join') {
    const invited = was === 'invite';
    if (isMasked(modes, sender)) throw forbidden('você está bloqueado neste canal');
    if (modes.invite_only && !invited && !lists(modes.invex, sender)) throw forbidden('só entra quem for convidado');
    if (modes.key && !invited && content.reason !== modes.key) throw forbidden('senha do canal errada ou faltando');
    const limit = number(modes.limit);
    if (limit > 0 && countPeople(room, sender) >= limit) throw forbidden('o canal está cheio');
  }

  if (MESSAGES.includes(type)) {
    const level = powers(room).of(sender);
    if (modes.no_colors && level < OPERATOR && text(content.body).includes(COLOR))
      throw forbidden('este canal não aceita mensagens com cor');
    if (modes.no_voice_msgs && level < OPERATOR && content.msgtype === 'm.audio')
      throw forbidden('este canal não aceita mensagens de voz');
    const isSlowed = level < HALF_OPERATOR && !Object.hasOwn(APP_ACCOUNTS, localpart(sender));
    const wait = isSlowed ? secondsToWait(room, sender, number(modes.slow), now) : 0;
    if (wait > 0) throw forbidden(`modo lento: espere ${wait}s para mandar outra mensagem`);
  }
}

function secondsToWait(room: Room, userId: string, slow: number, now: number): number {
  const free = now - slow * 1000;
  for (let index = room.timeline.length - 1; index >= 0; index--) {
    const event = room.timeline[index]!;
    if (event.origin_server_ts <= free) return 0;
    if (MESSAGES.includes(event.type) && event.sender === userId)
      return Math.ceil((event.origin_server_ts - free) / 1000);
  }
  return 0;
}
