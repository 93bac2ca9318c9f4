/*
 * Shows the inbox as a filtered list with an archive, a selection mode for deleting, and a menu
 * for each item. `Entrada` derives what is shown from the inbox's items and state, and keeps the
 * filter, the selection and the open menu itself. A press on a row goes to `toggle` while
 * selecting and otherwise to `open` from `useOpenItem`, which navigates or opens a sheet. Changes
 * to items go through `useInboxActions` or the session.
 */
import { useCallback, useMemo, useState } from 'react';
import { FlatList, RefreshControl, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { MINUTE } from '../../../base/calendar';
import { ignore } from '../../../base/ignore';
import { menuOf } from '../../../chat/menuItem';
import { MenuSheet } from '../../../chat/screens/MenuSheet';
import { AccountMenu } from '../../../chat/screens/PersonMenu';
import { TicketsSheet } from '../../../safety/screens/TicketsSheet';
import { EmptyList } from '../../../ui/EmptyList';
import { HeadBtn, TopBar } from '../../../ui/TopBar';
import { styles, useStyles } from '../../../ui/theme';
import { useBack } from '../../../ui/useBack';
import { useCell } from '../../../ui/useCell';
import { useClock } from '../../../ui/useClock';
import { useVisitState } from '../../../ui/useKept';
import { useScrollPlace } from '../../../ui/useScrollPlace';
import { useSession } from '../../../ui/useSession';
import { Waiting } from '../../../ui/Waiting';
import { Warning } from '../../../ui/Warning';
import { type InboxFilter, inboxSelectable, inboxView } from '../../inbox';
import type { InboxItem } from '../../inboxItems';
import type { Atualizacao } from '../../services/useAtualizacao';
import type { Inbox } from '../../services/useInbox';
import { useInboxActions } from '../../services/useInboxActions';
import { inboxOf } from '../../services/useNotifications';
import { InboxRow } from './InboxRow';
import { InboxTabs } from './InboxTabs';
import { KINDS } from './kinds';
import { type Selection, SelectionBar } from './SelectionBar';
import { SentRequests } from './SentRequests';

export default function InboxRoute({ app }: { app: AppContext }) {
  // The inbox is kept outside this screen, per session. Until its cell has a value there is
  // nothing to draw but the waiting state.
  const running = useCell(inboxOf(app.session));
  return running ? <Entrada app={app} {...running} onBack={app.nav.back} /> : <Waiting />;
}

interface Props {
  app: AppContext;
  inbox: Inbox;
  atualizacao: Atualizacao;
  onBack(): void;
}

/** What asks for the user's attention outside of a single conversation. */
function Entrada({ app, inbox, atualizacao, onBack }: Props) {
  const { session } = app;
  const { items, loaded } = inbox;
  const s = useStyles(makeStyles);
  const { action, state, fresh, refreshing, pull, befriend, withdraw, remove, markAll } = useInboxActions(app, inbox);
  const { open, sheets } = useOpenItem(app);
  const requests = useSession(session, (of) => of.sentRequests());
  // The filter and the archive are independent, so entering or leaving the archive can keep the
  // filter.
  const [{ filter, archived }, setView] = useVisitState('view', { filter: 'all' as InboxFilter, archived: false });
  const place = useScrollPlace<InboxItem>();
  // Undefined means that nothing is being selected; an empty set means that selecting has begun
  // with nothing chosen yet.
  const [selection, setSelection] = useState<Selection>();
  const [menu, setMenu] = useState<InboxItem>();
  // While a selection is open, going back ends it instead of leaving the screen.
  useBack(() => setSelection(undefined), !!selection);

  // One time for all rows, taken from a minute clock and put on the server's time, so that ages
  // are comparable with the items' timestamps.
  const now = session.serverNow(useClock(MINUTE));
  const shown = useMemo(() => inboxView(items, state, filter, archived), [items, state, filter, archived]);
  // Built from the shown items, not from all of them, so "select all" can't reach what the filter
  // hides.
  const selectable = useMemo(() => inboxSelectable(shown), [shown]);
  // `state.done` holds the keys of archived items. The set spares each row a search through the
  // list.
  const archivedKeys = useMemo(() => new Set(state.done), [state]);
  // Sent requests aren't inbox items: they go below the list, and only outside the archive under
  // the filters "all" and "requests". An empty array also lets the empty state appear.
  const sent = !archived && (filter === 'all' || filter === 'requests') ? requests : [];

  // Uses the updater form and so needs no dependencies. A stable function keeps the memoised rows
  // from drawing again at each change of the selection.
  const toggle = useCallback(
    ({ key }: InboxItem) =>
      setSelection((before) => {
        // A copy, because the former set must not change. `delete` returns false for a key that
        // wasn't there, which is then added: with a and b chosen, pressing b leaves a, and
        // pressing c gives a, b and c. The result has no `confirming`, so a change of the choice
        // withdraws the question.
        const keys = new Set(before?.keys);
        if (!keys.delete(key)) keys.add(key);
        return { keys };
      }),
    [],
  );
  const removeChosen = async (keys: string[]) => {
    // If the removal doesn't report success, the selection stays and the user can try again
    // without choosing anew.
    if (await remove(keys)) setSelection(undefined);
  };
  const options = (item: InboxItem) => {
    const { key, pending } = item;
    // Deleting from the menu doesn't delete at once: it opens the selection bar with this item
    // chosen and its question already asked.
    const askToDelete = () => setSelection({ keys: new Set([key]), confirming: true });
    // A pending item gets no entry for deleting, since it still waits for an answer. It can be
    // archived all the same, with the hint that it leaves the counter.
    return menuOf(
      { label: 'Abrir', icon: 'chevR', onPress: () => open(item) },
      !pending && { label: 'Excluir', icon: 'trash', danger: true, onPress: askToDelete },
      archivedKeys.has(key)
        ? { label: 'Voltar para a caixa', icon: 'inbox', onPress: () => session.inboxArchive(key, false) }
        : {
            label: 'Arquivar',
            icon: 'archive',
            hint: pending ? 'sai do contador' : undefined,
            onPress: () => session.inboxArchive(key, true),
          },
    );
  };

  return (
    <View style={s.screen}>
      <TopBar
        title={archived ? 'Arquivados' : 'Caixa de entrada'}
        onBack={onBack}
        right={
          <>
            <HeadBtn
              n="check"
              label="Marcar todas como lidas"
              disabled={!fresh.size || action.busy}
              onPress={markAll}
            />
            <HeadBtn
              n={selection ? 'x' : 'trash'}
              label={selection ? 'Cancelar seleção' : 'Selecionar itens para excluir'}
              disabled={!selection && !selectable.length}
              onPress={() => setSelection(selection ? undefined : { keys: new Set() })}
            />
          </>
        }
      />
      <InboxTabs
        items={items}
        state={state}
        view={{ filter, archived }}
        onView={(view) => {
          setView(view);
          // Keeps the chosen keys but drops `confirming`: another filter can change how many of
          // them are visible, and the question names that number.
          setSelection(selection && { keys: selection.keys });
        }}
      />
      {selection && (
        <SelectionBar
          {...selection}
          selectable={selectable}
          busy={action.busy}
          onChange={setSelection}
          onDelete={removeChosen}
        />
      )}
      {!!action.error && <Warning text={action.error} onClose={action.clear} />}
      <FlatList
        {...place}
        data={shown}
        keyExtractor={({ key }) => key}
        renderItem={({ item }) => (
          <InboxRow
            item={item}
            me={session.userId}
            now={now}
            fresh={!archived && fresh.has(item)}
            archived={archivedKeys.has(item.key)}
            selected={selection?.keys.has(item.key)}
            onPress={selection ? toggle : open}
            onOptions={setMenu}
            onAccept={befriend}
            atualizacao={item.kind === 'update' ? atualizacao : undefined}
          />
        )}
        ListEmptyComponent={
          loaded ? sent.length ? undefined : <Empty filter={filter} archived={archived} /> : <Waiting />
        }
        ListFooterComponent={<SentRequests requests={sent} action={action} withdraw={withdraw} />}
        refreshControl={<RefreshControl refreshing={refreshing} onRefresh={pull} />}
        initialNumToRender={12}
        windowSize={7}
        removeClippedSubviews
      />
      {menu && (
        <MenuSheet open title={KINDS[menu.kind].label} items={options(menu)} onClose={() => setMenu(undefined)} />
      )}
      {sheets}
    </View>
  );
}

/** Leads to what an item is about, by itself or by a sheet. */
function useOpenItem(app: AppContext) {
  // Keeps only the id and the name, which is what the account menu needs. Setting it opens the
  // menu, and clearing it closes the menu.
  const [person, setPerson] = useState<{ id: string; name: string }>();
  const [showsTickets, setShowsTickets] = useState(false);
  // Changes only with `app`, so the rows keep the same handler while sheets open and close.
  const open = useCallback(
    ({ kind, noticeId, appId, userId, who, roomId, eventId }: InboxItem) => {
      const { api, nav } = app;
      // Not awaited: opening the item doesn't depend on the notice being marked as read.
      if (noticeId) ignore(api.inboxRead(noticeId));
      // The order decides. A contact or friend item is settled before its room is looked at, and
      // an event with a room opens the channel's feed, where another item with the same room opens
      // the conversation at `eventId`. The app's id counts only when there is no room. An item
      // that fits no case opens nothing.
      if (kind === 'contact') nav.tab('conversas');
      else if (kind === 'friend' && userId) setPerson({ id: userId, name: who?.name ?? userId });
      else if (kind === 'event' && roomId) nav.push({ k: 'channelFeed', roomId });
      else if (roomId) nav.openRoom(roomId, eventId);
      else if (appId === 'familia') nav.push({ k: 'voceMenu', family: true });
      else if (appId === 'ajuda') setShowsTickets(true);
    },
    [app],
  );
  // The caller must render these, or pressing a friend request or a help notice would change the
  // state with nothing to see.
  const sheets = (
    <>
      <TicketsSheet app={app} open={showsTickets} onClose={() => setShowsTickets(false)} />
      {person && <AccountMenu app={app} person={person} onClose={() => setPerson(undefined)} />}
    </>
  );
  return { open, sheets };
}

/**
 * The archive's text wins over the filter's: an empty archive says the same under every filter.
 */
function Empty({ filter, archived }: { filter: InboxFilter; archived: boolean }) {
  const ofFilter = filter === 'all' ? 'Tudo em dia' : 'Nada neste filtro';
  return (
    <EmptyList
      icon={archived ? 'archive' : 'check'}
      title={archived ? 'Nada arquivado' : ofFilter}
      text={
        archived
          ? 'O que você arquivar aparece aqui.'
          : 'Menções, convites, pedidos, eventos e avisos de apps aparecem aqui.'
      }
    />
  );
}

const makeStyles = styles((t) => ({ screen: { flex: 1, backgroundColor: t.bg } }));
