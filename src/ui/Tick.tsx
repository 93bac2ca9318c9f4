import { View } from 'react-native';
import { Icon } from './Icon';
import { styles, useStyles, useTheme } from './theme';

interface Props {
  on: boolean;
  round?: boolean;
  /** Read-only. */
  dimmed?: boolean;
}

/** Draws the box of a checkbox or radio button. The parent takes the press, and has the role and the state. */
export function Tick({ on, round, dimmed }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View style={[s.box, round && s.round, on && s.on, dimmed && s.dimmed]}>
      {on && <Icon n="check" s={14} w={3} c={t.onPr} />}
    </View>
  );
}

const makeStyles = styles((t) => ({
  box: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 22,
    height: 22,
    borderWidth: 1.5,
    borderColor: t.mf,
    borderRadius: 6,
  },
  round: { borderRadius: 11 },
  on: { borderColor: t.pr, backgroundColor: t.pr },
  dimmed: { opacity: 0.4 },
}));
