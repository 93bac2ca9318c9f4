/*
 * Draws the basic form controls: buttons, text inputs, selectable text, pills and a row of
 * exclusive options. They hold no state: the current value comes in through props, and presses or
 * typing go out through the caller's callbacks, so a choice shows only once the caller passes the
 * new value back. All of them read their look from the one `makeStyles` at the end, which
 * `useStyles` resolves for the current theme. Colours that depend on a prop, such as a button's
 * kind, are added inline on top.
 */
import type { ComponentProps, ReactNode } from 'react';
import { Pressable, type StyleProp, Text, TextInput, View, type ViewStyle } from 'react-native';
import { Icon } from '../Icon';
import { pressedState } from '../pressed';
import { MONO, styles, useStyles, useTheme } from '../theme';
import { readableOn } from '../themes/contrast';

interface BtnProps {
  label: string;
  /** What a screen reader says where the label alone does not tell what it is about. */
  name?: string;
  onPress(): void;
  /** Outlined, primary, or for what can't be undone. */
  kind?: 'o' | 'p' | 'danger';
  disabled?: boolean;
  small?: boolean;
  style?: StyleProp<ViewStyle>;
}

/**
 * `name` falls back to the visible label, so a screen reader has something to say even when the
 * caller gives only `label`.
 */
export function Btn({ label, name = label, onPress, kind = 'o', disabled, small, style }: BtnProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Fill, border and text colour are chosen together so that they stay legible as a set. For
  // `danger` the text colour is computed from the fill by `readableOn`, so it follows whatever
  // `de` the theme has.
  const look = {
    o: { fill: t.card, border: t.bd, text: t.fg },
    p: { fill: t.pr, border: t.pr, text: t.onPr },
    danger: { fill: t.de, border: t.de, text: readableOn(t.de) },
  }[kind];
  // Later styles win: the caller's `style` comes last and can override even the colours and the
  // opacity. The disabled opacity of 0.45 is tested before the pressed one of 0.75.
  return (
    <Pressable
      role="button"
      aria-label={name}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        s.btn,
        small && s.smallBtn,
        { backgroundColor: look.fill, borderColor: look.border, opacity: disabled ? 0.45 : pressed ? 0.75 : 1 },
        style,
      ]}
    >
      <Text style={[s.btnLabel, small && s.smallLabel, { color: look.text }]}>{label}</Text>
    </Pressable>
  );
}

/**
 * Extends the props of `TextInput`, so `value`, `onChangeText` and the rest pass straight through;
 * `label` is required because it becomes the accessible name.
 */
interface FieldProps extends ComponentProps<typeof TextInput> {
  label: string;
  mono?: boolean;
}

/** A text input; it takes all that a `TextInput` takes. */
export function Field({ label, mono, style, ...input }: FieldProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The caller's props are spread after the defaults and can therefore replace them, for example
  // `autoCapitalize`. `style` is taken out of the spread beforehand; left in, it would be lost to
  // the `style` set after it instead of being merged.
  return (
    <TextInput
      aria-label={label}
      autoCapitalize="none"
      placeholderTextColor={t.mf}
      {...input}
      style={[s.field, mono && s.mono, input.multiline && s.multiline, style]}
    />
  );
}

/** A text to select and take along. */
export function Code({ label, text }: { label: string; text: string }) {
  const s = useStyles(makeStyles);
  // `selectable` is what lets the user mark and copy the text, since native text is not selectable
  // by default.
  return (
    <Text selectable role="group" aria-label={label} style={s.block}>
      {text}
    </Text>
  );
}

interface PillProps {
  label: string;
  on: boolean;
  onPress?(): void;
  disabled?: boolean;
  /**
   * When given, the pill shows a second button that calls this. It does not depend on `onPress` or
   * `disabled`, so a disabled pill can still be removed.
   */
  onRemove?(): void;
}

