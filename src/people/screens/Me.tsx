/*
 * Shows the signed-in user's avatar, name, presence and status message. The three texts are read
 * from the session through `useSession`, one selector each, and nothing can be edited here. The
 * avatar gets the same name and presence as the text beside it.
 */
import { Text, View } from 'react-native';
import { useSession } from '../../app/context';
import { presenceLabel } from '../../session/account/presence';
import type { ChatSession } from '../../session/ChatSession';
import { Avatar } from '../../ui/Avatar';
import { compact } from '../../ui/compact';
import { styles, useStyles } from '../../ui/theme';

/** Who is signed in, as others see them. */
export function Me({ session }: { session: ChatSession }) {
  const s = useStyles(makeStyles);
  const name = useSession(session, (of) => of.myName());
  const presence = useSession(session, (of) => of.myPresence());
  // Joined to the presence label by a dot, and only if it is not empty. While the presence is
  // `offline` the label stands alone, even though a message may still be set.
  const status = useSession(session, (of) => of.myStatusMsg());
  return (
    <View style={s.me}>
      <Avatar id={session.userId} name={name} size={60} presence={presence} />
      <View style={s.text}>
        <Text numberOfLines={1} style={s.name}>
          {name}
        </Text>
        <Text numberOfLines={2} style={s.status}>
          {presenceLabel(presence)}
          {presence !== 'offline' && !!status && ` · ${status}`}
        </Text>
      </View>
    </View>
  );
}

const makeStyles = styles((t, look) => {
  // `k` scales the text sizes and the line height together, so lines keep their proportion; the
  // avatar stays at 60. Where `compact` gives no font, the theme's own is used.
  const { k, ff = t.font } = compact(look);
  return {
    me: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 16,
      paddingHorizontal: 18,
      paddingTop: 8,
      paddingBottom: 18,
      backgroundColor: t.card,
    },
    text: { flex: 1, gap: 3 },
    name: { fontFamily: ff, fontSize: 18 * k, fontWeight: '700', color: t.fg },
    status: { fontFamily: ff, fontSize: 13.5 * k, lineHeight: 19 * k, color: t.mf },
  };
});
