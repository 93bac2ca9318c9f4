import type { ReactNode } from 'react';
import { KeyboardAvoidingView, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { styles, useStyles } from './theme';

/**
 * The app's frame: the whole of a phone's screen, or a centred column in a wide window. Pads for the safe area and the
 * keyboard, so that nothing inside has to.
 */
export function Page({ children }: { children: ReactNode }) {
  const s = useStyles(makeStyles);
  const { top, bottom } = useSafeAreaInsets();
  return (
    <KeyboardAvoidingView behavior="padding" keyboardVerticalOffset={-bottom} style={s.window}>
      <View style={[s.column, { borderTopWidth: top, borderBottomWidth: bottom }]}>{children}</View>
    </KeyboardAvoidingView>
  );
}

const makeStyles = styles((t) => ({
  window: { flex: 1, backgroundColor: t.bg },
  column: {
    flex: 1,
    width: '100%',
    maxWidth: 760,
    alignSelf: 'center',
    borderColor: t.card,
    backgroundColor: t.bg,
    // Only a window that is wider than the column has room for its edge.
    boxShadow: `0 0 0 1px ${t.bd}`,
  },
}));
