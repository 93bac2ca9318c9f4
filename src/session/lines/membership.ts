/*
 * Turns a change of somebody's membership into one line, or none when it isn't to be shown. It
 * compares the new state with the one it replaced, gets the words for the difference, and then
 * picks the form: a service notice, a mode line for moderation, or a join or leave line.
 */
import { text } from '../../base/json';
import { membershipText, moderationText } from '../../text/chatTexts';
import { prefixMode } from '../../text/modeTable';
import { nickOf } from '../../text/nick';
import { isServiceAccount } from '../people/accounts';
import { change, type LineRule } from './lineRoom';

export const membership: LineRule = ({ sender, stateKey, content, before }, room) => {
  const target = stateKey || sender;
  const byOther = target !== sender;
  const isMe = target === room.me;
  const now = { membership: text(content.membership), name: text(content.displayname) };
  const then = { membership: text(before.membership) || undefined, name: text(before.displayname) };
  const isInvite = now.membership === 'invite';
  // An invisible account's own changes are hidden, and so are its invitations, even one to the
  // user.
  if ((!isMe && room.isInvisible(target)) || (isInvite && room.isInvisible(sender))) return null;

  // Names and reasons are free text, through which somebody blocked could still talk to the user.
  const isBlocked = room.hasBlocked(sender);
  if (isBlocked && !byOther) return null;

  const place = room.channel();
  const by = room.nick(sender);
  const reason = isBlocked ? '' : text(content.reason);
  const told = { membership: now.membership, prev: then.membership, place, reason };
  const body = membershipText({
    ...told,
    self: !byOther,
    by,
    prevName: nickOf(target, then.name),
    name: nickOf(target, now.name),
    dm: !place && room.isDirect(),
  });
  if (!body) return null;

  // Falls back to the earlier name, since the new state may carry none.
  const name = room.nick(target, now.name || then.name);
  const moderation = byOther && moderationText({ ...told, target: isMe ? 'você' : name });
  const subject = { id: target, name };
  if (moderation && isServiceAccount(sender, room.me)) {
    const passive = `${isMe ? 'Você' : name} ${body.replace(` por ${by}`, '')}`;
    return { kind: 'service', senderName: 'Servidor', body: passive, subject };
  }
  if (moderation) return change(moderation, { subject });

  const joined = now.membership === 'join';
  // A rename also has membership 'join', so the opening word tells a real entrance, which alone
  // shows the role.
  const role = joined && place && body.startsWith('entrou') && prefixMode(room.level(target));
  return {
    kind: joined ? 'join' : 'leave',
    sender: target,
    senderName: body.startsWith('agora se chama') ? nickOf(target, then.name) : name,
    body,
    ...(role && { joinMode: role }),
  };
};
