/*
 * Shows the public channels with search, tabs, filters and sorting. `useDirectory` loads the
 * channels for the tab, `discoverChannels` narrows and orders them, and partner cards are put in
 * front before one list draws both kinds. The screen also holds what must be common to all cards:
 * follow changes made here, the card that asks for a password and the card that waits for leaving
 * to be confirmed. Cards report to it through callbacks and get the result back as props.
 */
import { useCallback, useState } from 'react';
import { FlatList, Text, View } from 'react-native';
import { maxChannelAge } from '../../../account/age';
import { useMyAge } from '../../../account/services/useMyAge';
import type { AppContext } from '../../../app/context';
import { counted } from '../../../base/strings';
import { CartaoParceiro } from '../../../irc/screens/CartaoParceiro';
import { usePartnerCards } from '../../../irc/services/usePartnerCards';
import { Chip, ChipRow } from '../../../ui/Chip';
import { EmptyList } from '../../../ui/EmptyList';
import { Failed } from '../../../ui/Failed';
import { IconBtn } from '../../../ui/IconBtn';
import { SearchField } from '../../../ui/SearchField';
import { HeadBtn, TopBar } from '../../../ui/TopBar';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useVisitState } from '../../../ui/useKept';
import { useScrollPlace } from '../../../ui/useScrollPlace';
import { Waiting } from '../../../ui/Waiting';
import {
  type ChannelSort,
  DISCOVER_FILTERS,
  type DiscoverFilter,
  discoverChannels,
  EMPTY_DISCOVER_FILTERS,
} from '../../discovery';
import { useDirectory } from '../../services/useDirectory';
import { useJoinedRooms } from '../../services/useJoinedRooms';
import { Card } from './Card';
import { FilterSheet } from './FilterSheet';

