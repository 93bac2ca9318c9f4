import { fontOf } from '../../ui/font';
import { ink } from '../../ui/ink';
import { styles } from '../../ui/theme';

/** The texts and rows that the screens of this area are made of. */
export const textStyles = styles((t, look) => {
  const font = fontOf(t, look);
  return {
    body: font(14.5, { lineHeight: 21 }),
    strong: font(15, { lineHeight: 21, fontWeight: '700' }),
    small: font(12.5, { lineHeight: 18, color: t.mf }),
    time: font(12, { lineHeight: 18, fontFamily: t.mono, color: t.mf }),
    bold: { fontWeight: '700' },
    mono: { fontFamily: t.mono },
    muted: { color: t.mf },
    danger: { color: t.de },
    warning: { color: ink(t.wa, t) },
    centred: { textAlign: 'center' },
    /** Fills the free width of its row; without `minWidth: 0` a long word would push it wider. */
    fill: { flex: 1, minWidth: 0 },
    row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    /** A row of a `Framed` list. */
    listRow: { gap: 2, paddingHorizontal: 14, paddingVertical: 10, borderBottomWidth: 1, borderBottomColor: t.bd },
    pressed: { backgroundColor: t.sec },
  };
});
