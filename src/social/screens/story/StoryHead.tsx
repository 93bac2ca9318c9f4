/*
 * Draws the top of the story screen: one progress bar per post, the owner's button, and the pause
 * and close buttons. A group with a roomId is shown as a channel, and one without as its author.
 * The pause state lives in the parent, which gets the wanted value back through a callback.
 * Elapsed time arrives as a cell that only the bars subscribe to, so a tick redraws them and not
 * the whole head.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import type { Cell } from '../../../base/cell';
import { Redondo, SHADE, Words } from '../../../media/screens/Darkroom';
import { MONO } from '../../../themes/themeTokens';
import { Avatar } from '../../../ui/Avatar';
import { ChanBadge } from '../../../ui/ChanBadge';
import { useCell } from '../../../ui/useCell';
import type { SocialPost, StoryGroup } from '../../posts';
import { ago } from '../../postView';
import type { PostChannel } from '../../services/usePostChannel';
import { STORY_MS, storyLine } from '../../storyPlay';

interface Props {
  app: AppContext;
  group: StoryGroup;
  /** Whose stories these are, unless a person's. */
  channel?: PostChannel;
  post: SocialPost;
  /** The author's name. */
  name: string;
  /**
   * Must be in the same unit as STORY_MS, because Bars divides one by the other.
   */
  elapsed: Cell<number>;
  paused: boolean;
  /**
   * Receives the state that is wanted, not a request to toggle.
   */
  onPause(paused: boolean): void;
  /** Opens the channel, or else the author's profile. */
  onOwner(): void;
}

/** The progress bars of a group of stories, and whose it is. */
export function StoryHead({ app: { session, nav }, group, channel, post, name, elapsed, ...actions }: Props) {
  const { paused, onPause, onOwner } = actions;
  const { roomId } = group;
  // The fallback shows until the channel is known; the owner button is disabled for that time, as
  // its target is not ready.
  const channelName = channel?.name ?? 'canal';
  // Read once, so that the post's age and the line under the name are reckoned from the same
  // moment.
  const now = session.serverNow();
  return (
    <View style={s.head}>
      <Bars posts={group.posts} post={post} elapsed={elapsed} />
      <View style={s.row}>
        <View role="heading" aria-level={1} style={[s.row, s.owner]}>
          <Pressable
            role="button"
            aria-label={roomId ? `Abrir #${channelName}` : `Perfil de ${name}`}
            disabled={!!roomId && !channel}
            onPress={onOwner}
            style={[s.row, s.owner]}
          >
            {roomId ? (
              <ChanBadge name={channelName} avatar={channel?.avatar} session={session} size={36} />
            ) : (
              <Avatar id={post.author} name={name} size={36} />
            )}
            <View style={s.owner}>
              <View style={s.line}>
                <Words numberOfLines={1} style={[s.name, !!roomId && s.mono]}>
                  {roomId ? channelName : name}
                </Words>
                <Words style={s.age}>{` · ${ago(post.created, now)}`}</Words>
              </View>
              <Words style={s.under}>{storyLine(group, post, now)}</Words>
            </View>
          </Pressable>
        </View>
        <Redondo
          n={paused ? 'play' : 'pause'}
          size={40}
          label={paused ? 'Continuar' : 'Pausar'}
          onPress={() => onPause(!paused)}
        />
        <Redondo n="x" size={40} label="Fechar" onPress={nav.back} />
      </View>
    </View>
  );
}

function Bars({ posts, post, elapsed }: Pick<Props, 'post' | 'elapsed'> & { posts: SocialPost[] }) {
  const played = useCell(elapsed) / STORY_MS;
  // indexOf compares by identity, so `post` must be the very object in `posts`; an equal copy
  // would give -1 and leave every bar short.
  const current = posts.indexOf(post);
  // Counts the bars that are filled, fractions included; each bar then takes its own share,
  // clamped to 0–1. With three posts, the second one half played gives 1 + 0.5 = 1.5, and widths
  // of 100%, 50% and 0%. A live has no length to measure, so its bar is full at once: in the same
  // place it gives 2, and widths of 100%, 100% and 0%.
  const reached = current + (post.kind === 'live' ? 1 : played);
  return (
    <View
      role="progressbar"
      aria-label="Story"
      aria-valuemin={1}
      aria-valuemax={posts.length}
      aria-valuenow={current + 1}
      style={s.bars}
    >
      {posts.map(({ id }, place) => (
        <View key={id} style={s.bar}>
          <View style={[s.full, { width: `${100 * Math.min(1, Math.max(0, reached - place))}%` }]} />
        </View>
      ))}
    </View>
  );
}

const s = StyleSheet.create({
  head: { gap: 8, padding: 10, backgroundColor: SHADE },
  bars: { flexDirection: 'row', gap: 3 },
  bar: { flex: 1, height: 3, borderRadius: 2, backgroundColor: 'rgba(255,255,255,.35)', overflow: 'hidden' },
  full: { height: 3, backgroundColor: '#fff' },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  owner: { flex: 1, borderRadius: 10 },
  line: { flexDirection: 'row', alignItems: 'baseline' },
  name: { flexShrink: 1, fontSize: 15, fontWeight: '700' },
  mono: { fontFamily: MONO },
  age: { flexShrink: 0, fontSize: 13 },
  under: { fontSize: 12 },
});