/** Something to choose, to take away, or only to read. */
export function Pill({ label, on, onPress, disabled, onRemove }: PillProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Shared by the label and the remove icon, so both keep their contrast when `on` changes the
  // background to `pr`.
  const color = on ? t.onPr : t.fg;
  // Built once because both branches below show it, either inside a button or in a plain view.
  const text = (
    <Text numberOfLines={2} style={[s.pillLabel, { color }]}>
      {label}
    </Text>
  );
  // Without `onPress`, or when disabled, the label sits in a plain `View`, so a pill that is only
  // read is not announced as a button. The remove button is a sibling, not a child, of the
  // choosing one, which keeps the two presses apart.
  return (
    <View aria-disabled={disabled} style={[s.pill, on && s.pillOn, disabled && s.dimmed]}>
      {onPress && !disabled ? (
        <Pressable role="button" {...pressedState(on)} onPress={onPress} style={s.pillButton}>
          {text}
        </Pressable>
      ) : (
        <View style={s.pillButton}>{text}</View>
      )}
      {onRemove && (
        <Pressable role="button" aria-label={`Apagar ${label}`} onPress={onRemove} hitSlop={8} style={s.remove}>
          <Icon n="x" s={14} c={color} />
        </Pressable>
      )}
    </View>
  );
}

export function Pills({ children }: { children: ReactNode }) {
  const s = useStyles(makeStyles);
  return <View style={s.pills}>{children}</View>;
}

interface SegmentedProps<T> {
  /**
   * Compared with each option's `v` by `===`. Primitives work as expected; an object must be the
   * same instance as in `options`, or no option shows as chosen.
   */
  value: T;
  /** `name` is what a screen reader says where the label is too short for it. */
  options: readonly { v: T; label: string; name?: string; hint?: string; mono?: boolean }[];
  /**
   * Called on every press, also on the option that is already chosen, so the caller must tolerate
   * receiving the current value again.
   */
  onChange(v: T): void;
  label: string;
  /** How many lines the longest option may take. */
  lines?: number;
  disabled?: boolean;
}

/** One of a few options that stand beside each other. */
export function Segmented<T>({ value, options, onChange, label, lines = 1, disabled }: SegmentedProps<T>) {
  const s = useStyles(makeStyles);
  // `disabled` only dims this container; the presses are blocked by passing it to each option as
  // well. Keys come from `String(option.v)`, so two options must not share a string form, as 1 and
  // "1" would.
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

/**
 * Stays at module level because `useStyles` caches by this function's identity: created inside a
 * component, it would miss the cache on every render. A segment's radius is 2 less than that of
 * the track around it, so 8 gives 6, and `Math.max` stops a radius of 0 or 1 from going negative.
 */
const makeStyles = styles((t) => ({
  btn: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 42,
    paddingHorizontal: 16,
    borderWidth: 1,
    borderRadius: t.radiusSm,
  },
  smallBtn: { minHeight: 34, paddingHorizontal: 12 },
  btnLabel: { fontFamily: t.font, fontSize: 14.5, fontWeight: '600' },
  smallLabel: { fontSize: 13 },
  field: {
    minHeight: 42,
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
  multiline: { minHeight: 90, paddingVertical: 10, textAlignVertical: 'top' },
  block: { padding: 12, borderRadius: t.radiusSm, backgroundColor: t.sec, fontFamily: MONO, fontSize: 13, color: t.fg },
  pills: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, marginTop: 8 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    maxWidth: '100%',
    minHeight: 32,
    borderRadius: 99,
    backgroundColor: t.sec,
  },
  pillOn: { backgroundColor: t.pr },
  pillButton: { flexShrink: 1, justifyContent: 'center', minHeight: 32, paddingHorizontal: 13, borderRadius: 99 },
  pillLabel: { fontFamily: t.font, fontSize: 13, fontWeight: '600' },
  remove: { justifyContent: 'center', minHeight: 32, paddingRight: 11, borderRadius: 99 },
  dimmed: { opacity: 0.6 },
  segments: { flexDirection: 'row', padding: 3, borderRadius: t.radiusSm, backgroundColor: t.sec },
  segment: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 32,
    paddingHorizontal: 4,
    paddingVertical: 4,
    borderRadius: Math.max(0, t.radiusSm - 2),
  },
  segmentOn: { backgroundColor: t.card },
  option: { fontFamily: t.font, fontSize: 13, fontWeight: '500', textAlign: 'center', color: t.mf },
  optionOn: { fontWeight: '700', color: t.fg },
  code: { fontFamily: MONO },
}));
