import { Pressable, Text, View } from 'react-native';
import { type AppContext, useSession } from '../../app/context';
import { cell } from '../../base/cell';
import { keptWith } from '../../base/keptWith';
import { Icon } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useCell } from '../../ui/useCell';
import { avisoDaCifra } from '../keyState';

const dismissedIn = keptWith(() => cell(false));

/** Tells that encrypted conversations don't open on this device. */
export function CifraBanner({ app: { session } }: { app: AppContext }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const aviso = useSession(session, ({ e2ee }) => avisoDaCifra(e2ee.state));
  const dismissed = dismissedIn(session);
  if (useCell(dismissed) || !aviso) return null;
  return (
    <View role="alert" style={s.bar}>
      <Icon n="info" s={18} c={t.de} />
      <Text style={s.text}>{aviso}</Text>
      <Pressable role="button" aria-label="Fechar aviso" hitSlop={8} onPress={() => dismissed.set(true)}>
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
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: t.de,
    backgroundColor: `${t.de}1A`,
  },
  text: { flex: 1, fontFamily: t.font, fontSize: 13, lineHeight: 18, color: t.fg },
}));
