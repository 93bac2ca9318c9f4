import { Text, View } from 'react-native';
import { Icon } from '../../ui/Icon';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { AVISO_VINCULO } from '../channelLinks';

/** Tells the people of a linked channel that they are read elsewhere too. */
export function AvisoVinculo() {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View role="note" style={s.bar}>
      <Icon n="link" s={14} c={t.mf} />
      <Text style={s.text}>{AVISO_VINCULO}</Text>
    </View>
  );
}

const makeStyles = styles((t) => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: t.sec,
  },
  text: { flex: 1, fontFamily: t.font, fontSize: 12.5, lineHeight: 17, color: t.mf },
}));
