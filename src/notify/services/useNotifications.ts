/*
 * Joins the update check, the inbox, push and sounds for one session, and publishes the result in
 * a cell kept with that session. The update flows into `useInbox`, whose items then feed push and
 * sounds. Components elsewhere, such as the badge, read the cell and need no props from here.
 */
import { useEffect, useSyncExternalStore } from 'react';
import type { AppContext } from '../../app/context';
import { cell } from '../../base/cell';
import { keptWith } from '../../base/keptWith';
import { pluggedIn } from '../../calls/services/pluggedIn';
import type { ChatSession } from '../../session/ChatSession';
import { useCell } from '../../ui/useCell';
import { useSession } from '../../ui/useSession';
import { inboxUnread } from '../inbox';
import { type Atualizacao, useAtualizacao } from './useAtualizacao';
import { type Inbox, useInbox } from './useInbox';
import { usePush } from './usePush';
import { useSons } from './useSons';

/** What the inbox's screen shows, once `useNotifications` runs. */
export const inboxOf = keptWith((_: ChatSession) => cell<{ inbox: Inbox; atualizacao: Atualizacao } | null>(null));

/** Runs the account's inbox, notifications and sounds. */
export function useNotifications({ session, api, nav }: AppContext, activeRoomId?: string): void {
  const atualizacao = useAtualizacao();
  const inbox = useInbox(session, api, atualizacao.update);
  const { items, loaded } = inbox;
  // Undefined tells push that the first load hasn't settled, which an empty list couldn't.
  usePush({ session, api, nav, items: loaded ? items : undefined, activeRoomId });
  useSons({ session, call: useCell(pluggedIn(session))?.call, ativo: true, items, activeRoomId });
  // Written in an effect, since setting the cell during render could update its subscribers
  // mid-render.
  useEffect(() => inboxOf(session).set({ inbox, atualizacao }), [session, inbox, atualizacao]);
}

/** The unread badge on the bell. */
export function useInboxUnread(session: ChatSession): number {
  const state = useSession(session, (of) => of.inboxState());
  const { subscribe, get } = inboxOf(session);
  // The snapshot is a number, so a new list with the same unread count causes no render. Before
  // anything is published, the count is taken over an empty list.
  return useSyncExternalStore(subscribe, () => inboxUnread(get()?.inbox.items ?? [], state));
}
