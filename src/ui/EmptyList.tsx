import { Text, View } from 'react-native';
import { Botao } from './Botao';
import { compact } from './compact';
import { styles, useStyles } from './theme';

interface Props {
  text: string;
  /** The way out of it. */
  action?: { label: string; onPress(): void };
}

/** Stands where a list has nothing to show. */
export function EmptyList({ text, action }: Props) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.empty}>
      <Text style={s.text}>{text}</Text>
      {action && <Botao primary {...action} />}
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const { k, ff = t.font } = compact(look);
  return {
    empty: { alignItems: 'center', gap: 16, paddingHorizontal: 32, paddingVertical: 56 },
    text: { maxWidth: 340, fontFamily: ff, fontSize: 15 * k, lineHeight: 22 * k, textAlign: 'center', color: t.mf },
  };
});
