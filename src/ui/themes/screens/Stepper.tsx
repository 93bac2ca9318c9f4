/*
 * Lets the user change a number in steps, with a button on either side of it. It keeps no value of
 * its own: presses and screen reader actions both go through `move`, which hands the new number to
 * `onChange`, and it shows once the parent passes it back as `value`.
 */
import { Platform, Pressable, Text, View, type ViewProps } from 'react-native';
import { MONO, styles, useStyles } from '../../theme';

interface Props {
  value: number;
  min: number;
  max: number;
  step?: number;
  onChange(value: number): void;
  label: string;
}

export function Stepper({ value, min, max, step = 1, onChange, label }: Props) {
  const s = useStyles(makeStyles);
  // Cuts a step short at the limits instead of refusing it: from 9 with `step` 2 and `max` 10, 11
  // becomes 10. `onChange` is also called when nothing changes, as for a decrement at `min`, which
  // a screen reader can still ask for.
  const move = (by: number) => onChange(Math.max(min, Math.min(max, value + by)));
  // To a phone's screen reader the whole is one control that swipes adjust; in a browser the buttons do.
  const control: ViewProps =
    Platform.OS === 'web'
      ? { role: 'group' }
      : {
          accessible: true,
          accessibilityRole: 'adjustable',
          accessibilityValue: { min, max, now: value },
          accessibilityActions: [{ name: 'increment' }, { name: 'decrement' }],
          // Just two actions are declared, so whatever is not an increment is a decrement.
          onAccessibilityAction: ({ nativeEvent }) => move(nativeEvent.actionName === 'increment' ? step : -step),
        };
  const button = (sign: string, name: string, by: number, disabled: boolean) => (
    <Pressable
      role="button"
      aria-label={`${name} ${label}`}
      disabled={disabled}
      onPress={() => move(by)}
      style={({ pressed }) => [s.button, pressed && s.pressed, disabled && s.dimmed]}
    >
      <Text style={s.sign}>{sign}</Text>
    </Pressable>
  );
  return (
    <View {...control} aria-label={label} style={s.stepper}>
      {button('−', 'Diminuir', -step, value <= min)}
      <Text aria-live="polite" style={s.value}>
        {value}
      </Text>
      {button('+', 'Aumentar', step, value >= max)}
    </View>
  );
}

const makeStyles = styles((t) => ({
  stepper: { flexDirection: 'row', alignItems: 'center', borderRadius: t.radiusSm, backgroundColor: t.sec },
  button: { alignItems: 'center', justifyContent: 'center', width: 44, minHeight: t.control, borderRadius: t.radiusSm },
  pressed: { backgroundColor: t.bd },
  dimmed: { opacity: 0.35 },
  sign: { fontFamily: t.font, fontSize: 19, lineHeight: 24, color: t.fg },
  value: { minWidth: 32, fontFamily: MONO, fontSize: 15, textAlign: 'center', color: t.fg },
}));
