import { useCallback, useEffect, useMemo, useState } from 'react';
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import type { ChatSession } from '../../session/ChatSession';
import type { SentRequest } from '../../session/people/invitations';
import { useAction } from '../../ui/useAction';
import { useVisitState } from '../../ui/useKept';
import { useSession } from '../../ui/useSession';
import { inboxFresh } from '../inbox';
import type { InboxItem } from '../inboxItems';
import type { Inbox } from './useInbox';

/** What the user can do in the inbox, and which items are new to them. */
export function useInboxActions({ session, api }: AppContext, { items, refresh }: Inbox) {
  const action = useAction();
  const [refreshing, setRefreshing] = useState(false);
  const state = useSession(session, (of) => of.inboxState());
  const [readUpTo, setReadUpTo] = useSeenMark(session, items);
  const fresh = useMemo(
    () => new Set(items.filter((item) => inboxFresh(item, { ...state, seen: readUpTo }))),
    [items, state, readUpTo],
  );

  // Friend requests belong to the product API: the Matrix sync doesn't bring them.
  const reload = useCallback(() => session.refreshFriends(api).then(refresh, refresh), [session, api, refresh]);
  useEffect(() => ignore(reload()), [reload]);
  const pull = async () => {
    setRefreshing(true);
    await reload();
    setRefreshing(false);
  };

  // Not `setFriend`: if the request was withdrawn meanwhile, that would send one from the user.
  const befriend = useCallback(
    async (userId: string) => {
      try {
        await api.acceptFriend(userId).finally(reload);
      } catch (failure) {
        // Perhaps only the answer was lost.
        if (!session.isFriend(userId)) throw failure;
      }
    },
    [api, reload, session],
  );
  const withdraw = (request: SentRequest) => session.cancelSentRequest(request).then(refresh);
  const remove = (keys: string[]) => action.run(() => session.inboxDelete(keys, items).then(refresh));
  const markAll = async () => {
    if (await action.run(() => session.inboxMarkAllRead().then(refresh))) setReadUpTo(session.serverNow());
  };
  return { action, state, fresh, refreshing, pull, befriend, withdraw, remove, markAll };
}

/** Marks everything as seen at once, but returns the mark from when the screen opened, so new items still look new. */
function useSeenMark(session: ChatSession, items: InboxItem[]): [number, (time: number) => void] {
  // A tapped notification may open the screen before the first sync has brought the account's mark.
  const isSynced = useSession(session, (of) => of.prepared);
  const [mark, setMark] = useVisitState<number | undefined>('read up to', undefined);
  const newest = Math.max(0, ...items.map(({ ts }) => ts));
  useEffect(() => {
    if (!isSynced) return;
    const { seen } = session.inboxState();
    setMark((atOpen) => atOpen ?? seen);
    if (!seen || seen < newest) ignore(session.inboxSeen());
  }, [session, isSynced, newest, setMark]);
  return [mark ?? (isSynced ? session.inboxState().seen : Number.POSITIVE_INFINITY), setMark];
}
