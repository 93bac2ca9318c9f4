import type { ReactNode } from 'react';
import { Pressable, ScrollView, Text } from 'react-native';
import { pressedState } from './pressed';
import { styles, useStyles, useTheme } from './theme';

interface ChipProps {
  label: string;
  /** What a screen reader says in place of the label and the count. */
  name?: string;
  count?: number;
  on: boolean;
  onPress(): void;
  /** Where the screen has a font of its own. */
  fontFamily?: string;
  variant?: 'tint' | 'dark';
  /** Is switched on and off by itself, in a row of `toggles`. */
  toggle?: boolean;
}

/** A filter to choose; it stands in a `ChipRow`. */
export function Chip({ label, name, count, on, onPress, fontFamily, variant = 'tint', toggle }: ChipProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const color = { tint: on ? t.prt : t.mf, dark: on ? t.card : t.fg }[variant];
  return (
    <Pressable
      role={toggle ? 'button' : 'tab'}
      aria-label={name}
      {...(toggle ? pressedState(on) : { 'aria-selected': on })}
      onPress={onPress}
      hitSlop={6}
      style={[s.chip, variant === 'tint' ? on && s.tinted : on ? s.filled : s.outlined]}
    >
      <Text style={[s.label, { color }, !!fontFamily && { fontFamily }]}>
        {label}
        {!!count && <Text style={!on && s.count}> {count}</Text>}
      </Text>
    </Pressable>
  );
}

interface RowProps {
  children: ReactNode;
  border?: boolean;
  toggles?: boolean;
}

/** Chips beside each other, which scroll when they are too many. */
export function ChipRow({ children, border = true, toggles }: RowProps) {
  const s = useStyles(makeStyles);
  return (
    <ScrollView
      horizontal
      role={toggles ? 'toolbar' : 'tablist'}
      showsHorizontalScrollIndicator={false}
      style={[s.row, border && s.border]}
      contentContainerStyle={s.chips}
    >
      {children}
    </ScrollView>
  );
}

const makeStyles = styles((t) => ({
  chip: {
    minHeight: t.controlSm,
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: t.radiusSm,
    backgroundColor: t.sec,
  },
  tinted: { backgroundColor: `${t.pr}24` },
  filled: { backgroundColor: t.fg },
  outlined: { borderWidth: 1, borderColor: t.bd, backgroundColor: t.card },
  label: { fontFamily: t.font, fontSize: 13, fontWeight: '600' },
  count: { color: t.prt },
  row: { flexGrow: 0, flexShrink: 0, backgroundColor: t.card },
  border: { borderBottomWidth: 1, borderBottomColor: t.bd },
  chips: { gap: 6, paddingHorizontal: 16, paddingVertical: Math.round(9 * t.space) },
}));
