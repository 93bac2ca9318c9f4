/*
 * Draws one post of a list as a card: the author, then the picture or text, then poll, quote,
 * actions and replies. The content comes from `shown`, which is another object than `post` when
 * the entry is a repost. The card's one state is whether its replies are open; the reply button,
 * the line of repliers and the inline list share it. `memo` with its own comparison spares the
 * card a redraw when just the list's clock moves on.
 */
import { memo, useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import { openDmFor } from '../../people/services/dmGate';
import { Avatar } from '../../ui/Avatar';
import { fontOf } from '../../ui/font';
import { Icon } from '../../ui/Icon';
import { IconBtn } from '../../ui/IconBtn';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useSession } from '../../ui/useSession';
import { repliesLine } from '../feed';
import { canThread } from '../postActions';
import { liveScheduled, type SocialPost } from '../posts';
import { ago, clockTexts, isOnAir, mediaOf, nameOf, POST_GONE, shownPost } from '../postView';
import { useMarks } from '../services/useMarks';
import { useName } from '../services/useName';
import { usePostChannel } from '../services/usePostChannel';
import { useVerified } from '../services/useVerified';
import { ChannelLink } from './ChannelLink';
import { InlineReplies } from './InlineReplies';
import { LiveBox } from './LiveBox';
import { Media } from './Media';
import { PollView } from './PollView';
import { PostActions } from './PostActions';
import { LISTED_LINES, PostText } from './PostText';
import { QuoteBox } from './QuoteBox';
import { VerifiedBadge } from './VerifiedBadge';

/** The callbacks get the post as an argument, so that all cards of a list share them and `memo` holds. */
interface Props {
  app: AppContext;
  post: SocialPost;
  /** The current time, shared by all cards of the list. */
  now?: number;
  /**
   * Gets the post that is shown, so for a repost the original one, as `onShare` does. `onMenu`
   * gets the list's own entry instead.
   */
  onOpen(post: SocialPost): void;
  onMenu(post: SocialPost): void;
  onShare?(post: SocialPost): void;
  onTag?(tag: string): void;
}

/** The comparison for `memo`: a later `now` redraws only the cards whose texts it changes. */
const looksTheSame = ({ now: was, ...before }: Props, { now, ...props }: Props): boolean =>
  (Object.keys({ ...before, ...props }) as (keyof typeof props)[]).every((key) => before[key] === props[key]) &&
  (was === now || clockTexts(props.post, was) === clockTexts(props.post, now));

/**
 * `looksTheSame` goes through the keys of the old and the new props together, so a callback that
 * appears or disappears counts as a change. It compares by identity: a list that passes a new
 * arrow function at each render redraws all its cards. A changed `now` matters only if
 * `clockTexts` gives another result for the same post.
 */
