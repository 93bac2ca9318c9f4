import type { ReactNode } from 'react';
import { View } from 'react-native';
import { styles, useStyles } from './theme';

/** The app's place in its window: all of a phone, a centred column of a wide one. */
export function Page({ children }: { children: ReactNode }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.window}>
      <View style={s.column}>{children}</View>
    </View>
  );
}

const makeStyles = styles((t) => ({
  window: { flex: 1, backgroundColor: t.bg },
  column: {
    flex: 1,
    width: '100%',
    maxWidth: 760,
    alignSelf: 'center',
    backgroundColor: t.bg,
    // Only a window that is wider than the column has room for its edge.
    boxShadow: `0 0 0 1px ${t.bd}`,
  },
}));
