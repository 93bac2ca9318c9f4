import { useEffect, useMemo } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import { MINUTE } from '../../base/calendar';
import { cell } from '../../base/cell';
import { pause } from '../../base/promises';
import { share } from '../../base/share';
import type { ChatSession } from '../../session/ChatSession';
import { useCell } from '../../ui/useCell';
import { useEvery } from '../../ui/useEvery';
import { useSession } from '../../ui/useSession';
import { type AppUpdate, comAtualizacao, type InboxItem } from '../inboxItems';
import { afterChanges } from './afterChanges';

const CALM_MS = 1500;

export interface Inbox {
  items: InboxItem[];
  /** The first load has settled, successfully or not. */
  loaded: boolean;
  /** Starts a load, or joins the one in flight. */
  refresh(): Promise<unknown>;
}

function poller(session: ChatSession, api: Pick<ProductApi, 'inbox'>) {
  const list = cell<InboxItem[] | undefined>(undefined);
  let loading: Promise<boolean> | undefined;
  let known: string | undefined;
  const read = async () => {
    known = await session.inboxKey();
    return session.inbox(api);
  };
  const load = async () => {
    const items = await read().catch(() => undefined);
    loading = undefined;
    list.set(share(list.get(), items ?? list.get() ?? []));
    return !!items && !session.inboxFailed;
  };
  // Before the first sync the list would be all but empty.
  const refresh = async () => {
    if (session.prepared) loading ??= load();
    return loading;
  };
  const catchUp = async () => {
    // Race: a load in flight may have begun before the change.
    await loading;
    if ((await session.inboxKey()) !== known) await refresh();
  };
  return { list, refresh, catchUp };
}

/** Polls the account's inbox. The list keeps its identity for as long as nothing in it changes. */
export function useInbox(session: ChatSession, api: Pick<ProductApi, 'inbox'>, update?: AppUpdate | null): Inbox {
  const { list, refresh, catchUp } = useMemo(() => poller(session, api), [session, api]);
  const isSynced = useSession(session, (of) => of.prepared);
  const poll = async () => {
    // At the start the lists and the first room go before it.
    if (!list.get()) await pause(CALM_MS);
    return refresh();
  };
  useEvery(MINUTE, poll, isSynced && refresh);
  useEffect(() => afterChanges(session, CALM_MS, catchUp), [session, catchUp]);

  const items = useCell(list);
  // An update without a date keeps the time at which it was first seen, or it would never count as read.
  const version = update?.versao;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each version has a time of its own
  const firstSeen = useMemo(() => session.serverNow(), [version]);
  return useMemo(
    () => ({ items: comAtualizacao(items ?? [], update, firstSeen), loaded: !!items, refresh }),
    [items, update, firstSeen, refresh],
  );
}
