/*
 * Shows the topics of a channel's forum, narrowed first by category and then by view. The category
 * list feeds both the rows and the counts on the view chips, while the unread counts on the
 * category chips come from all loaded topics. Opening a topic, by a press or after publishing one,
 * goes through the same callback, which notes that the user is going deeper rather than leaving.
 */
import { useCallback, useMemo, useRef, useState } from 'react';
import { FlatList, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { MINUTE } from '../../../base/calendar';
import { counted } from '../../../base/strings';
import { WelcomeCard } from '../../../chat/screens/WelcomeCard';
import { Answered } from '../../../ui/Answered';
import { Chip, ChipRow } from '../../../ui/Chip';
import { EmptyList } from '../../../ui/EmptyList';
import { fontOf } from '../../../ui/font';
import { Tag } from '../../../ui/Tag';
import { HeadBtn, TopBar } from '../../../ui/TopBar';
import { styles, useStyles } from '../../../ui/theme';
import { useClock } from '../../../ui/useClock';
import { useVisitState } from '../../../ui/useKept';
import { useScrollPlace } from '../../../ui/useScrollPlace';
import { useSession } from '../../../ui/useSession';
import { Waiting } from '../../../ui/Waiting';
import { type ForumTopic, filterForum, forumView } from '../../forum';
import { agoText, channelName, type ForumViewName, noTopicsText } from '../../forumTexts';
import { useForum, useUnread } from '../../services/useForum';
import { NewTopic } from './NewTopic';
import { TopicRow } from './TopicRow';

/**
 * The view recentes is not here because it has a chip of its own and is what the screen returns to
 * when an active narrow view is pressed again.
 */
const NARROW_VIEWS = [
  ['sem-resposta', 'Sem resposta'],
  ['resolvidos', 'Resolvidos'],
] as const;

/** A channel's topics, with what is new in them. */
export default function Forum({ app, roomId }: { app: AppContext; roomId: string }) {
  const { session, nav } = app;
  const s = useStyles(makeStyles);
  const forum = useSession(session, (of) => of.community(roomId).forum);
  // These three flags leave one of three cases: the user may post and sees the button, must first
  // accept the rules and sees the welcome card, or may do neither. Turning the forum off rules out
  // the first two.
  const isAllowed = useSession(session, (of) => of.canPostForum(roomId)) && forum.on;
  const mustAccept = useSession(session, (of) => of.rulesPending(roomId)) && isAllowed;
  const mayPost = isAllowed && !mustAccept;
  const channel = useSession(session, (of) => channelName(of, roomId));
  const topics = useForum(session, roomId);
  // Going into a topic is not leaving the forum: the other topics stay unread.
  const goesIn = useRef(false);
  // The callback reads the ref when it is called, so it sees a value set after the last render. It
  // is true only if the complete list was loaded and no topic is being opened.
  const isUnread = useUnread(app, roomId, () => topics.whole && !goesIn.current);
  const [category, setCategory] = useVisitState('category', '');
  const [view, setView] = useVisitState<ForumViewName>('view', 'recentes');
  const place = useScrollPlace<ForumTopic>();
  // When the sheet has published, a post id leads straight to the new topic. Without an id the
  // list is loaded again instead.
  const [writing, setWriting] = useState(false);

  // Kept apart from the view filter so that the view chips can count within the chosen category.
  // Both steps are memoised, since the screen also renders each minute for the clock.
  const inCategory = useMemo(() => filterForum(topics.value ?? [], '', category).reverse(), [topics.value, category]);
  const shown = useMemo(() => forumView(inCategory, view), [inCategory, view]);
  // Counted over every category, not just the chosen one, so that the other chips can show that
  // they have something new.
  const unread = topics.value?.filter(isUnread) ?? [];
  // A map keeps the order of insertion, so the chips follow the order of the forum's categories. A
  // topic with no category, or with one that is no longer listed, gets no name in its row.
  const names = new Map(forum.categories.map(({ id, name }) => [id, name]));
  // The clock ticks each minute to keep the ago texts moving, and the session converts its time to
  // server time before they are worked out.
  const now = session.serverNow(useClock(MINUTE));

  // Keeps its identity between renders, so the rows do not get a new onOpen each time the screen
  // renders.
  const open = useCallback(
    (postId: string) => {
      // Must be set before the push, so that it already holds when this screen loses its place to
      // the topic.
      goesIn.current = true;
      nav.push({ k: 'topic', roomId, postId });
    },
    [nav, roomId],
  );

  // A function, because Answered decides when there is something to draw. While the list is
  // incomplete, the footer shows a waiting sign and the empty text is held back, as topics may
  // still arrive.
  const list = () => (
    <FlatList
      {...place}
      data={shown}
      keyExtractor={({ id }) => id}
      initialNumToRender={12}
      maxToRenderPerBatch={12}
      windowSize={7}
      removeClippedSubviews
      contentContainerStyle={s.list}
      ListEmptyComponent={topics.whole ? <EmptyList text={noTopicsText(view, !!category, mayPost)} /> : undefined}
      ListFooterComponent={topics.whole ? undefined : <Waiting />}
      renderItem={({ item }) => (
        <TopicRow
          topic={item}
          category={names.get(item.category ?? '')}
          ago={agoText(item.lastActivity, now)}
          unread={isUnread(item)}
          onOpen={open}
        />
      )}
    />
  );
  return (
    <View style={s.screen}>
      <TopBar
        onBack={nav.back}
        title={forum.label}
        right={mayPost && <HeadBtn n="plus" label="Novo tópico" onPress={() => setWriting(true)} />}
      />
      {names.size > 0 && (
        <ChipRow border={false}>
          {[['', 'Todos'] as const, ...names].map(([id, name]) => {
            // The entry for all topics has an empty id, which lets each topic through. With 5
            // unread topics, 2 of them in one category, it shows 5 and that category's chip shows
            // 2.
            const count = unread.filter((topic) => !id || topic.category === id).length;
            return (
              <Chip
                key={id}
                label={name}
                name={count ? `${name}, ${count} com novidade` : name}
                count={count}
                on={id === category}
                onPress={() => setCategory(id)}
              />
            );
          })}
        </ChipRow>
      )}
      <ChipRow>
        <Chip variant="dark" label="Recentes" on={view === 'recentes'} onPress={() => setView('recentes')} />
        {NARROW_VIEWS.map(([its, label]) => {
          // Counts what the view would show if it were chosen, whichever view is active. With 3
          // matches the label ends in 3, and with none it stands without a number.
          const count = forumView(inCategory, its).length;
          return (
            <Chip
              key={its}
              variant="dark"
              label={count ? `${label} · ${count}` : label}
              on={view === its}
              onPress={() => setView(view === its ? 'recentes' : its)}
            />
          );
        })}
      </ChipRow>
      <View style={s.about}>
        {!!channel && <Tag label={`ligado a ${channel}`} icon="link" tone="muted" />}
        {topics.whole && <Text style={s.count}>{counted(shown.length, 'tópico')}</Text>}
      </View>
      {forum.on ? (
        <Answered wide answer={topics}>
          {list}
        </Answered>
      ) : (
        <EmptyList text="O fórum está desligado neste canal." />
      )}
      {mustAccept && <WelcomeCard app={app} roomId={roomId} />}
      {writing && (
        <NewTopic
          app={app}
          roomId={roomId}
          forum={forum}
          category={category}
          onClose={() => setWriting(false)}
          onPublished={(postId) => (postId ? open(postId) : topics.load())}
        />
      )}
    </View>
  );
}

/**
 * In about, the count sits at the far end while the channel tag is there, and moves to the start
 * when it is the only item.
 */
const makeStyles = styles((t, look) => ({
  screen: { flex: 1, backgroundColor: t.bg },
  about: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 12,
    paddingHorizontal: 16,
    paddingVertical: 8,
  },
  count: fontOf(t, look)(12.5, { color: t.mf }),
  list: { paddingBottom: 90 },
}));
