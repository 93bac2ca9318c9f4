/*
 * Lists the saved posts, with chips to filter them by kind. `useSavedList` supplies the items page
 * by page; the counts per kind, the filter in force, the visible items and the choice of tiles or
 * rows are all derived from them at render. Tapping an entry opens the post, and rows also have a
 * button that removes it from the list.
 */
import { useMemo } from 'react';
import { FlatList, Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { Botao } from '../../ui/Botao';
import { Chip, ChipRow } from '../../ui/Chip';
import { EmptyList } from '../../ui/EmptyList';
import { Failed } from '../../ui/Failed';
import { fontOf } from '../../ui/font';
import { Outcome } from '../../ui/Outcome';
import { TopBar } from '../../ui/TopBar';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useVisitState } from '../../ui/useKept';
import { useScrollPlace } from '../../ui/useScrollPlace';
import { Waiting } from '../../ui/Waiting';
import type { SocialPost } from '../posts';
import { ago, contentWord } from '../postView';
import { filterSaved, SAVED_EMPTY, SAVED_FILTERS, type SavedFilter, type SavedItem, savedCounts } from '../saved';
import { openPost } from '../services/postMenuItems';
import { useName } from '../services/useName';
import { useSavedList } from '../services/useSavedList';
import { Tile } from './Tile';

/** The posts that the user keeps for later: tiles, or rows when there is a text among them. */
export default function Salvos({ app }: { app: AppContext }) {
  const { api, nav } = app;
  const s = useStyles(makeStyles);
  const t = useTheme();
  // `load` serves the next page as well as each retry, and `remove` takes the whole saved item,
  // not just its post.
  const { items, loading, erro, hasFailed, hasMore, load, remove } = useSavedList(api);
  const [chosen, choose] = useVisitState<SavedFilter>('filter', 'all');
  const place = useScrollPlace<SavedItem>(chosen);
  const counts = useMemo(() => savedCounts(items), [items]);
  // Falls back to 'all' when the chosen kind has no items, for instance after the last of them was
  // removed. Chips with a count of 0 aren't drawn, so the list would otherwise be empty with no
  // chip lit. `chosen` itself stays, and applies again once such an item is loaded.
  const filter = counts[chosen] ? chosen : 'all';
  const shown = useMemo(() => filterSaved(items, filter), [items, filter]);
  // Under 'all', a single text is enough for rows: a `counts.texts` of 0 gives tiles, 1 gives
  // rows. The filter 'texts' always has rows, the others always tiles.
  const isGrid = filter === 'all' ? !counts.texts : filter !== 'texts';

  // For a list without items only. When there are some, the error stands above them, so that a
  // failed page doesn't hide what is already loaded.
  const empty = erro ? <Failed text={erro} onRetry={load} /> : <EmptyList text={SAVED_EMPTY} />;
  // Shown while loading, or after a failure below items that are there. An empty list that failed
  // has the retry button of `Failed` instead.
  const foot = (
    <View style={s.foot}>{loading ? <Waiting /> : <Botao small label="Tentar de novo" onPress={load} />}</View>
  );
  // A `FlatList` can't change `numColumns` while mounted, so `isGrid` is its key and a switch
  // between tiles and rows mounts a new list. The empty text is held back during loading, so that
  // the screen doesn't claim there is nothing before the answer is in. `onEndReached` is dropped
  // once there is no more to load.
  return (
    <View style={s.screen}>
      <TopBar onBack={nav.back} title="Salvos" />
      {items.length > 0 && (
        <ChipRow>
          {SAVED_FILTERS.filter(({ id }) => counts[id]).map(({ id, label }) => (
            <Chip key={id} variant="dark" label={label} on={id === filter} onPress={() => choose(id)} />
          ))}
        </ChipRow>
      )}
      {items.length > 0 && !!erro && (
        <View style={s.error}>
          <Outcome note={erro} color={t.de} />
        </View>
      )}
      <FlatList
        {...place}
        key={String(isGrid)}
        numColumns={isGrid ? 3 : 1}
        data={shown}
        keyExtractor={({ post }) => post.id}
        renderItem={({ item }) =>
          isGrid ? (
            <Tile app={app} post={item.post} onPress={() => openPost(app, item.post)} />
          ) : (
            <Row app={app} post={item.post} onRemove={() => remove(item)} />
          )
        }
        ListEmptyComponent={loading ? undefined : empty}
        ListFooterComponent={loading || (hasFailed && items.length > 0) ? foot : undefined}
        onEndReached={hasMore ? load : undefined}
        onEndReachedThreshold={0.5}
        initialNumToRender={12}
        maxToRenderPerBatch={12}
        windowSize={7}
        removeClippedSubviews
      />
    </View>
  );
}

/**
 * The button to remove stands beside the pressable area and not inside it, so that a tap on it
 * doesn't open the post as well.
 */
function Row({ app, post, onRemove }: { app: AppContext; post: SocialPost; onRemove(): void }) {
  const { session } = app;
  const s = useStyles(makeStyles);
  const name = useName(session, post.author);
  // The age is taken at render and doesn't tick. A post without text shows a word for its content,
  // muted to set it apart from what somebody wrote.
  return (
    <View style={s.row}>
      <Pressable role="button" aria-label={`Publicação de ${name}`} onPress={() => openPost(app, post)} style={s.post}>
        <Text numberOfLines={1} style={s.name}>
          {name}
          <Text style={s.muted}>{` · ${ago(post.created, session.serverNow())}`}</Text>
        </Text>
        <Text numberOfLines={4} style={[s.body, !post.body && s.muted]}>
          {post.body || contentWord(post)}
        </Text>
      </Pressable>
      <Botao small label="Remover" name="Remover dos salvos" onPress={onRemove} />
    </View>
  );
}

/**
 * `muted` sets the weight back to 400 because the age is nested in the bold name, and a nested
 * `Text` inherits the style of the one around it.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    screen: { flex: 1, backgroundColor: t.card },
    error: { paddingHorizontal: 16, paddingVertical: 8 },
    // The same height after a failure as while loading, so that a retry causes no layout shift; a `FlatList` whose
    // content height changes would also call `onEndReached` again.
    foot: { alignItems: 'center', justifyContent: 'center', minHeight: 96 },
    row: {
      flexDirection: 'row',
      alignItems: 'flex-start',
      gap: 12,
      paddingHorizontal: 16,
      paddingVertical: 12,
      borderBottomWidth: 1,
      borderBottomColor: t.bd,
    },
    post: { flex: 1, gap: 3, borderRadius: 4 },
    name: f(14.5, { fontWeight: '700' }),
    body: f(14.5, { lineHeight: 20 }),
    muted: { fontWeight: '400', color: t.mf },
  };
});
