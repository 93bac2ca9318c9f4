import type { ReactNode } from 'react';
import { Pressable, Text, View } from 'react-native';
import { IconBtn } from './IconBtn';
import { styles, useStyles } from './theme';

interface Props {
  onBack(): void;
  /** Where back leads, when it is worth saying. */
  backLabel?: string;
  /** A form is left by a cross. */
  backIcon?: 'back' | 'x';
  lead?: ReactNode;
  title: string;
  sub?: ReactNode;
  /** For the names of channels. */
  mono?: boolean;
  right?: ReactNode;
  onTitle?(): void;
}

/** The bar at the top of a screen. */
export function TopBar({
  onBack,
  backLabel = 'Voltar',
  backIcon = 'back',
  lead,
  title,
  sub,
  mono,
  right,
  onTitle,
}: Props) {
  const s = useStyles(makeStyles);
  const heading = (
    <>
      <Text role="heading" aria-level={1} numberOfLines={1} style={mono ? s.monoTitle : s.title}>
        {title}
      </Text>
      {typeof sub === 'string' ? (
        <Text numberOfLines={1} style={s.sub}>
          {sub}
        </Text>
      ) : (
        sub
      )}
    </>
  );
  return (
    <View style={s.bar}>
      <IconBtn n={backIcon} label={backLabel} onPress={onBack} size={40} />
      {lead}
      {onTitle ? (
        <Pressable role="button" onPress={onTitle} style={s.block}>
          {heading}
        </Pressable>
      ) : (
        <View style={s.block}>{heading}</View>
      )}
      {right && <View style={s.right}>{right}</View>}
    </View>
  );
}

const makeStyles = styles((t) => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 56,
    paddingLeft: 8,
    paddingRight: 12,
    paddingVertical: 6,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: t.card,
  },
  block: { flex: 1, justifyContent: 'center', minHeight: 44, borderRadius: t.radiusSm },
  title: { fontFamily: t.font, fontSize: 17, fontWeight: '700', color: t.fg },
  monoTitle: { fontFamily: t.mono, fontSize: 15.5, fontWeight: '700', color: t.fg },
  sub: { fontFamily: t.font, fontSize: 12, color: t.mf },
  right: { flexDirection: 'row', alignItems: 'center', gap: 6 },
}));
