/*
 * Draws a controlled message field with optional buttons around it and one round button at its
 * end. Text lives with the caller: each edit goes out through `onChange` and returns as `value`,
 * and sending goes through `onSend`, by key or by the round button. That button records instead
 * while the text is blank and `onMic` is given. The colour and emoji buttons only report presses;
 * what they open is drawn by the caller, who names it in `panel`.
 */
import { type ComponentRef, useEffect, useRef } from 'react';
import { Platform, Pressable, TextInput, View } from 'react-native';
import { AT_DESK, isSendKey } from '../platform/browser/page';
import { tapGuardKey } from '../platform/views/TapGuard';
import { Icon } from './Icon';
import { IconBtn } from './IconBtn';
import { styles, useStyles, useTheme } from './theme';

interface Props {
  value: string;
  /**
   * Must lead to a new `value`, since the field shows only what it is handed.
   */
  onChange(text: string): void;
  /**
   * Gets no text: the caller sends the `value` it holds and empties it, as nothing here clears the
   * field.
   */
  onSend(): void;
  placeholder: string;
  /**
   * Leaving out one of these optional callbacks also leaves out its button.
   */
  onPlus?(): void;
  onCamera?(): void;
  onEmoji?(): void;
  /** Records a voice message; offered while nothing is written. */
  onMic?(): void;
  onColor?(): void;
  /** What one of its buttons has opened. */
  panel?: string | null;
  /** The writing colour that is set. */
  colorDot?: string;
  /**
   * Makes the field read-only and blocks the round button. The other buttons don't depend on it.
   */
  disabled?: boolean;
  /**
   * Matters only away from a desk, where the field doesn't take the focus by itself.
   */
  autoFocus?: boolean;
  /** The message that is being answered. At a desk, each new one gives the field the focus. */
  answered?: object | null;
}

/** The bar that messages are written in. It sends an empty text too: the caller decides what that means. */
export function Composer({ value, onChange, onSend, placeholder, disabled, answered, ...offers }: Props) {
  const { onPlus, onCamera, onEmoji, onMic, onColor, panel, colorDot, autoFocus } = offers;
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Spaces and line breaks count as nothing written: with `onMic` given, "  " still offers
  // recording, while " a " offers sending.
  const record = value.trim() ? undefined : onMic;
  const field = useRef<ComponentRef<typeof TextInput>>(null);
  // Runs when the identity of `answered` changes, so the caller should keep one object per answer:
  // a fresh one on every render would pull the focus back each time. Clearing it to null moves no
  // focus.
  useEffect(() => {
    if (AT_DESK && answered) field.current?.focus();
  }, [answered]);
  // Names the button for screen readers and also goes into its key, so it has to change together
  // with the action.
  const label = record ? 'Gravar mensagem de voz' : 'Enviar';
  return (
    <View style={s.bar}>
      <View style={s.offers}>
        {onPlus && <IconBtn n="plus" label="Anexar" soft onPress={onPlus} />}
        {onCamera && <IconBtn n="camera" label="Câmera" soft onPress={onCamera} />}
      </View>
      <View style={s.pill}>
        <TextInput
          ref={field}
          multiline
          autoFocus={AT_DESK || autoFocus}
          value={value}
          onChangeText={onChange}
          onKeyPress={(event) => {
            if (!isSendKey(event.nativeEvent)) return;
            // Keeps the key's own effect, such as a line break in this multiline field, from
            // happening besides the sending.
            event.preventDefault();
            onSend();
          }}
          editable={!disabled}
          placeholder={placeholder}
          placeholderTextColor={t.mf}
          aria-label="Mensagem"
          // For a browser the least height, for Android the largest.
          rows={Platform.OS === 'web' ? 1 : undefined}
          style={s.input}
        />
        {onColor && (
          <Pressable
            role="button"
            aria-label="Cor da escrita"
            aria-expanded={panel === 'color'}
            onPress={onColor}
            hitSlop={6}
            style={s.tool}
          >
            <View style={[s.dot, { backgroundColor: colorDot, borderColor: colorDot ?? t.mf }]} />
          </Pressable>
        )}
        {onEmoji && (
          <Pressable
            role="button"
            aria-label="Emojis"
            aria-expanded={panel === 'emoji'}
            onPress={onEmoji}
            hitSlop={6}
            style={s.tool}
          >
            <Icon n="smile" s={21} c={t.mf} />
          </Pressable>
        )}
      </View>
      <Pressable
        key={tapGuardKey(label)}
        role="button"
        aria-label={label}
        disabled={disabled}
        onPress={record ?? onSend}
        style={({ pressed }) => [s.send, (pressed || disabled) && s.dimmed]}
      >
        <Icon n={record ? 'mic' : 'send'} s={20} c={t.onPr} />
      </Pressable>
    </View>
  );
}

/**
 * One line of text fills the field exactly: with a `control` of 40, the vertical padding is (40 -
 * 20) / 2 = 10, and 10 + 20 + 10 = 40. The pill adds 2 for its borders. The field stops growing at
 * 120, which in that case is five lines.
 */
const makeStyles = styles((t) => ({
  bar: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 6,
    paddingHorizontal: 8,
    paddingVertical: 8,
    borderTopWidth: 1,
    borderTopColor: t.bd,
    backgroundColor: t.card,
  },
  offers: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: t.control + 2 },
  pill: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'flex-end',
    minHeight: t.control + 2,
    paddingRight: 4,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: Math.min((t.control + 2) / 2, t.radius + 7),
    backgroundColor: t.bg,
  },
  input: {
    flex: 1,
    minHeight: t.control,
    maxHeight: 120,
    paddingHorizontal: 14,
    paddingVertical: (t.control - 20) / 2,
    fontFamily: t.font,
    fontSize: t.textSize + 0.5,
    lineHeight: 20,
    color: t.fg,
    outlineWidth: 0,
  },
  tool: { alignItems: 'center', justifyContent: 'center', width: 34, height: t.control, borderRadius: t.radiusSm },
  dot: { width: 20, height: 20, borderWidth: 2, borderRadius: 10 },
  send: {
    alignItems: 'center',
    justifyContent: 'center',
    width: t.control + 2,
    height: t.control + 2,
    borderRadius: t.radiusSm,
    backgroundColor: t.pr,
  },
  dimmed: { opacity: 0.7 },
}));
