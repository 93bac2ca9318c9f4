import { Text, View } from 'react-native';
import { CopyButton } from '../../ui/CopyButton';
import { MONO, styles, useStyles } from '../../ui/theme';

/** A text to take along, with a button that copies it. */
export function Copiavel({ rotulo, valor }: { rotulo: string; valor: string }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.box}>
      <Text style={s.label}>{rotulo}</Text>
      <Text style={s.value} selectable>
        {valor}
      </Text>
      <CopyButton text={valor} label={`Copiar ${rotulo.toLowerCase()}`} />
    </View>
  );
}

const makeStyles = styles((t) => ({
  box: { gap: 8, padding: 14, borderRadius: t.radiusSm, backgroundColor: t.sec },
  label: { fontFamily: t.font, fontSize: 12.5, fontWeight: '600', color: t.mf },
  value: { fontFamily: MONO, fontSize: 14, lineHeight: 21, color: t.fg },
}));
