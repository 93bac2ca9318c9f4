/*
 * Draws short words in small rounded boxes. Tag puts its text on a neutral ground with an optional
 * element before it, and ResolvedTag is a Tag with a fixed word and tick; Flag fills the box with
 * the colour instead. Tag uses a colour exactly as given, so a caller has to make it readable
 * first, as ResolvedTag does with ink.
 */
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { fontOf } from '../../ui/font';
import { Icon } from '../../ui/Icon';
import { ink } from '../../ui/ink';
import { styles, useStyles, useTheme } from '../../ui/theme';

/** A word about what it stands beside. */
export function Tag({ label, lead, color }: { label: string; lead?: ReactNode; color?: string }) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.tag}>
      {lead}
      <Text numberOfLines={1} style={[s.label, !!color && { color }]}>
        {label}
      </Text>
    </View>
  );
}

export function ResolvedTag() {
  const t = useTheme();
  const color = ink(t.ok, t);
  return <Tag label="Resolvido" color={color} lead={<Icon n="check" s={12} w={3} c={color} />} />;
}

/** A word or a number that calls for attention, on a ground as near that colour as can be read on. */
export function Flag({ label, color }: { label: string; color: string }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The text colour is fixed to t.card, so it is the ground that ink has to adapt.
  return <Text style={[s.flag, { backgroundColor: ink(color, t) }]}>{label}</Text>;
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  // A radius of 99 is more than half the height of these boxes, which rounds their ends fully; the
  // compact look gets almost square corners.
  const borderRadius = look === 'compact' ? 4 : 99;
  return {
    tag: {
      flexShrink: 1,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 4,
      paddingHorizontal: 8,
      paddingVertical: 3,
      borderRadius,
      backgroundColor: t.sec,
    },
    label: f(11.5, { flexShrink: 1, fontWeight: '600' }),
    flag: f(10.5, {
      flexShrink: 0,
      minWidth: 17,
      paddingHorizontal: 5,
      paddingVertical: 2,
      borderRadius,
      fontWeight: '700',
      textAlign: 'center',
      color: t.card,
    }),
  };
});
