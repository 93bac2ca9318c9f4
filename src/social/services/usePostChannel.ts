import type { ChatSession } from '../../session/ChatSession';
import type { RoomEntry } from '../../session/records';
import { useSession } from '../../ui/useSession';

export type PostChannel = Pick<RoomEntry, 'id' | 'name' | 'avatar'>;

/**
 * The channel that a post was published as, when the user is in it. Follows only its name and picture, so that new
 * messages there cause no redraw.
 */
export function usePostChannel(session: ChatSession, id = ''): PostChannel | undefined {
  const name = useSession(session, (of) => of.room(id)?.name);
  const avatar = useSession(session, (of) => of.room(id)?.avatar);
  return name === undefined ? undefined : { id, name, avatar };
}
