import { Pressable, Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useSession } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import { Icon } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { avisoDaCifra } from '../keyState';

interface Props {
  session: ChatSession;
  dismissed: boolean;
  onDismiss(): void;
}

/** Tells that encrypted conversations don't open on this device. */
export function CifraBanner({ session, dismissed, onDismiss }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { top } = useSafeAreaInsets();
  const aviso = useSession(session, ({ e2ee }) => avisoDaCifra(e2ee.state));
  if (dismissed || !aviso) return null;
  return (
    <View role="alert" style={[s.bar, { paddingTop: 10 + top }]}>
      <Icon n="info" s={18} c={t.de} />
      <Text style={s.text}>{aviso}</Text>
      <Pressable role="button" aria-label="Fechar aviso" hitSlop={8} onPress={onDismiss}>
        <Icon n="x" s={16} c={t.mf} />
      </Pressable>
    </View>
  );
}

const makeStyles = styles((t) => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingBottom: 10,
    borderBottomWidth: 1,
    borderBottomColor: t.de,
    backgroundColor: `${t.de}1A`,
  },
  text: { flex: 1, fontFamily: t.font, fontSize: 13, lineHeight: 18, color: t.fg },
}));
