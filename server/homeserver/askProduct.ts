import { isDeepStrictEqual } from 'node:util';
import type { Json } from '../../src/base/json';
import type { Question } from '../question';
import { type Draft, forbidden, membershipOf, stateEvent } from './authRules';
import { type Homeserver, profileOf, type Room } from './homeserver';

/**
 * The content of a redaction or a membership event without its sender's free text, such as a reason or a name for one
 * room; undefined for all other events.
 */
function wordless(hs: Homeserver, { type, content, state_key }: Draft): Json | undefined {
  const only = (fields: Json) =>
    Object.fromEntries(Object.entries(content).filter(([key, value]) => fields[key] === value));
  if (state_key === undefined) return type === 'm.room.redaction' ? only({ redacts: content.redacts }) : undefined;
  if (type === 'm.room.member')
    return only({ ...profileOf(hs.accounts.get(state_key)), membership: content.membership, is_direct: true });
}

function actOf(room: Room, { type, sender, content }: Draft): Question['act'] | undefined {
  if (type !== 'm.room.member') return;
  if (content.membership === 'invite') return 'invite';
  return content.membership === 'join' && membershipOf(room, sender) !== 'join' ? 'join' : undefined;
}

const joinedBy = (hs: Homeserver, userId: string): string[] =>
  [...(hs.memberships.get(userId) ?? [])].filter(([, { content }]) => content.membership === 'join').map(([id]) => id);

/**
 * Authorization by the product: throws its refusal, or returns the content to store. Somebody who is silenced may still
 * join, leave and redact, but their free text is stripped.
 */
export function askProduct(hs: Homeserver, room: Room, draft: Draft): Json {
  const invitation = membershipOf(room, draft.sender) === 'invite' ? room.members.get(draft.sender) : undefined;
  const ask = (act: Question['act']) =>
    hs.ask?.({
      act,
      userId: draft.sender,
      device: draft.sentBy?.deviceId,
      roomId: room.id,
      invited: act === 'invite' ? draft.state_key : undefined,
      invitedAt: act === 'join' ? invitation?.origin_server_ts : undefined,
      event: draft,
      members: () => [...room.members.keys()].filter((id) => ['join', 'invite'].includes(membershipOf(room, id))),
      roomsWith: (other) =>
        joinedBy(hs, draft.sender).filter((id) => membershipOf(hs.rooms.get(id)!, other) === 'join'),
      state: (type, stateKey) => stateEvent(room, type, stateKey)?.content ?? {},
    });
  const bare = wordless(hs, draft);
  const act = bare ? actOf(room, draft) : 'write';
  const refusal = act && ask(act);
  if (refusal) throw forbidden(refusal);
  return bare && !isDeepStrictEqual(bare, draft.content) && ask('write') ? bare : draft.content;
}
