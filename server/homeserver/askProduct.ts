import type { Question } from '../question';
import { type Draft, forbidden, membershipOf, stateEvent } from './authRules';
import type { Homeserver, Room } from './homeserver';

function actOf(room: Room, { type, sender, content, state_key }: Draft): Question['act'] | undefined {
  if (type === 'm.room.redaction' && state_key === undefined) return;
  if (type !== 'm.room.member') return 'write';
  if (content.membership === 'invite') return 'invite';
  return content.membership === 'join' && membershipOf(room, sender) !== 'join' ? 'join' : undefined;
}

/** Throws the product's refusal of the event. */
export function askProduct(hs: Homeserver, room: Room, draft: Draft): void {
  const act = actOf(room, draft);
  if (!act) return;
  const refusal = hs.ask?.({
    act,
    userId: draft.sender,
    roomId: room.id,
    invited: act === 'invite' ? draft.state_key : undefined,
    event: draft,
    members: () => [...room.members.keys()].filter((id) => ['join', 'invite'].includes(membershipOf(room, id))),
    state: (type, stateKey) => stateEvent(room, type, stateKey)?.content ?? {},
  });
  if (refusal) throw forbidden(refusal);
}
