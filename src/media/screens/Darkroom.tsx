import { StatusBar } from 'expo-status-bar';
import { type ReactNode, use } from 'react';
import {
  ActivityIndicator,
  Platform,
  Pressable,
  StyleSheet,
  Text,
  type TextProps,
  View,
  type ViewStyle,
} from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { Icon } from '../../ui/Icon';
import type { IconName } from '../../ui/iconPaths';
import { usePageFocus } from '../../ui/keepFocus';
import { pressedState } from '../../ui/pressed';
import { TemaEscuro } from '../../ui/theme';

// Screens for photos are dark, whatever the theme.
export const GROUND = '#0b0c10';
export const ACCENT = '#ffc800';
export const PALE = '#a9abb3';
export const FAINT = 'rgba(255,255,255,.12)';
/** Keeps white text readable on any picture. */
export const SHADE = 'rgba(11,12,16,.72)';

/** The dark background of a whole screen; `inset` keeps its content in the safe area. */
export function Darkroom({ inset, children }: { inset?: boolean; children: ReactNode }) {
  const insets = use(SafeAreaInsetsContext);
  return (
    <TemaEscuro>
      <StatusBar style="light" />
      <View style={[s.room, PAGE_COLORS, inset && { paddingTop: insets?.top, paddingBottom: insets?.bottom }]}>
        {children}
      </View>
    </TemaEscuro>
  );
}

/** The CSS variables of focus rings, hovering and scroll bars, for a dark page. */
const PAGE_COLORS = Platform.OS === 'web' && ({ '--prt': ACCENT, '--fg': '#fff', '--bd': '#44464f' } as ViewStyle);

export const Words = ({ style, ...props }: TextProps) => <Text {...props} style={[s.words, style]} />;

export function Title({ style, ...props }: TextProps) {
  usePageFocus(props.children);
  return <Words role="heading" {...props} style={[s.title, style]} />;
}

export function Spinner() {
  return <ActivityIndicator aria-label="Carregando…" color="#fff" style={s.spinner} />;
}

interface RoundProps {
  n: IconName;
  label: string;
  onPress?(): void;
  /** For a button that acts for as long as it is held. */
  onHeld?(held: boolean): void;
  size?: number;
  on?: boolean;
  disabled?: boolean;
}

/** A round button that shows on any picture. */
export function Redondo({ n, label, onPress, onHeld, size = 44, on, disabled }: RoundProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      {...(on !== undefined && pressedState(on))}
      disabled={disabled}
      onPress={onPress}
      onPressIn={() => onHeld?.(true)}
      onPressOut={() => onHeld?.(false)}
      // With a listener for long presses, a browser opens no context menu of its own.
      onLongPress={onHeld && (() => {})}
      style={({ pressed }) => [s.round, { width: size, height: size }, (on || pressed) && s.lit, disabled && s.dim]}
    >
      <Icon n={n} s={size / 2} />
    </Pressable>
  );
}

interface PillProps {
  text: string;
  /** What a screen reader says in place of the text. */
  label?: string;
  /** What a screen reader says that it does. */
  hint?: string;
  onPress(): void;
  icon?: IconName;
  /** A colour to be filled with; without one it is translucent. */
  fill?: string;
  disabled?: boolean;
  busy?: boolean;
  /** For one that shows and hides something. */
  expanded?: boolean;
  style?: ViewStyle;
}

export function Pill({ text, label = text, hint, onPress, icon, fill, disabled, busy, expanded, style }: PillProps) {
  const color = fill ? GROUND : '#fff';
  return (
    <Pressable
      role="button"
      aria-label={label}
      accessibilityHint={hint}
      aria-busy={busy}
      aria-expanded={expanded}
      disabled={disabled || busy}
      onPress={onPress}
      style={({ pressed }) => [
        s.pill,
        { backgroundColor: fill ?? FAINT },
        style,
        pressed && s.pressed,
        disabled && s.dim,
      ]}
    >
      {icon && <Icon n={icon} s={18} c={color} />}
      <Words style={[s.pillText, { color }, busy && s.unseen]}>{text}</Words>
      {busy && <ActivityIndicator aria-hidden color={color} style={StyleSheet.absoluteFill} />}
    </Pressable>
  );
}

/** An error message, which screen readers announce at once. */
export const Trouble = ({ text }: { text?: string }) =>
  !!text && (
    <Words role="alert" accessibilityLiveRegion="assertive" style={s.trouble}>
      {text}
    </Words>
  );

/** Replaces a screen that can't show its content, as for want of a permission; the children are buttons for ways on. */
export function Notice({
  icon,
  title,
  text,
  children,
}: {
  icon: IconName;
  title: string;
  text: string;
  children: ReactNode;
}) {
  return (
    <View style={s.notice}>
      <Icon n={icon} s={48} w={1.5} />
      <Title style={s.noticeTitle}>{title}</Title>
      <Words style={s.noticeText}>{text}</Words>
      <View style={s.ways}>{children}</View>
    </View>
  );
}

const s = StyleSheet.create({
  room: { flex: 1, backgroundColor: GROUND },
  words: { fontSize: 14, color: '#fff' },
  title: { fontSize: 17, fontWeight: '700' },
  spinner: { flexGrow: 1, padding: 16 },
  round: { alignItems: 'center', justifyContent: 'center', borderRadius: 99, backgroundColor: 'rgba(11,12,16,.45)' },
  lit: { backgroundColor: 'rgba(128,130,138,.7)' },
  dim: { opacity: 0.4 },
  pressed: { opacity: 0.75 },
  unseen: { opacity: 0 },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: 44,
    paddingHorizontal: 18,
    borderRadius: 24,
  },
  pillText: { flexShrink: 1, fontSize: 15, fontWeight: '700' },
  trouble: {
    alignSelf: 'center',
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderRadius: 12,
    backgroundColor: '#4a1519',
    textAlign: 'center',
  },
  notice: {
    flex: 1,
    alignSelf: 'center',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 14,
    maxWidth: 400,
    padding: 28,
  },
  noticeTitle: { fontSize: 20, textAlign: 'center' },
  noticeText: { fontSize: 15, lineHeight: 22, color: PALE, textAlign: 'center' },
  ways: { alignSelf: 'stretch', gap: 10, marginTop: 10 },
});
