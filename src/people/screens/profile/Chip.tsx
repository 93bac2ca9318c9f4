import type { ReactNode } from 'react';
import { Pressable, Text, View } from 'react-native';
import { fontOf } from '../../../ui/font';
import { ink } from '../../../ui/ink';
import { pressedState } from '../../../ui/pressed';
import { styles, useStyles } from '../../../ui/theme';

interface Props {
  label: string;
  /** What a screen reader says where the label alone does not tell what it is about. */
  name?: string;
  onPress(): void;
  danger?: boolean;
  disabled?: boolean;
  /** On the secondary background. */
  raised?: boolean;
  /** Only for what can be chosen. */
  on?: boolean;
}

/** A small round button under or beside what it acts on. */
export function Chip({ label, name = label, onPress, danger, disabled, raised, on }: Props) {
  const s = useStyles(chipStyles);
  return (
    <Pressable
      role="button"
      aria-label={name}
      {...(on !== undefined && pressedState(on))}
      disabled={disabled}
      hitSlop={6}
      onPress={onPress}
      style={({ pressed }) => [s.chip, raised && s.raised, on && s.on, (pressed || disabled) && s.pressed]}
    >
      <Text numberOfLines={1} style={[s.label, danger && s.danger, on && s.labelOn]}>
        {label}
      </Text>
    </Pressable>
  );
}

export function Chips({ children }: { children: ReactNode }) {
  return <View style={useStyles(chipStyles).row}>{children}</View>;
}

export const chipStyles = styles((t, look) => ({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6, maxWidth: '100%' },
  chip: {
    justifyContent: 'center',
    maxWidth: '100%',
    minHeight: 30,
    paddingHorizontal: 12,
    borderRadius: 99,
    backgroundColor: t.sec,
  },
  raised: { backgroundColor: t.card },
  on: { backgroundColor: t.pr },
  pressed: { opacity: 0.7 },
  label: fontOf(t, look)(13, { fontWeight: '700' }),
  labelOn: { color: t.onPr },
  danger: { color: ink(t.de, t) },
}));
