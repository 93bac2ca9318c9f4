import type { ReactNode } from 'react';
import { Pressable, ScrollView, Text, View } from 'react-native';
import { fontOf } from './font';
import { Labelled } from './Labelled';
import { pressedState } from './pressed';
import { styles, useStyles, useTheme } from './theme';

interface ChipProps {
  label: string;
  /** What a screen reader says in place of the label and the count. */
  name?: string;
  count?: number;
  on: boolean;
  onPress(): void;
  variant?: 'tint' | 'dark';
  /** A toggle button, switched on and off by itself. Its `ChipRow` then has `toggles`. */
  toggle?: boolean;
}

/** A filter to choose; it stands in a `ChipRow`. */
export function Chip({ label, name, count, on, onPress, variant = 'tint', toggle }: ChipProps) {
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
      <Text style={[s.label, { color }]}>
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

/** A row of chips that scrolls sideways when they are too many. */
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

interface ChoiceProps<T> {
  label: string;
  options: readonly { id: T; label: string }[];
  value: T;
  onChange(id: T): void;
}

/** One of some chips, under their heading. They wrap: a mouse can't scroll a row sideways. */
export function ChipChoice<T>({ label, options, value, onChange }: ChoiceProps<T>) {
  const s = useStyles(makeStyles);
  return (
    <Labelled label={label}>
      <View role="tablist" aria-label={label} style={s.wrapped}>
        {options.map(({ id, label: its }) => (
          <Chip key={its} label={its} on={id === value} onPress={() => onChange(id)} />
        ))}
      </View>
    </Labelled>
  );
}

const makeStyles = styles((t, look) => ({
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
  label: fontOf(t, look)(13, { fontWeight: '600' }),
  wrapped: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  count: { color: t.prt },
  row: { flexGrow: 0, flexShrink: 0, backgroundColor: t.card },
  border: { borderBottomWidth: 1, borderBottomColor: t.bd },
  chips: { gap: 6, paddingHorizontal: 16, paddingVertical: Math.round(9 * t.space) },
}));
