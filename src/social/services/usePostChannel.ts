import { useEffect } from 'react';
import { keptWith } from '../../base/keptWith';
import { kept, untilAnswered } from '../../base/promises';
import type { ChatSession } from '../../session/ChatSession';
import type { RoomEntry } from '../../session/records';
import type { PublicChannel } from '../../session/rooms/joining';
import { useKept } from '../../ui/useKept';
import { useSession } from '../../ui/useSession';

export type PostChannel = Pick<RoomEntry, 'id' | 'name' | 'avatar'>;

/** One request for each channel, however many of its posts show. */
const asked = keptWith((_: ChatSession) => new Map<string, Promise<PublicChannel | null>>());

/**
 * The channel that a post was published as. Follows only its name and picture, so that new messages there cause no
 * redraw. Of one that the user isn't in, the homeserver is asked.
 */
export function usePostChannel(session: ChatSession, id = ''): PostChannel | undefined {
  const name = useSession(session, (of) => of.room(id)?.name);
  const avatar = useSession(session, (of) => of.room(id)?.avatar);
  const isOutside = useSession(session, (of) => !!id && of.prepared && !of.room(id));
  const [outside, keep] = useKept<PublicChannel | null | undefined>(session, `channel ${id}`, undefined);
  const isUnknown = isOutside && outside === undefined;
  useEffect(() => {
    if (isUnknown) return untilAnswered(() => kept(asked(session), id, () => session.publicChannel(id)), keep);
  }, [isUnknown, session, id, keep]);
  if (name !== undefined) return { id, name, avatar };
  return outside ? { id, name: outside.name, avatar: outside.avatar } : undefined;
}
