import { Platform, Text, View, type ViewProps } from 'react-native';
import { IconBtn } from './IconBtn';
import { styles, useStyles } from './theme';

interface Props {
  label: string;
  value: string | number;
  /** What a screen reader calls the whole, and its two buttons. */
  name?: string;
  less?: string;
  more?: string;
  atLeast?: boolean;
  atMost?: boolean;
  onStep(sign: 1 | -1): void;
}

/** A value between the two buttons that change it. */
export function Stepper({
  label,
  value,
  name = label,
  less = `Diminuir ${label}`,
  more = `Aumentar ${label}`,
  atLeast,
  atMost,
  onStep,
}: Props) {
  const s = useStyles(makeStyles);
  // To a phone's screen reader the whole is one control that swipes adjust; in a browser the buttons do.
  const control: ViewProps =
    Platform.OS === 'web'
      ? { role: 'group' }
      : {
          accessible: true,
          accessibilityRole: 'adjustable',
          accessibilityValue: { text: String(value) },
          accessibilityActions: [{ name: 'increment' }, { name: 'decrement' }],
          onAccessibilityAction: ({ nativeEvent }) => onStep(nativeEvent.actionName === 'increment' ? 1 : -1),
        };
  return (
    <View {...control} aria-label={name} style={s.stepper}>
      <IconBtn n="minus" label={less} size={40} disabled={atLeast} onPress={() => onStep(-1)} />
      <Text aria-live="polite" style={s.value}>
        {value}
      </Text>
      <IconBtn n="plus" label={more} size={40} disabled={atMost} onPress={() => onStep(1)} />
    </View>
  );
}

const makeStyles = styles((t) => ({
  stepper: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    borderRadius: t.radiusSm,
    backgroundColor: t.sec,
  },
  value: {
    minWidth: 56,
    fontFamily: t.font,
    fontSize: 15,
    fontWeight: '600',
    fontVariant: ['tabular-nums'],
    textAlign: 'center',
    color: t.fg,
  },
}));
