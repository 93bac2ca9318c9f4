/*
 * Draws a list of options as rows inside one frame and marks the row whose value equals the
 * current one. It holds no state: a press reports the option's value through `onChange`, and the
 * mark moves only once the parent passes a new `value`.
 */
import type { ReactNode } from 'react';
import { Pressable, Text, View } from 'react-native';
import { Framed } from './Framed';
import { Icon } from './Icon';
import { styles, useStyles, useTheme } from './theme';

interface Props<T extends string> {
  label: string;
  /**
   * A value that no option has leaves every row unchecked.
   */
  value: T;
  /** `name` is what a screen reader says in place of label and hint. */
  options: readonly { value: T; label: string; name?: string; hint?: string; lead?: ReactNode }[];
  /**
   * `NoInfer` keeps the handler out of the inference of `T`, which rests on `value` and `options`.
   */
  onChange(value: NoInfer<T>): void;
}

/** Radio buttons, a row each. */
export function RadioRows<T extends string>({ label, value, options, onChange }: Props<T>) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <View role="radiogroup" aria-label={label}>
      <Framed>
        {options.map((option) => {
          // The values are also the React keys, so each may occur only once in `options`.
          const on = option.value === value;
          // A press on the row that is already on calls `onChange` too, with the same value.
          return (
            <Pressable
              key={option.value}
              role="radio"
              aria-label={option.name}
              aria-checked={on}
              onPress={() => onChange(option.value)}
              style={({ pressed }) => [s.row, pressed && s.pressed]}
            >
              {option.lead}
              <View style={s.text}>
                <Text style={[s.label, on && s.on]}>{option.label}</Text>
                {!!option.hint && <Text style={s.hint}>{option.hint}</Text>}
              </View>
              {on && <Icon n="check" s={20} c={t.prt} />}
            </Pressable>
          );
        })}
      </Framed>
    </View>
  );
}

/**
 * The negative outline offset draws an outline inside the row's own edge.
 */
const makeStyles = styles((t) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 48,
    paddingHorizontal: 14,
    paddingVertical: 9,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    outlineOffset: -2,
  },
  pressed: { backgroundColor: t.sec },
  text: { flex: 1, gap: 2 },
  label: { fontFamily: t.font, fontSize: 15, color: t.fg },
  on: { fontWeight: '700' },
  hint: { fontFamily: t.font, fontSize: 12.5, lineHeight: 18, color: t.mf },
}));
