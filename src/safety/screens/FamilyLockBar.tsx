/*
 * Shows a bar while the session's family lock is set, and nothing otherwise. The lock sits in a
 * cell belonging to the session, which the bar follows, so it comes and goes without a poll of its
 * own.
 */
import { Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { Botao } from '../../ui/Botao';
import { Icon } from '../../ui/Icon';
import { ink } from '../../ui/ink';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useCell } from '../../ui/useCell';
import { lockText } from '../familyEntry';
import { familyLockOf } from '../services/familyApi';
import { textStyles } from './textStyles';

/** Tells a dependent that it is time to rest. It only informs: the server enforces the lock. */
export function FamilyLockBar({ app: { session, nav } }: { app: AppContext }) {
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  const lock = useCell(familyLockOf(session));
  // Comes after all the hooks, which must run in the same order in each render, locked or not.
  if (!lock) return null;
  return (
    <View role="alert" aria-live="assertive" style={[x.row, s.bar]}>
      <Icon n={lock.reason === 'rest' ? 'moon' : 'lock'} s={18} c={t.card} />
      <Text style={[x.strong, x.fill, s.text]}>{lockText(lock)}</Text>
      <Botao small label="Ajuda" name="Abrir a ajuda" onPress={() => nav.push({ k: 'help' })} />
    </View>
  );
}

/**
 * The warning ink is the background here, so the text and icon take the card colour to stand out
 * from it.
 */
const makeStyles = styles((t) => ({
  bar: { paddingHorizontal: 14, paddingVertical: 8, backgroundColor: ink(t.wa, t) },
  text: { color: t.card },
}));
