/*
 * Shows one post in full with its replies and lets the user answer. The post from the route is
 * drawn at once, unless it is a reply, while `useThread` loads the thread, whose own post then
 * takes over. Where there are threads, the reply buttons of the post and of its replies call
 * `answer`, which drives the field of `PostReplyBar` through a ref. Sending a reply loads the
 * thread again, and so does closing the menu on somebody else's post.
 */
import { useCallback, useRef, useState } from 'react';
import { Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { MINUTE } from '../../base/calendar';
import { ignore } from '../../base/ignore';
import { counted } from '../../base/strings';
import { MenuSheet } from '../../chat/screens/MenuSheet';
import { useMenuFollow } from '../../chat/services/useMenuFollow';
import { openDmFor } from '../../people/services/dmGate';
import { Avatar } from '../../ui/Avatar';
import { EmptyList } from '../../ui/EmptyList';
import { Failed } from '../../ui/Failed';
import { fontOf } from '../../ui/font';
import { HeadedList } from '../../ui/HeadedList';
import { HeadBtn, TopBar } from '../../ui/TopBar';
import { styles, useStyles } from '../../ui/theme';
import { useClock } from '../../ui/useClock';
import { useScrollPlace } from '../../ui/useScrollPlace';
import { Waiting } from '../../ui/Waiting';
import { canThread } from '../postActions';
import type { SocialPost } from '../posts';
import { ago, nameOf, POST_GONE } from '../postView';
import { postScreenItems } from '../services/postScreenItems';
import { useName } from '../services/useName';
import { usePostChannel } from '../services/usePostChannel';
import { useThread } from '../services/useThread';
import { PostReply } from './PostReply';
import { PostReplyBar, type ReplyField } from './PostReplyBar';
import { ShareSheet } from './ShareSheet';
import { WholePost } from './WholePost';

interface Props {
  app: AppContext;
  post: SocialPost;
}

/** One post with all that it holds, its replies, and a field for one more. */
export default function PostScreen({ app, post: opened }: Props) {
  const { session, api, nav } = app;
  const s = useStyles(makeStyles);
  // A thread has one level: a reply shows in that of its post.
  const { value: thread, error, load } = useThread(app, opened.parent_id ?? opened.id);
  // `thread` is undefined until something is loaded and null when the post is gone. In the first
  // case the post from the route stands in, so the screen isn't blank.
  const post = thread?.post ?? opened;
  const { author } = post;
  const name = useName(session, author);
  const channel = usePostChannel(session, post.room_id);
  // One state for both sheets, so that they can't be open together.
  const [sheet, setSheet] = useState<'menu' | 'share'>();
  const field = useRef<ReplyField>(null);
  const place = useScrollPlace();
  // The ages of the post and of all its replies are reckoned from this one time.
  const now = session.serverNow(useClock(MINUTE));
  // The empty dependency list keeps the function the same, without which every memoized
  // `PostReply` would redraw at each render. The ref is read at the call, so the current field is
  // reached, and nothing happens if there is none. Called without an id, it only focuses.
  const answer = useCallback((userId?: string) => field.current?.begin(userId), []);

  // Used in two places: as the whole content when a reply was opened and its post isn't there yet,
  // and below a post whose thread is still to come.
  const waiting = error ? <Failed text={error} onRetry={load} /> : <Waiting />;
  // A reply alone isn't the post that is shown here, answered and deleted.
  if (thread === null || (!thread && opened.parent_id)) {
    return (
      <View style={s.screen}>
        <TopBar onBack={nav.back} title="Publicação" />
        {thread === null ? <EmptyList text={POST_GONE} /> : waiting}
      </View>
    );
  }
  // From here on `thread` isn't null, and no hook may be added: the early return above would skip
  // it in some renders.
  const hasThread = canThread(api);
  const share = () => setSheet('share');
  // Choosing to share in the menu sets the sheet to 'share'. If the menu then closes, the update
  // sees the current value and leaves it alone; setting undefined outright would shut the share
  // sheet again.
  const closeMenu = () => {
    setSheet((open) => (open === 'menu' ? undefined : open));
    // A block or the end of a friendship may take the post away.
    if (author !== session.userId) load();
  };
  // Undefined without a thread, and then there is no heading at all. A loaded thread with 0
  // replies gets the text for none.
  const count = thread?.replies.length;
  const head = (
    <>
      <WholePost
        app={app}
        post={post}
        onReply={() => (hasThread ? answer() : ignore(openDmFor(app, author, name)))}
        onShare={share}
      />
      {thread && (
        <Text role="heading" aria-level={2} style={s.count}>
          {count ? counted(count, 'resposta') : 'Nenhuma resposta ainda'}
        </Text>
      )}
      {hasThread && !thread && waiting}
    </>
  );
  // The field is missing only on the user's own post where there are no threads, as there is
  // nobody to write to. With taps set to 'handled', a button in the list works while the keyboard
  // is open, where the first tap would otherwise just close the keyboard.
  return (
    <View style={s.screen}>
      <TopBar
        small
        onBack={nav.back}
        lead={<Avatar id={author} name={name} size={36} />}
        title={name}
        sub={`${channel ? `#${channel.name} · ` : ''}${ago(post.created, now)}`}
        titleName={`Perfil de ${name}`}
        onTitle={() => nav.push({ k: 'profile', userId: author })}
        right={<HeadBtn n="dotsV" label="Mais opções" onPress={() => setSheet('menu')} />}
      />
      <HeadedList
        {...place}
        head={head}
        data={thread?.replies}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => <PostReply app={app} post={item} ago={ago(item.created, now)} onAnswer={answer} />}
        initialNumToRender={21}
        windowSize={7}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={s.list}
      />
      {(hasThread || author !== session.userId) && (
        <PostReplyBar ref={field} app={app} post={post} name={name} onSent={load} />
      )}
      {sheet === 'menu' && <Menu app={app} post={post} onShare={share} onClose={closeMenu} />}
      {sheet === 'share' && <ShareSheet app={app} post={post} onClose={() => setSheet(undefined)} />}
    </View>
  );
}

/**
 * A component of its own, so that `useMenuFollow` runs only while the menu is open; the screen
 * couldn't call the hook conditionally.
 */
function Menu({ app, post, onShare, onClose }: Props & { onShare(): void; onClose(): void }) {
  const isMine = post.author === app.session.userId;
  // On the user's own post there is nobody to follow, so the hook is still called, but with
  // undefined.
  useMenuFollow(app, isMine ? undefined : post.author);
  const title = isMine ? 'Publicação' : nameOf(app.session, post.author);
  return <MenuSheet open title={title} items={postScreenItems(app, post, onShare)} onClose={onClose} />;
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    screen: { flex: 1, backgroundColor: t.card },
    list: { paddingBottom: 16 },
    count: f(13.5, { paddingHorizontal: 16, paddingTop: 14, fontWeight: '700', color: t.mf }),
  };
});
