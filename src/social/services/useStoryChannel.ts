import { useEffect } from 'react';
import { untilAnswered } from '../../base/promises';
import type { ChatSession } from '../../session/ChatSession';
import { useKept } from '../../ui/useKept';
import { useSession } from '../../ui/useSession';
import { usePostChannel } from './usePostChannel';

type Channel = ReturnType<typeof usePostChannel>;

/** The channel of a group of stories. Of one that the user follows without being in it, the homeserver is asked. */
export function useStoryChannel(session: ChatSession, id = ''): Channel {
  const own = usePostChannel(session, { room_id: id });
  const [followed, keep] = useKept<Channel>(session, `channel ${id}`, undefined);
  const isOutside = useSession(session, (of) => !!id && of.prepared && !of.room(id)) && !followed;
  useEffect(() => {
    if (!isOutside) return;
    return untilAnswered(
      () => session.publicChannel(id),
      ({ name, avatar }) => keep({ id, name, avatar }),
    );
  }, [isOutside, session, id, keep]);
  return own ?? followed;
}
