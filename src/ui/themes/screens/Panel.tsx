/*
 * Lays out a titled sheet: a row with the heading and a close button, and the caller's content
 * below it. `open` is constant here, so the parent shows or hides the panel by rendering it or
 * not. The sheet and the button both report through the same `onClose`.
 */
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { IconBtn } from '../../IconBtn';
import { Sheet } from '../../Sheet';
import { styles, useStyles } from '../../theme';

/** A panel of the themes; going back leaves the themes altogether. */
export function Panel({ title, onClose, children }: { title: string; onClose(): void; children: ReactNode }) {
  const s = useStyles(makeStyles);
  return (
    <Sheet open backLeaves onClose={onClose} label={title} height="auto">
      <View style={s.line}>
        <Text role="heading" aria-level={2} style={s.title}>
          {title}
        </Text>
        <IconBtn n="x" label="Fechar" onPress={onClose} />
      </View>
      <View style={s.content}>{children}</View>
    </Sheet>
  );
}

/**
 * `flex: 1` gives the title all the width that the button leaves, which keeps the button at the
 * right edge.
 */
const makeStyles = styles((t) => ({
  line: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingLeft: 20, paddingRight: 12 },
  title: { flex: 1, fontFamily: t.font, fontSize: 17, fontWeight: '700', color: t.fg },
  content: { flexShrink: 1, gap: 14, paddingHorizontal: 20, paddingTop: 10, paddingBottom: 12 },
}));
