import type { ReactNode } from 'react';
import { Pressable, Text, View, type ViewProps } from 'react-native';
import { fontOf } from './font';
import { Icon } from './Icon';
import { ink } from './ink';
import { pressedState } from './pressed';
import { styles, useStyles, useTheme } from './theme';

interface Props {
  label: string;
  /** What a screen reader says where the label alone does not tell what it is about. */
  name?: string;
  /** Whether it is chosen; undefined for what can't be. */
  on?: boolean;
  /** One of a group of which only one is on. */
  radio?: boolean;
  onPress?(): void;
  onRemove?(): void;
  disabled?: boolean;
  danger?: boolean;
  /** For a place on the secondary background. */
  raised?: boolean;
  /** A font to name itself in. */
  fontFamily?: string;
  /** What follows the label. */
  children?: ReactNode;
}

/** Something to choose, to do, to take away, or only to read. */
export function Pill({ label, name, on, radio, onPress, onRemove, disabled, children, ...look }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const color = on ? t.onPr : look.danger ? ink(t.de, t) : t.fg;
  // A read-only setting is announced as text. A button that is disabled only for now stays a button, to keep the focus.
  const isFixed = disabled && on !== undefined && !radio;
  const content = (
    <>
      <Text numberOfLines={2} style={[s.label, { color }, 'fontFamily' in look && { fontFamily: look.fontFamily }]}>
        {label}
      </Text>
      {children}
    </>
  );
  return (
    <View aria-disabled={disabled} style={[s.pill, look.raised && s.raised, on && s.on, disabled && s.dimmed]}>
      {onPress && !isFixed ? (
        <Pressable
          role={radio ? 'radio' : 'button'}
          aria-label={name}
          {...(radio ? { 'aria-checked': on } : on !== undefined && pressedState(on))}
          disabled={disabled}
          hitSlop={6}
          onPress={onPress}
          style={({ pressed }) => [s.inside, pressed && s.dimmed]}
        >
          {content}
        </Pressable>
      ) : (
        <View {...(!!name && { role: 'group', accessible: true, 'aria-label': name })} style={s.inside}>
          {content}
        </View>
      )}
      {onRemove && (
        <Pressable role="button" aria-label={`Apagar ${label}`} onPress={onRemove} hitSlop={8} style={s.remove}>
          <Icon n="x" s={14} c={color} />
        </Pressable>
      )}
    </View>
  );
}

/** Pills beside each other, in as many lines as they need. */
export const Pills = (row: Omit<ViewProps, 'style'>) => <View {...row} style={useStyles(makeStyles).pills} />;

const makeStyles = styles((t, look) => ({
  pills: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6, maxWidth: '100%' },
  pill: { flexDirection: 'row', alignItems: 'center', maxWidth: '100%', borderRadius: 99, backgroundColor: t.sec },
  raised: { backgroundColor: t.card },
  on: { backgroundColor: t.pr },
  inside: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    minHeight: 32,
    paddingHorizontal: 13,
    borderRadius: 99,
  },
  label: fontOf(t, look)(13, { flexShrink: 1, fontWeight: '600' }),
  remove: { justifyContent: 'center', minHeight: 32, paddingRight: 11, borderRadius: 99 },
  dimmed: { opacity: 0.6 },
}));
