import { useEffect, useState } from 'react';
import { type AppContext, useSession } from '../../app/context';
import { ignore } from '../../base/ignore';
import { useEvery } from '../../ui/useEvery';

const FRIENDS_MS = 60_000;
const RETRY_MS = 5000;

/** Tells the session who is a friend and who is a bot. */
export function useFriendsAndBots({ session, api }: AppContext): void {
  // Without these lists no card of a bot shows, so they are asked for until they have come.
  const [informed, setInformed] = useState<object>();
  const askBots = async () => {
    await Promise.all([
      api.botUsers().then((ids) => session.setBots(ids)),
      api.appBotUsers().then((ids) => session.setAppBots(ids)),
    ]);
    setInformed(session);
  };
  useEvery(RETRY_MS, askBots, informed !== session && session);
  useEvery(FRIENDS_MS, () => session.refreshFriends(api), session);
}

/** Follows the invitations that nobody has to be asked about. */
export function useInvitations({ session }: AppContext): void {
  const invites = useSession(session, (of) => of.inviteKey());
  useEffect(() => {
    if (invites) ignore(session.acceptInvites());
  }, [session, invites]);
}
