/*
 * Sets a volume in small steps or by preset. The value belongs to the parent: both ways end in
 * `onChange`, and the bar, the text and the marked preset follow the `value` that comes back. On
 * phones the whole control is presented to screen readers as one slider whose actions use the same
 * `step` as the buttons.
 */
import { type AccessibilityActionEvent, Platform, Text, View } from 'react-native';
import { IconBtn } from '../../ui/IconBtn';
import { Pill, Pills } from '../../ui/Pill';
import { styles, useStyles } from '../../ui/theme';
import { stepVolume, VOLUME_PRESETS, volumeText } from '../devices';
import { PERSON_VOLUME_MAX } from '../prefs';

/**
 * Ten percentage points, as a volume of 1 means 100%.
 */
const STEP = 0.1;

interface Props {
  label: string;
  value: number;
  /**
   * Caps the steps, scales the bar and hides the presets above it.
   */
  max?: number;
  onChange(value: number): void;
}

export function VolumeStepper({ label, value, max = PERSON_VOLUME_MAX, onChange }: Props) {
  const s = useStyles(makeStyles);
  // Stepping up never goes past `max`: at 1 with a `max` of 1, the plus button reports 1 again.
  // The lower end is left to `stepVolume`.
  const step = (delta: number) => onChange(Math.min(max, stepVolume(value, delta)));
  // A phone's screen reader gets one adjustable slider; in a browser the keyboard reaches each button.
  const asOne = Platform.OS !== 'web' && {
    accessible: true,
    role: 'slider' as const,
    accessibilityValue: { text: volumeText(value) },
    accessibilityActions: [{ name: 'increment' }, { name: 'decrement' }],
    // Only two actions are offered, so whatever isn't an increment lowers the volume.
    onAccessibilityAction: ({ nativeEvent }: AccessibilityActionEvent) =>
      step(nativeEvent.actionName === 'increment' ? STEP : -STEP),
  };
  // `asOne` is spread after `role="group"` so that `slider` replaces it; on the web it is `false`
  // and spreads nothing. The bar is relative to `max`: a value of 0.5 fills 25% of it when `max`
  // is 2, but 50% when it is 1. A preset is marked only when it equals the value exactly.
  return (
    <View role="group" aria-label={label} {...asOne} style={s.stepper}>
      <View style={s.row}>
        <IconBtn soft n="minus" label={`Diminuir ${label.toLowerCase()}`} onPress={() => step(-STEP)} />
        <View style={s.bar}>
          <View style={[s.filled, { width: `${Math.round((100 * value) / max)}%` }]} />
        </View>
        <Text aria-live="polite" style={s.value}>
          {volumeText(value)}
        </Text>
        <IconBtn soft n="plus" label={`Aumentar ${label.toLowerCase()}`} onPress={() => step(STEP)} />
      </View>
      <Pills>
        {VOLUME_PRESETS.filter((preset) => preset <= max).map((preset) => (
          <Pill
            key={preset}
            label={preset ? volumeText(preset) : 'Mudo'}
            name={`${label} em ${volumeText(preset)}`}
            on={preset === value}
            onPress={() => onChange(preset)}
          />
        ))}
      </Pills>
    </View>
  );
}

/**
 * `bar` stacks in a column, so `flex: 1` gives `filled` its height while the percentage sets its
 * width. The `minWidth` of the text keeps the bar from jumping between short and long values.
 */
const makeStyles = styles((t) => ({
  stepper: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  bar: { flex: 1, height: 6, marginLeft: 4, borderRadius: 3, backgroundColor: t.bd, overflow: 'hidden' },
  filled: { flex: 1, backgroundColor: t.pr },
  value: { minWidth: 48, fontFamily: t.font, fontSize: 14, fontWeight: '700', textAlign: 'right', color: t.fg },
}));
