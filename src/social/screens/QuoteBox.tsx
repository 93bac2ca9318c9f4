/*
 * Draws a quoted post as a small frame with its author and at most four lines of its text. It
 * handles no taps itself, so the parent decides what a press does, and it doesn't go on to a quote
 * within the quote.
 */
import { Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { fontOf } from '../../ui/font';
import { styles, useStyles } from '../../ui/theme';
import type { SocialPost } from '../posts';
import { contentWord } from '../postView';
import { useName } from '../services/useName';

/** A quoted post inside another. */
export function QuoteBox({ app: { session }, post }: { app: AppContext; post: SocialPost }) {
  const s = useStyles(makeStyles);
  const name = useName(session, post.author);
  // Without a body, a word for the content takes its place, and if there is none either, the name
  // stands alone. The `!!` matters: React Native doesn't allow a bare string, even an empty one,
  // directly in a `View`.
  return (
    <View style={s.box}>
      <Text numberOfLines={1} style={s.name}>
        {name}
      </Text>
      {post.body ? (
        <Text numberOfLines={4} style={s.body}>
          {post.body}
        </Text>
      ) : (
        !!contentWord(post) && <Text style={[s.body, s.muted]}>{contentWord(post)}</Text>
      )}
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    box: { gap: 2, paddingHorizontal: 12, paddingVertical: 10, borderWidth: 1, borderColor: t.bd, borderRadius: 12 },
    name: f(14, { fontWeight: '700' }),
    body: f(14, { lineHeight: 19 }),
    muted: { color: t.mf },
  };
});
