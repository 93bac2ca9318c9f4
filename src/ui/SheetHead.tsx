import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { fontOf } from './font';
import { IconBtn } from './IconBtn';
import { usePageFocus } from './keepFocus';
import { Label } from './Label';
import { styles, useStyles } from './theme';

export interface SheetHeadProps {
  title: string;
  /** Whose sheet it is; it stands over the title. */
  brand?: string;
  sub?: string;
  /** For the names of channels. */
  mono?: boolean;
  lead?: ReactNode;
  /** Leads back to another page of the same sheet. */
  onBack?(): void;
  /** What stands beside the title. */
  right?: ReactNode;
}

/** A sheet's header; it stays while the rest scrolls. */
export function SheetHead({ title, brand, sub, mono, lead, onBack, right }: SheetHeadProps) {
  const s = useStyles(makeStyles);
  usePageFocus(title);
  return (
    <View style={[s.head, onBack && s.withBack]}>
      {onBack && <IconBtn n="back" label="Voltar" onPress={onBack} />}
      {lead}
      <View style={s.titles}>
        {!!brand && <Label>{brand}</Label>}
        <Text role="heading" aria-level={2} numberOfLines={2} style={mono ? s.mono : s.title}>
          {title}
        </Text>
        {!!sub && (
          <Text numberOfLines={2} style={s.sub}>
            {sub}
          </Text>
        )}
      </View>
      {right}
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    head: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 10,
      minHeight: 44,
      paddingHorizontal: 20,
      paddingBottom: 4,
    },
    withBack: { paddingLeft: 12 },
    titles: { flex: 1 },
    title: f(20, { fontFamily: t.display, fontWeight: '700' }),
    mono: f(18, { fontFamily: t.mono, fontWeight: '700' }),
    sub: f(12.5, { lineHeight: 18, color: t.mf }),
  };
});
