/*
 * Draws rooms and section headers as one virtualized list. `withFavoritesSection` turns the rooms
 * into a flat array with headers in it, and `row` draws an item by its type. An empty list shows
 * the caller's `empty` once the session is prepared, and `FirstSync` before that.
 */
import { type ReactElement, useMemo } from 'react';
import { FlatList, type ListRenderItemInfo } from 'react-native';
import type { AppContext } from '../../app/context';
import type { RoomEntry } from '../../session/records';
import { networkShown } from '../../session/rooms/externalRooms';
import { namesakes } from '../../text/namesakes';
import { FLOATING_BUTTON_ROOM } from '../../ui/FloatingButton';
import { Guard } from '../../ui/Guard';
import { Label } from '../../ui/Label';
import { useLift } from '../../ui/lift';
import { Paragraph } from '../../ui/Paragraph';
import { styles, useStyles } from '../../ui/theme';
import { useToday } from '../../ui/useClock';
import { useScrollPlace } from '../../ui/useScrollPlace';
import { useSession } from '../../ui/useSession';
import { isSectionHeader, type SectionHeader, withFavoritesSection } from '../listSections';
import { FirstSync } from './FirstSync';
import { RoomRow } from './RoomRow';

interface Props {
  app: AppContext;
  rooms: readonly RoomEntry[];
  /** The filter or text that chose the rooms. Each has a scroll place of its own. */
  filter: string;
  /** The header above the rooms that are not favourites. */
  title: string;
  /** The channels where a call is going on. */
  live?: ReadonlySet<string>;
  /** The number of rows in the first render; the list is virtualized. */
  first: number;
  head: ReactElement;
  empty: ReactElement;
}

/**
 * Whatever handles an item has to ask `isSectionHeader` first, as a header has no room fields. The
 * keys differ as well: a header gets the prefix "h:", so that its text can't clash with a room id.
 */
type Item = RoomEntry | SectionHeader;

/** The conversations of a tab, favourites first. */
export function RoomList({ app: { session, nav }, rooms, filter, title, live, first, head, empty }: Props) {
  const s = useStyles(makeStyles);
  const lift = useLift();
  const today = useToday();
  const place = useScrollPlace<Item>(filter);
  const isSynced = useSession(session, (of) => of.prepared);
  // Computed over all the rooms at once, since whether a name needs an account beside it depends
  // on the others. In a row the network name takes precedence over this entry.
  const accounts = useMemo(() => namesakes(rooms, session.userId), [rooms, session]);
  // A new function on every render, which makes `FlatList` draw its rows again when `today`,
  // `live` or `accounts` change. Memoizing it would need these as dependencies. A `Guard` around
  // each room puts a sentence in the place of a row that can't be drawn.
  const row = ({ item }: ListRenderItemInfo<Item>) =>
    isSectionHeader(item) ? (
      <Label style={s.section}>{item.header}</Label>
    ) : (
      <Guard about={item} instead={() => <Paragraph style={s.section}>Não deu para mostrar esta conversa.</Paragraph>}>
        <RoomRow
          room={item}
          session={session}
          live={live?.has(item.id)}
          today={today}
          account={networkShown(item, session.rooms()) ?? accounts.get(item.dmUserId)}
          onOpen={nav.openRoom}
        />
      </Guard>
    );
  return (
    <FlatList
      {...place}
      data={withFavoritesSection(rooms, title)}
      renderItem={row}
      keyExtractor={(item) => (isSectionHeader(item) ? `h:${item.header}` : item.id)}
      ListHeaderComponent={head}
      ListEmptyComponent={isSynced ? empty : <FirstSync session={session} />}
      initialNumToRender={first}
      windowSize={7}
      removeClippedSubviews
      keyboardShouldPersistTaps="handled"
      contentContainerStyle={{ paddingBottom: lift + FLOATING_BUTTON_ROOM }}
    />
  );
}

const makeStyles = styles(() => ({
  section: { paddingHorizontal: 16, paddingTop: 16, paddingBottom: 6 },
}));
