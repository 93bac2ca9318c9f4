/*
 * Draws one reply with its author, age, text and actions. It is memoized with React's default
 * comparison, so it relies on the parent to pass the same `app`, `post` and `onAnswer` objects
 * from one render to the next. Without an `onShare`, its actions have no share button.
 */
import { memo } from 'react';
import { Pressable, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { Avatar } from '../../ui/Avatar';
import { fontOf } from '../../ui/font';
import { styles, useStyles } from '../../ui/theme';
import type { SocialPost } from '../posts';
import { useName } from '../services/useName';
import { useVerified } from '../services/useVerified';
import { PostActions } from './PostActions';
import { PostText } from './PostText';
import { VerifiedBadge } from './VerifiedBadge';

interface Props {
  app: AppContext;
  post: SocialPost;
  /**
   * The finished text and not a time: two equal strings compare equal, so a tick of the clock
   * redraws only the replies whose age reads differently.
   */
  ago: string;
  /**
   * Gets the id of the reply's author, not the reply itself. The answer goes to the same post,
   * with a mention of that person.
   */
  onAnswer(userId: string): void;
}

/** A reply on the screen of its post. */
export const PostReply = memo(function PostReply({ app, post, ago, onAnswer }: Props) {
  const { session, api, nav } = app;
  const { author: userId } = post;
  const s = useStyles(makeStyles);
  const name = useName(session, userId);
  const isVerified = useVerified(api, [userId])(userId);
  return (
    <View role="article" style={s.reply}>
      <Pressable
        role="button"
        aria-label={`Perfil de ${name}`}
        onPress={() => nav.push({ k: 'profile', userId })}
        style={s.avatar}
      >
        <Avatar id={userId} name={name} size={32} />
      </Pressable>
      <View style={s.words}>
        <View style={s.line}>
          <Text numberOfLines={1} style={s.name}>
            {name}
          </Text>
          {isVerified && <VerifiedBadge s={14} />}
          <Text style={s.age}>{ago}</Text>
        </View>
        <PostText selectable body={post.body} size={14.5} style={s.body} />
        <PostActions app={app} post={post} onReply={() => onAnswer(userId)} />
      </View>
    </View>
  );
});

/**
 * `words` takes the width that the avatar leaves. The name may shrink, so a long one is cut and
 * the age keeps its place.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    reply: { flexDirection: 'row', alignItems: 'flex-start', gap: 10, paddingHorizontal: 16, paddingTop: 12 },
    avatar: { borderRadius: 16 },
    words: { flex: 1, gap: 2 },
    line: { flexDirection: 'row', alignItems: 'center' },
    name: f(14, { flexShrink: 1, fontWeight: '700' }),
    age: f(13, { marginLeft: 8, color: t.mf }),
    body: { overflow: 'hidden' },
  };
});
