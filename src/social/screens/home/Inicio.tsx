/*
 * Builds the home feed as one list whose head scrolls along with the posts. Two feeds flow in: the
 * main one gives the story groups, and the one for the chosen tab and tag gives the posts. Posts
 * are held back until the head has settled, then filtered by kind and by `newest`, a cut-off that
 * scrolling sets and lifts. A pull, a quick post, a retry and the post sheets share one reload.
 */
import { useCallback, useMemo, useRef, useState } from 'react';
import { FlatList, RefreshControl, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { EmptyList } from '../../../ui/EmptyList';
import { Failed } from '../../../ui/Failed';
import { FLOATING_BUTTON_ROOM, FloatingButton } from '../../../ui/FloatingButton';
import { fontOf } from '../../../ui/font';
import { Guard } from '../../../ui/Guard';
import { useLift } from '../../../ui/lift';
import { styles, useStyles } from '../../../ui/theme';
import { useKept, useVisitState } from '../../../ui/useKept';
import { useLastAnswer } from '../../../ui/useLastAnswer';
import { useLate } from '../../../ui/useLate';
import { useScrollPlace } from '../../../ui/useScrollPlace';
import { Waiting } from '../../../ui/Waiting';
import { postAlive, type SocialPost, type StoryGroup, storyGroups } from '../../posts';
import { POST_GONE } from '../../postView';
import { reloadFeeds } from '../../services/feeds';
import { useFeed, useTabFeed } from '../../services/useFeed';
import { PostCard } from '../PostCard';
import { usePostSheets } from '../usePostSheets';
import { FeedTabs, TagBar, Trends } from './filters';
import { HomeHead } from './HomeHead';
import { PublicarRapido } from './PublicarRapido';
import { Stories } from './Stories';

/** The posts wait at most this long for the stories and trends above them, which would push them down. */
const HEAD_MS = 2000;

/** The home tab: stories, a box to write in, and what people and channels published. */
export default function Inicio({ app }: { app: AppContext }) {
  const { session, api, nav } = app;
  const s = useStyles(makeStyles);
  const lift = useLift();
  // Whoever published something comes back to the top, where it shows.
  const [published] = useKept(session, 'published', '');
  // From more than a screen below the top until the head shows again, posts newer than this wait: they would push away
  // what is being read.
  const [newest, setNewest] = useVisitState(`newest ${published}`, Number.POSITIVE_INFINITY);
  // A ref, because the height is read only while scrolling and a change of it needs no new render.
  const headHeight = useRef(0);
  // The callback reads `shown`, which is declared further down, so it may run only once this
  // render has got past that line.
  const place = useScrollPlace<SocialPost>(published, (offset, height) => {
    // Between the two limits nothing changes, so small moves do not flip the cut-off. With a head
    // of 400 and a screen of 800, offset 900 sets it to the first shown post, 600 keeps it and 300
    // lifts it. The minimum lets it move only towards older posts until it is lifted.
    if (offset < headHeight.current) setNewest(Number.POSITIVE_INFINITY);
    else if (offset > height) setNewest((before) => Math.min(before, shown[0]?.created ?? before));
  });
  const [tab, setTab] = useVisitState('tab', 'for_you');
  const [tag, setTag] = useVisitState('tag', '');
  const [refreshing, setRefreshing] = useState(false);
  // The stories come from this feed whatever tab or tag is chosen, so filtering the posts leaves
  // the stories as they are.
  const main = useFeed(app);
  const { posts, loaded, error, now } = useTabFeed(app, tab, tag);
  const trends = useLastAnswer(api, 'trends', () => api.trending());
  const groups = useMemo(() => storyGroups(main.posts, session.userId, main.now), [main.posts, main.now, session]);
  // What was there before this visit shows at once.
  const [wasLoaded] = useState(loaded);
  // Failed trends count as settled, and so does an empty list, which is truthy; neither may hold
  // the posts back.
  const isHeadLoaded = main.loaded && !!(trends.value || trends.error);
  const isHeadLate = useLate(HEAD_MS, loaded && !isHeadLoaded);
  const isReady = loaded && (isHeadLoaded || wasLoaded || isHeadLate);
  // Of the kinds, only `status` and running lives are listed. If the cut-off would leave nothing,
  // the whole list shows instead: posts created at 50 and 60 with a cut-off of 40 both appear,
  // where an empty feed would mislead.
  const shown = useMemo(() => {
    const isListed = (post: SocialPost) => post.kind === 'status' || (post.kind === 'live' && postAlive(post, now));
    const listed = isReady ? posts.filter(isListed) : [];
    const older = listed.filter(({ created }) => created <= newest);
    return older.length ? older : listed;
  }, [isReady, posts, now, newest]);

  const reloadBoth = () => reloadFeeds(session);
  const { sheets, ...handlers } = usePostSheets(app, reloadBoth);
  const refresh = async () => {
    setRefreshing(true);
    await reloadBoth();
    setRefreshing(false);
  };
  // Taken out of `place` so that the callback below depends on the ref alone.
  const list = place.ref;
  // A tag tapped in a card may lie deep in the list, so the list jumps to the top, where the tag
  // bar appears. The trends call `setTag` directly, being in the head already.
  const followTag = useCallback(
    (followed: string) => {
      setTag(followed);
      list.current?.scrollToOffset({ offset: 0, animated: false });
    },
    [setTag, list],
  );
  // The user's own group plays only when it was the one opened. With own, A and B, opening A
  // passes A and B with start 0, while opening the own one passes all three. The index is looked
  // up after the filter, because a removed group shifts the others, and by identity, so `opened`
  // must come from `groups`.
  const openStories = (opened: StoryGroup) => {
    const played = groups.filter((group) => !group.mine || group === opened);
    nav.push({ k: 'story', groups: played, start: played.indexOf(opened) });
  };

  // An element and not a component function: a function made on each render would be a new
  // component type each time, and the text field inside would be remounted and lose its focus.
  const head = (
    <View onLayout={({ nativeEvent }) => (headHeight.current = nativeEvent.layout.height)}>
      <Stories
        app={app}
        groups={groups}
        onOpen={openStories}
        onCreate={() => nav.push({ k: 'create', mode: 'story' })}
      />
      <PublicarRapido app={app} onPosted={reloadBoth} />
      <FeedTabs tab={tab} onTab={setTab} />
      {tag ? (
        <TagBar tag={tag} onClear={() => setTag('')} />
      ) : (
        tab === 'for_you' && !!trends.value?.length && <Trends trends={trends.value} onTag={setTag} />
      )}
    </View>
  );
  // Used only when no post is listed, so an error does not take away posts already on screen.
  const empty = error ? <Failed text={error} onRetry={reloadBoth} /> : <Empty tab={tab} tag={tag} />;
  return (
    <View style={s.screen}>
      <HomeHead app={app} />
      <FlatList
        {...place}
        data={shown}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => (
          <Guard about={item} instead={() => <Text style={[s.line, s.broken]}>{POST_GONE}</Text>}>
            <PostCard app={app} post={item} now={now} {...handlers} onTag={followTag} />
          </Guard>
        )}
        ListHeaderComponent={head}
        ListEmptyComponent={isReady ? empty : <Waiting />}
        refreshControl={<RefreshControl refreshing={refreshing} onRefresh={refresh} />}
        initialNumToRender={6}
        windowSize={7}
        removeClippedSubviews
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={{ paddingBottom: lift + FLOATING_BUTTON_ROOM }}
      />
      <FloatingButton n="plus" label="Criar" onPress={() => nav.push({ k: 'create', mode: 'status' })} />
      {sheets}
    </View>
  );
}

/**
 * A chosen tag decides the title before the tab does.
 */
function Empty({ tab, tag }: { tab: string; tag: string }) {
  const ofTab = tab === 'channels' ? 'Nenhuma publicação dos seus canais ainda' : 'Nada por aqui ainda';
  return (
    <EmptyList
      icon="sparkles"
      title={tag ? `Nenhuma publicação com #${tag}` : ofTab}
      text="Siga pessoas e canais, ou publique algo para começar."
    />
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    screen: { flex: 1, backgroundColor: t.card },
    line: f(14, { lineHeight: 20, textAlign: 'center', color: t.mf }),
    broken: { padding: 16, borderBottomWidth: 1, borderBottomColor: t.bd },
  };
});