/** The public channels, to look for one and come in. */
export default function Descobrir({ app }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { session, nav } = app;
  const { value: age, error: ageError, load: loadAge } = useMyAge(app);
  // Overrides the loaded list, which goes stale when the user follows or unfollows a channel here.
  const [followed, setFollowed] = useState<Record<string, boolean>>({});
  // Keeps one identity across renders, as the state setters do, so the memoised cards aren't drawn
  // again because of it. The update builds on the previous record and therefore needs no
  // dependencies.
  const follow = useCallback((id: string, on: boolean) => setFollowed((before) => ({ ...before, [id]: on })), []);
  const [q, setQ] = useVisitState('q', '');
  const [tab, setTab] = useVisitState<DiscoverFilter>('tab', 'tudo');
  // The user's own channels don't depend on age: on this tab an age error is hidden and no age
  // limit is passed on.
  const isOwn = tab === 'seus';
  // The last argument is false while the age is loading or has failed, since `age` has no band
  // then.
  const directory = useDirectory(app, tab, age?.band === '18+');
  const { channels, isWaiting, load, covers, meta, news, featured, following } = directory;
  // Until the age is known, only what suits everybody shows.
  const error = directory.error || (isOwn ? '' : ageError);
  const [filters, setFilters] = useVisitState('filters', EMPTY_DISCOVER_FILTERS);
  const [sort, setSort] = useVisitState<ChannelSort>('sort', 'members');
  const [filtering, setFiltering] = useState(false);
  // One room id for the whole list, empty when no card asks. Setting another id closes the
  // previous card's question.
  const [keyOpen, setKeyOpen] = useState('');
  // Works the same way for leaving: starting on a second card withdraws the first one's
  // confirmation.
  const [leaving, setLeaving] = useState('');

  const joined = useJoinedRooms(session);
  // Each entry spreads the channel for searching and also keeps the original object under
  // `channel`. The card gets that original, because the spread copy is new on every render and
  // would defeat its memo.
  const shown = discoverChannels(
    channels.map((channel) => ({ ...channel, channel, meta: meta[channel.roomId] ?? null })),
    {
      tab,
      q,
      filters,
      sort,
      joined,
      newsRooms: news,
      featuredRooms: featured,
      maxAge: isOwn ? undefined : maxChannelAge(age),
    },
  );
  // Partner cards follow the tab, the search text and the joined rooms; the filters and the sort
  // order don't reach them.
  const partners = usePartnerCards(nav, { tab, q, joined });
  // Two shapes share the list and are told apart by the presence of `redeId`, both for the key and
  // for drawing. A directory channel must therefore never carry a field of that name.
  const cards = [...partners.cards, ...shown];
  const place = useScrollPlace<(typeof cards)[number]>();
  // An empty string and 0 mean that a filter is not set, so any new filter needs a falsy value for
  // "off".
  const isFiltered = Object.values(filters).some(Boolean);
  // The number on the filter button, where a sort other than the default counts as one more. A
  // city and a minimum of members with another order give 2 + 1 = 3. `isFiltered` leaves the order
  // out, as sorting can't empty a list.
  const narrowed = Object.values(filters).filter(Boolean).length + Number(sort !== 'members');
  // `??` lets an explicit false win over the loaded list. After unfollowing a channel that
  // `following` still includes, `followed` holds false and the card shows "Seguir"; with `||` the
  // old true would come back.
  const channelCard = ({ channel, roomId }: (typeof shown)[number]) => (
    <Card
      app={app}
      channel={channel}
      meta={meta[roomId]}
      cover={covers[roomId]}
      inside={joined.has(roomId)}
      following={followed[roomId] ?? !!following?.includes(roomId)}
      onFollow={follow}
      keyOpen={keyOpen === roomId}
      onAskKey={setKeyOpen}
      leaving={leaving === roomId}
      onLeaving={setLeaving}
    />
  );
  // Retrying loads both the age and the directory, since either may have caused the one error
  // shown. The empty text waits until loading has ended without an error, so it can't be mistaken
  // for a result. The waiting sign looks at `shown` alone, so it also appears below partner cards
  // while no channel has come yet.
  return (
    <View style={s.page}>
      <TopBar
        title="Descobrir canais"
        onBack={nav.back}
        right={
          <>
            <HeadBtn n="grid" label="Lista de canais (/list)" onPress={() => nav.push({ k: 'search' })} />
            <HeadBtn n="plus" label="Criar canal" onPress={() => nav.push({ k: 'createChannel' })} />
          </>
        }
      />
      <FlatList
        {...place}
        data={cards}
        keyExtractor={(item) => ('redeId' in item ? item.id : item.roomId)}
        renderItem={({ item }) =>
          'redeId' in item ? (
            <CartaoParceiro
              p={item}
              dentro={joined.has(item.id)}
              erro={partners.errors[item.id]}
              onAbre={partners.open}
            />
          ) : (
            channelCard(item)
          )
        }
        ListHeaderComponent={
          <>
            <View style={s.head}>
              <Text style={s.note}>
                Só aparecem canais públicos e adequados ao seu perfil. Sem feed e sem anúncios.
              </Text>
              <View style={s.search}>
                <View style={s.field}>
                  <SearchField
                    clear
                    value={q}
                    onChange={setQ}
                    placeholder="Buscar por nome, tema, cidade, UF ou idioma"
                    label="Buscar canais"
                  />
                </View>
                <IconBtn
                  n="sliders"
                  label={narrowed ? `Filtros (${counted(narrowed, 'ativo')})` : 'Filtros'}
                  size={t.control + 2}
                  bg={narrowed ? `${t.pr}24` : t.sec}
                  color={narrowed ? t.prt : t.fg}
                  badge={narrowed}
                  onPress={() => setFiltering(true)}
                />
              </View>
              <ChipRow>
                {DISCOVER_FILTERS.map(({ id, label }) => (
                  <Chip key={id} label={label} on={id === tab} onPress={() => setTab(id)} />
                ))}
              </ChipRow>
            </View>
            {!!error && <Failed text={error} onRetry={() => Promise.all([loadAge(), load()])} />}
          </>
        }
        ListEmptyComponent={isWaiting || error ? undefined : <EmptyList text={emptyText(q, tab, isFiltered)} />}
        ListFooterComponent={isWaiting && !shown.length ? <Waiting /> : undefined}
        initialNumToRender={6}
        maxToRenderPerBatch={8}
        windowSize={5}
        removeClippedSubviews
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={s.list}
      />
      <FilterSheet
        open={filtering}
        onClose={() => setFiltering(false)}
        filters={filters}
        sort={sort}
        onFilters={setFilters}
        onSort={setSort}
      />
    </View>
  );
}

/**
 * The narrowest cause is named first: filters, then the search, then the tab. A search of spaces
 * alone counts as none.
 */
const emptyText = (q: string, tab: DiscoverFilter, isFiltered: boolean): string => {
  if (isFiltered) return 'Nenhum canal com esses filtros.';
  if (q.trim()) return 'Nenhum canal com essa busca.';
  return tab === 'seus' ? 'Você ainda não está em nenhum canal público.' : 'Nenhum canal aqui ainda.';
};

const makeStyles = styles((t) => ({
  page: { flex: 1, backgroundColor: t.bg },
  list: { gap: 14, paddingBottom: 24 },
  head: { gap: 10, paddingTop: 14, backgroundColor: t.card },
  note: { paddingHorizontal: 16, fontFamily: t.font, fontSize: 13, lineHeight: 19, color: t.mf },
  search: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 16 },
  field: { flex: 1 },
}));
