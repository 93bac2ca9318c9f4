/*
 * Draws one row of a menu: an icon, a label, an optional detail and something at the right end.
 * With `onPress` it is a button, without it a disabled row that has no button role.
 */
import type { ReactNode } from 'react';
import { Platform, Pressable, Text } from 'react-native';
import { fontOf } from './font';
import { Icon } from './Icon';
import type { IconName } from './iconPaths';
import { styles, useStyles, useTheme } from './theme';

interface Props {
  icon: IconName;
  label: string;
  detail?: ReactNode;
  onPress?(): void;
  /**
   * Colours icon and label as a warning and drops the default chevron.
   */
  danger?: boolean;
  /**
   * Replaces the chevron. Null counts as left out, while false leaves the end empty.
   */
  right?: ReactNode;
}

export function MenuRow({ icon, label, detail, onPress, danger, right }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const color = danger ? t.de : t.fg;
  return (
    <Pressable
      role={onPress && 'button'}
      disabled={!onPress}
      onPress={onPress}
      style={({ pressed }) => [s.row, pressed && s.pressed]}
    >
      <Icon n={icon} s={20} c={color} />
      <Text style={[s.label, { color }]}>{label}</Text>
      {typeof detail === 'string' ? <Text style={s.detail}>{detail}</Text> : detail}
      {right ?? (onPress && !danger && <Icon n="chevR" s={18} c={t.mf} />)}
    </Pressable>
  );
}

/**
 * The vertical padding follows the theme's spacing: a `space` of 0.5 gives 7. The negative outline
 * offset draws the focus ring inside the row, where a frame that clips its content can't cut it
 * off.
 */
const makeStyles = styles((t, look) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    minHeight: 44,
    paddingHorizontal: 16,
    paddingVertical: Math.round(14 * t.space),
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: t.card,
    outlineOffset: -2,
  },
  pressed: { backgroundColor: t.sec },
  // Beside a long detail a browser keeps the label's words whole. A phone would leave it no room.
  label: fontOf(t, look)(15.5, { flex: 1, minWidth: Platform.OS === 'web' ? undefined : '38%' }),
  detail: fontOf(t, look)(13, { flexShrink: 1, textAlign: 'right', color: t.mf }),
}));
