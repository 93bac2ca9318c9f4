import type { ReactNode } from 'react';
import { View } from 'react-native';
import { cardStyle } from './card';
import { styles, useStyles } from './theme';

/** A frame around the rows of a list, each of which ends with a hairline. */
export function Framed({ children }: { children: ReactNode }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.frame}>
      <View style={s.rows}>{children}</View>
    </View>
  );
}

const makeStyles = styles((t) => ({
  frame: { ...cardStyle(t), overflow: 'hidden' },
  // Hides the last row's line under the frame's own, however both are rounded to pixels.
  rows: { marginBottom: -2 },
}));