export const PostCard = memo(function PostCard({ app, post, now: clock, onOpen, onMenu, onShare, onTag }: Props) {
  const { session, api, nav } = app;
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Identity matters here: the line with the reposter's name appears when `shown !== post`, so a
  // copy of an ordinary post would be labelled as a repost.
  const shown = shownPost(post);
  const { author, body } = shown;
  const name = useName(session, author);
  const presence = useSession(session, (of) => of.presenceOf(author));
  // Worked out for ordinary posts too, although only reposts show it, because a hook can't be
  // called conditionally.
  const reposter = useSession(session, (of) => (post.author === of.userId ? 'Você' : nameOf(of, post.author)));
  const channel = usePostChannel(session, shown.room_id);
  // The hook takes a list of ids and returns a lookup, which is called at once for the single
  // author.
  const isVerified = useVerified(api, [author])(author);
  // Lives in the card, so the replies are closed again after the list has unmounted the card and
  // mounts it anew.
  const [showsReplies, setShowsReplies] = useState(false);

  // Without a `now` from the list, the time is read at each render, and the age stands still until
  // something else redraws the card.
  const now = clock ?? session.serverNow();
  const age = ago(shown.created, now);
  // A live post shows neither poll nor quote. It has its action buttons only while it is on air or
  // still scheduled.
  const isLive = shown.kind === 'live';
  // Chooses between two layouts. With a picture, the body comes below the actions as a caption,
  // led by the author's name. Without one, the body takes the picture's place and a tap on it
  // opens the post. A live post belongs to the first kind even with no media, as `LiveBox` fills
  // the space.
  const hasPicture = isLive || mediaOf(shown).length > 0;
  const open = () => onOpen(shown);
  const openProfile = () => nav.push({ k: 'profile', userId: author });
  // Wired up only where the API has threads. Without them, the reply button opens a private
  // conversation with the author, and `showsReplies` stays false.
  const toggleReplies = () => setShowsReplies(!showsReplies);
  // Shared by the two places where the body can stand. The one without a picture passes `size`
  // again after the spread, so 15.5 wins over 14.5 there.
  const words = { body, size: 14.5, numberOfLines: LISTED_LINES, onTag };

  return (
    <View role="article" style={s.card}>
      {shown !== post && (
        <View style={s.repost}>
          <Icon n="repeat" s={14} c={t.mf} />
          <Text numberOfLines={1} style={s.reposter}>{`${reposter} repostou`}</Text>
        </View>
      )}
      <View style={s.head}>
        <Pressable role="button" aria-label={`Perfil de ${name}`} onPress={openProfile} style={s.avatar}>
          <Avatar id={author} name={name} size={36} presence={presence} />
        </Pressable>
        <View style={s.who}>
          <View style={s.line}>
            <Text numberOfLines={1} onPress={openProfile} style={s.name}>
              {name}
            </Text>
            {isVerified && <VerifiedBadge s={15} />}
            <Text style={s.age}>{`· ${age}`}</Text>
          </View>
          {channel && <ChannelLink app={app} channel={channel} size={14} />}
        </View>
        <IconBtn n="dots" label="Mais opções" color={t.mf} onPress={() => onMenu(post)} />
      </View>

      <View>
        <Pressable
          role="button"
          aria-label={`${name}${channel ? ` em #${channel.name}` : ''}, ${age}: ${body}`}
          onPress={open}
          style={({ pressed }) => [!hasPicture && s.behind, pressed && (hasPicture ? s.dimmed : s.tinted)]}
        >
          {isLive ? <LiveBox session={session} post={shown} now={now} /> : <Media session={session} post={shown} />}
        </Pressable>
        {/* Without a picture, the text opens the post. It lies over the button, which can't contain its links. */}
        {!hasPicture && !!body && <PostText {...words} size={15.5} onPress={open} style={s.words} />}
      </View>

      <View style={s.foot}>
        {!isLive && shown.poll && (
          <View style={s.part}>
            <PollView app={app} post={shown} />
          </View>
        )}
        {!isLive && !!shown.repost_of && (
          <Pressable
            role="button"
            aria-label="Abrir a publicação"
            onPress={open}
            style={({ pressed }) => [s.part, pressed && s.dimmed]}
          >
            {shown.quoted ? <QuoteBox app={app} post={shown.quoted} /> : <Text style={s.muted}>{POST_GONE}</Text>}
          </Pressable>
        )}
        {(!isLive || isOnAir(shown) || liveScheduled(shown, now)) && (
          <PostActions
            app={app}
            post={shown}
            showsReplies={showsReplies}
            onReply={canThread(api) ? toggleReplies : () => ignore(openDmFor(app, author, name))}
            onShare={onShare && (() => onShare(shown))}
          />
        )}
        {hasPicture && !!body && (
          <PostText {...words} lead={<Text onPress={openProfile} style={s.bold}>{`${name} `}</Text>} />
        )}
        {canThread(api) && <Replies app={app} post={shown} isOpen={showsReplies} onPress={toggleReplies} />}
        {showsReplies && <InlineReplies app={app} post={shown} onClose={toggleReplies} />}
      </View>
    </View>
  );
}, looksTheSame);

interface RepliesProps extends Pick<Props, 'app' | 'post'> {
  isOpen: boolean;
  onPress(): void;
}

/** How many answered, and who. */
function Replies({ app: { session, api }, post, isOpen, onPress }: RepliesProps) {
  const s = useStyles(makeStyles);
  // The defaults cover marks that carry no reply count or no repliers: the line is then made from
  // 0 and an empty list.
  const [{ replies = 0, repliers = [] }] = useMarks(api, post);
  // The selector returns the finished line and not the list of names, since `map` makes a new
  // array at each call, which is never identical to the one before.
  const line = useSession(session, (of) =>
    repliesLine(
      replies,
      repliers.map((id) => nameOf(of, id)),
    ),
  );
  // Must stay below the hooks, as React needs the same hooks in the same order at every render,
  // with or without a line to show.
  if (!line) return null;
  return (
    <Pressable role="button" aria-expanded={isOpen} hitSlop={6} onPress={onPress} style={s.replies}>
      <Text numberOfLines={1} style={s.muted}>
        {line}
      </Text>
    </Pressable>
  );
}

/**
 * `behind` takes the button out of the layout and stretches it over the box, so that the text
 * alone gives the height. `who` takes the free width, and within its line the name can shrink
 * while the age can't: a long name is cut before the age is. The avatar's radius of 18 is half its
 * size of 36.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    card: { borderBottomWidth: 1, borderBottomColor: t.bd, backgroundColor: t.card },
    repost: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      minHeight: 30,
      paddingHorizontal: 16,
      paddingTop: 12,
    },
    reposter: f(12.5, { flexShrink: 1, fontWeight: '600', color: t.mf }),
    head: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      paddingLeft: 16,
      paddingRight: 8,
      paddingVertical: 10,
    },
    avatar: { borderRadius: 18 },
    who: { flex: 1, gap: 1 },
    line: { flexDirection: 'row', alignItems: 'center' },
    name: f(14.5, { flexShrink: 1, fontWeight: '700' }),
    age: f(13, { flexShrink: 0, marginLeft: 5, color: t.mf }),
    behind: { position: 'absolute', inset: 0 },
    dimmed: { opacity: 0.8 },
    tinted: { backgroundColor: t.sec },
    words: { paddingHorizontal: 16, pointerEvents: 'box-none' },
    foot: { gap: 6, paddingHorizontal: 16, paddingTop: 6, paddingBottom: 10 },
    part: { marginTop: 4 },
    bold: { fontWeight: '700' },
    replies: { alignSelf: 'flex-start', maxWidth: '100%', paddingVertical: 2, borderRadius: 4 },
    muted: f(13.5, { color: t.mf }),
  };
});
