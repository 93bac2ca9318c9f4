import { Text, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import { ink } from '../../ui/ink';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { type AgeInfo, awaitsGuardian, bandLabel } from '../age';

/** The account's age band, and whether a guardian is still missing. */
export function AgeBandLine({ age }: { age?: AgeInfo }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View style={s.row}>
      <Text style={s.title}>Faixa de idade</Text>
      <Text style={s.band}>{age ? bandLabel(age.band) : '…'}</Text>
      {age && awaitsGuardian(age) && (
        <View style={s.waiting}>
          <Icon n="clock" s={14} c={t.wa} />
          <Text style={s.who}>Esperando um responsável</Text>
        </View>
      )}
    </View>
  );
}

const makeStyles = styles((t) => {
  const chip = { paddingHorizontal: 12, paddingVertical: 6, borderRadius: 99 };
  return {
    row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 },
    title: { marginRight: 'auto', fontFamily: t.font, fontSize: 15, fontWeight: '600', color: t.fg },
    band: { ...chip, overflow: 'hidden', fontFamily: t.font, fontWeight: '700', color: t.fg, backgroundColor: t.sec },
    waiting: { ...chip, flexDirection: 'row', alignItems: 'center', gap: 6, backgroundColor: `${t.wa}1F` },
    who: { fontFamily: t.font, fontSize: 13, fontWeight: '600', color: ink(t.wa, t) },
  };
});
