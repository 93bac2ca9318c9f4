import { useContext } from 'react';
import { Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { isRecording } from '../../platform/sound/voiceMessages';
import { typingText } from '../../text/chatTexts';
import { MONO } from '../../themes/themeTokens';
import { Avatar } from '../../ui/Avatar';
import { LookContext, styles, useStyles } from '../../ui/theme';
import { useSession } from '../../ui/useSession';

/** Who is typing in a room. Its height is reserved while nobody is, to avoid a layout shift of the lines above. */
export function TypingLine({ app: { session }, roomId }: { app: AppContext; roomId: string }) {
  const s = useStyles(makeStyles);
  const isCompact = useContext(LookContext) === 'compact';
  const names = useSession(session, (of) => of.typing(roomId));
  const members = useSession(session, (of) => of.members(roomId));
  const first = members.find(({ id, typing }) => typing && id !== session.userId);
  return (
    // A voice message would record the screen reader.
    <View role="status" aria-live={isRecording() ? 'off' : 'polite'} style={s.line}>
      {names.length > 0 && !isCompact && first && <Avatar id={first.id} name={first.name} size={18} />}
      {names.length > 0 && <Text style={s.text}>{typingText(names)}</Text>}
    </View>
  );
}

const makeStyles = styles((t, look) => ({
  line: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 28, paddingHorizontal: 14 },
  text:
    look === 'compact'
      ? { fontFamily: MONO, fontSize: 11, lineHeight: 17, color: t.mf }
      : { fontFamily: t.font, fontSize: 12, color: t.mf },
}));
