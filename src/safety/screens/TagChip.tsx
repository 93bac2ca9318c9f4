import { Text } from 'react-native';
import { fontOf } from '../../ui/font';
import { ink } from '../../ui/ink';
import { styles, useStyles } from '../../ui/theme';

interface Props {
  text: string;
  alert?: boolean;
  /** For what is still under way. */
  tinted?: boolean;
  muted?: boolean;
}

export function TagChip({ text, alert, tinted, muted }: Props) {
  const s = useStyles(makeStyles);
  return <Text style={[s.tag, alert && s.alert, tinted && s.tinted, muted && s.muted]}>{text}</Text>;
}

const makeStyles = styles((t, look) => ({
  tag: fontOf(t, look)(11.5, {
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: 99,
    overflow: 'hidden',
    fontWeight: '700',
    backgroundColor: t.sec,
  }),
  alert: { color: ink(t.de, t), backgroundColor: `${t.de}12` },
  tinted: { color: t.prt, backgroundColor: `${t.pr}24` },
  muted: { color: t.mf },
}));
