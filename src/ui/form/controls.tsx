import type { ComponentProps } from 'react';
import { Pressable, Text, TextInput, View } from 'react-native';
import { AT_DESK } from '../../platform/browser/page';
import { MONO } from '../../themes/themeTokens';
import { Botao } from '../Botao';
import { Outcome } from '../Outcome';
import { styles, useStyles, useTheme } from '../theme';

interface BtnProps extends Pick<ComponentProps<typeof Botao>, 'label' | 'name' | 'onPress' | 'disabled' | 'small'> {
  /** Outlined, primary, or for what can't be undone. */
  kind?: 'o' | 'p' | 'danger';
}

export const Btn = ({ kind = 'o', ...button }: BtnProps) => (
  <Botao {...button} primary={kind !== 'o'} danger={kind === 'danger'} />
);

interface FieldProps extends ComponentProps<typeof TextInput> {
  label: string;
  mono?: boolean;
  /** By how much the text is too long (`tooLong`). It stays whole: `maxLength` would cut a long paste silently. */
  excess?: string;
}

/** A text input; it takes all that a `TextInput` takes. */
export function Field({ label, mono, excess, style, ...input }: FieldProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <>
      <TextInput
        aria-label={label}
        autoCapitalize="none"
        placeholderTextColor={t.mf}
        // At a desk the field keeps the focus.
        blurOnSubmit={AT_DESK ? false : undefined}
        {...input}
        style={[s.field, mono && s.mono, input.multiline && s.multiline, style]}
      />
      <Outcome error={excess} />
    </>
  );
}

/** A text to select and copy. */
export function Code({ label, text }: { label: string; text: string }) {
  const s = useStyles(makeStyles);
  return (
    <Text selectable role="group" aria-label={label} style={s.block}>
      {text}
    </Text>
  );
}

interface SegmentedProps<T> {
  value: T;
  /** `name` is what a screen reader says where the label is too short for it. */
  options: readonly { v: T; label: string; name?: string; hint?: string; mono?: boolean }[];
  onChange(v: T): void;
  label: string;
  /** How many lines the longest option may take. */
  lines?: number;
  disabled?: boolean;
}

/** A segmented control: a few radio buttons side by side. */
export function Segmented<T>({ value, options, onChange, label, lines = 1, disabled }: SegmentedProps<T>) {
  const s = useStyles(makeStyles);
  return (
    <View role="radiogroup" aria-label={label} style={[s.segments, disabled && s.dimmed]}>
      {options.map((option) => {
        const on = option.v === value;
        return (
          <Pressable
            key={String(option.v)}
            role="radio"
            aria-label={option.name}
            aria-checked={on}
            accessibilityHint={option.hint}
            disabled={disabled}
            onPress={() => onChange(option.v)}
            style={[s.segment, on && s.segmentOn]}
          >
            <Text numberOfLines={lines} style={[s.option, on && s.optionOn, option.mono && s.code]}>
              {option.label}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

const makeStyles = styles((t) => ({
  field: {
    minHeight: t.control + 4,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radiusSm,
    backgroundColor: t.bg,
    fontFamily: t.font,
    fontSize: 15,
    color: t.fg,
  },
  mono: { fontFamily: t.mono },
  // A long text scrolls in its field, so that what is said below and the buttons stay in sight.
  multiline: { minHeight: 90, maxHeight: 200, paddingVertical: 10, textAlignVertical: 'top' },
  block: { padding: 12, borderRadius: t.radiusSm, backgroundColor: t.sec, fontFamily: MONO, fontSize: 13, color: t.fg },
  dimmed: { opacity: 0.6 },
  segments: { flexDirection: 'row', padding: 3, borderRadius: t.radiusSm, backgroundColor: t.sec },
  segment: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 32,
    paddingVertical: 4,
    borderRadius: Math.max(0, t.radiusSm - 2),
  },
  segmentOn: { backgroundColor: t.card },
  option: { fontFamily: t.font, fontSize: 13, fontWeight: '500', textAlign: 'center', color: t.mf },
  optionOn: { fontWeight: '700', color: t.fg },
  code: { fontFamily: MONO },
}));
