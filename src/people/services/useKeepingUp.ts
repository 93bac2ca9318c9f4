import { useEffect, useState } from 'react';
import type { AppContext } from '../../app/context';
import { untilAnswered } from '../../base/promises';
import { useEvery } from '../../ui/useEvery';
import { useSession } from '../../ui/useSession';

const POLL_MS = 60_000;

/** Polls for the list of friends, and loads the lists of bots, for the session. */
export function useFriendsAndBots({ session, api }: AppContext): void {
  // Without these lists no card of a bot shows, so they are retried until they have come.
  const [informed, setInformed] = useState<object>();
  const askBots = async () => {
    await Promise.all([
      api.botUsers().then((ids) => session.setBots(ids)),
      api.appBotUsers().then((ids) => session.setAppBots(ids)),
    ]);
    setInformed(session);
  };
  useEvery(POLL_MS, askBots, informed !== session && session);
  useEvery(POLL_MS, () => session.refreshFriends(api), session);
}

/** Accepts new invitations, except those that the user has to answer. */
export function useInvitations({ session }: AppContext): void {
  const invites = useSession(session, (of) => of.prepared && of.inviteKey());
  useEffect(() => {
    if (invites)
      return untilAnswered(
        () => session.acceptInvites(),
        () => {},
      );
  }, [session, invites]);
}
