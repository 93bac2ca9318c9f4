import { Text, View } from 'react-native';
import type { RoomEntry } from '../../session/records';
import { Icon, type IconName } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { IRC_EXTERNO_AVISO_SUPERVISAO } from '../access';
import { useOutrasRedes } from '../services/useOutrasRedes';

const IN_THE_CLEAR = 'Conversa não criptografada: fora do Vorla, o servidor da rede e outras pessoas podem ler';

/** Who else can read along in a partner's room. */
export function PartnerNotices({ kind }: Pick<RoomEntry, 'kind'>) {
  const { supervisionada } = useOutrasRedes();
  return (
    <>
      {kind === 'dm' && <Bar icon="info" text={IN_THE_CLEAR} />}
      {supervisionada && <Bar icon="eye" text={IRC_EXTERNO_AVISO_SUPERVISAO} />}
    </>
  );
}

function Bar({ icon, text }: { icon: IconName; text: string }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View role="note" style={s.bar}>
      <Icon n={icon} s={16} c={t.wa} />
      <Text style={s.text}>{text}</Text>
    </View>
  );
}

const makeStyles = styles((t) => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: `${t.wa}1A`,
  },
  text: { flex: 1, fontFamily: t.font, fontSize: 12.5, lineHeight: 17, fontWeight: '700', color: t.fg },
}));
