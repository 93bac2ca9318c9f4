import { Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { Botao } from '../../ui/Botao';
import { Icon } from '../../ui/Icon';
import { ink } from '../../ui/ink';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useCell } from '../../ui/useCell';
import { familyLockOf } from '../services/useFamilyBeat';
import { textStyles } from './textStyles';

/** Tells a dependent that it is time to rest. It only informs: the server is what refuses. */
export function FamilyLockBar({ app: { session, nav } }: { app: AppContext }) {
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  const lock = useCell(familyLockOf(session));
  if (!lock) return null;
  const rests = lock.reason === 'rest';
  return (
    <View role="alert" style={[x.row, s.bar]}>
      <Icon n={rests ? 'moon' : 'lock'} s={18} c={t.card} />
      <Text style={[x.strong, x.fill, s.text]}>
        {lock.msg || (rests ? 'Horário de descanso.' : 'O tempo de hoje acabou.')}
      </Text>
      <Botao small label="Ajuda" name="Abrir a ajuda" onPress={() => nav.push({ k: 'help' })} />
    </View>
  );
}

const makeStyles = styles((t) => ({
  bar: { paddingHorizontal: 14, paddingVertical: 8, backgroundColor: ink(t.wa, t) },
  text: { color: t.card },
}));
