/*
 * Lists the conversations that aren't channels, with chips to filter them and the contact requests
 * above. Rooms and requests come from the session; the screen itself keeps only the chosen filter
 * and whether the menu for creating something is open. Choosing a chip changes the key into
 * FILTERS, and from that entry follow both the list's title and the rooms it keeps.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { AppContext } from '../../app/context';
import type { RoomEntry } from '../../session/records';
import { Chip, ChipRow } from '../../ui/Chip';
import { EmptyList } from '../../ui/EmptyList';
import { FloatingButton } from '../../ui/FloatingButton';
import { TabHead } from '../../ui/TabHead';
import { HeadBtn } from '../../ui/TopBar';
import { styles, useStyles } from '../../ui/theme';
import { useSession } from '../../ui/useSession';
import type { MenuItem } from '../menuItem';
import { MenuSheet } from './MenuSheet';
import { RequestRow } from './RequestRow';
import { RoomList } from './RoomList';

const isUnread = ({ unread }: RoomEntry) => unread > 0;

/**
 * The chips stand in the order of these keys. Another entry here is enough for another chip, since
 * the type, the titles and the filtering are all derived from this table.
 */
const FILTERS = {
  all: { label: 'Tudo', title: 'Conversas', keeps: () => true },
  unread: { label: 'Não lidas', title: 'Não lidas', keeps: isUnread },
  direct: { label: 'Diretas', title: 'Diretas', keeps: ({ kind }: RoomEntry) => kind === 'dm' },
  groups: { label: 'Grupos', title: 'Grupos', keeps: ({ kind }: RoomEntry) => kind === 'group' },
};

type Filter = keyof typeof FILTERS;

/** The direct conversations and groups, and the contact requests. */
export default function Conversas({ app }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  const { session, nav } = app;
  const [filter, setFilter] = useState<Filter>('all');
  const [creating, setCreating] = useState(false);
  // Requests are not rooms of the list: they are drawn in its head and stay there under every
  // filter.
  const requests = useSession(session, (of) => of.contactRequests());
  // Direct conversations and groups remain, so "Tudo" can keep everything without letting channels
  // in.
  const talks = useSession(session, (of) => of.rooms()).filter(({ kind }) => kind !== 'channel');
  const { title, keeps } = FILTERS[filter];

  // Shared by the head's button, the menu's first row and the button of the empty list, so that
  // all three lead to the same screen.
  const findPeople = () => nav.push({ k: 'addFriend' });
  // These rows only navigate; the sheet that shows them is opened by the floating button through
  // `creating`.
  const create: MenuItem[] = [
    { label: 'Nova conversa', icon: 'users', onPress: findPeople },
    { label: 'Novo grupo', icon: 'userPlus', onPress: () => nav.push({ k: 'newGroup' }) },
    { label: 'Criar canal', icon: 'hash', onPress: () => nav.push({ k: 'createChannel' }) },
  ];
  // The unread chip counts over all talks, not the filtered ones, so its number stays the same
  // whichever chip is on. With three talks of which one is unread, it shows 1 even under "Grupos".
  // Only an empty "Tudo" offers to look for people; under another filter an empty list may just
  // mean that nothing matches.
  return (
    <View style={s.page}>
      <TabHead title="Conversas">
        <HeadBtn n="users" label="Adicionar amigo" onPress={findPeople} />
        <HeadBtn n="search" label="Buscar" onPress={() => nav.push({ k: 'search' })} />
      </TabHead>
      <RoomList
        app={app}
        rooms={talks.filter(keeps)}
        filter={filter}
        title={title}
        first={12}
        head={
          <>
            <ChipRow border={false}>
              {(Object.keys(FILTERS) as Filter[]).map((key) => (
                <Chip
                  key={key}
                  label={FILTERS[key].label}
                  count={key === 'unread' ? talks.filter(isUnread).length : undefined}
                  on={key === filter}
                  onPress={() => setFilter(key)}
                />
              ))}
            </ChipRow>
            {requests.map((request) => (
              <RequestRow key={request.roomId} app={app} request={request} />
            ))}
          </>
        }
        empty={
          filter === 'all' ? (
            <EmptyList
              text="Nenhuma conversa ainda. Procure alguém para começar."
              action={{ label: 'Buscar pessoas', onPress: findPeople }}
            />
          ) : (
            <EmptyList text="Nada por aqui neste filtro." />
          )
        }
      />
      <FloatingButton primary n="edit" label="Novo" onPress={() => setCreating(true)} />
      <MenuSheet open={creating} title="Novo" items={create} onClose={() => setCreating(false)} />
    </View>
  );
}

const makeStyles = styles((t) => ({
  page: { flex: 1, backgroundColor: t.card },
}));
