import type { ReactNode } from 'react';
import { Pressable, StyleSheet, TextInput, type TextInputProps, View, type ViewProps } from 'react-native';
import { FAINT, GROUND, PALE, Words } from '../../../media/screens/Darkroom';
import { AT_DESK } from '../../../platform/browser/page';
import { MONO } from '../../../themes/themeTokens';
import { Icon } from '../../../ui/Icon';
import type { IconName } from '../../../ui/iconPaths';
import { pressedState } from '../../../ui/pressed';
import type { Draft } from '../../draft';
import type { Composition } from '../../services/Composition';

/** The props of each form of the publish screen. */
export interface FormProps {
  draft: Draft;
  making: Composition;
}

interface OptionProps {
  text: string;
  /** What a screen reader says in place of the text. */
  label?: string;
  role?: 'button' | 'radio' | 'switch';
  on?: boolean;
  icon?: IconName;
  /** In the icon's place. */
  lead?: ReactNode;
  mono?: boolean;
  onPress(): void;
}

/** A translucent pill that turns white while it is chosen or switched on. */
export function Option({ text, label = text, role = 'button', on, icon, lead, mono, onPress }: OptionProps) {
  const color = on ? GROUND : '#fff';
  return (
    <Pressable
      role={role}
      aria-label={label}
      {...(role === 'button' ? on !== undefined && pressedState(on) : { 'aria-checked': !!on })}
      onPress={() => onPress()}
      hitSlop={4}
      style={({ pressed }) => [s.option, on && s.chosen, pressed && s.pressed]}
    >
      {icon ? <Icon n={icon} s={17} c={color} /> : lead}
      <Words numberOfLines={1} style={[s.optionText, mono && s.mono, { color }]}>
        {text}
      </Words>
    </Pressable>
  );
}

/** Pills beside each other, in as many lines as they need. */
export const Options = ({ style, ...props }: ViewProps) => <View role="group" {...props} style={[s.options, style]} />;

export const Head = ({ children }: { children: string }) => <Words style={s.head}>{children}</Words>;

export const Hint = ({ children }: { children: string }) => <Words style={s.hint}>{children}</Words>;

/** A part of a form under its small heading. */
export const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={s.section}>
    <Head>{title}</Head>
    {children}
  </View>
);

/** A text field for the dark ground; `boxed` gives it a ground of its own. */
export const Input = ({ label, boxed, style, ...input }: TextInputProps & { label: string; boxed?: boolean }) => (
  <TextInput
    aria-label={label}
    placeholderTextColor={PALE}
    // At a desk the field keeps the focus.
    blurOnSubmit={AT_DESK ? false : undefined}
    {...input}
    style={[s.input, boxed && s.boxed, style]}
  />
);

const s = StyleSheet.create({
  option: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    minHeight: 38,
    maxWidth: 240,
    paddingHorizontal: 14,
    borderRadius: 20,
    backgroundColor: FAINT,
  },
  chosen: { backgroundColor: '#fff' },
  pressed: { opacity: 0.75 },
  optionText: { flexShrink: 1, fontWeight: '600' },
  mono: { fontFamily: MONO, fontSize: 13 },
  options: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  section: { gap: 10 },
  head: { fontSize: 11.5, fontWeight: '700', letterSpacing: 0.9, color: PALE },
  hint: { fontSize: 13, lineHeight: 18, color: PALE },
  input: { minWidth: 0, padding: 10, borderRadius: 12, fontSize: 16, color: '#fff' },
  boxed: { minHeight: 44, paddingHorizontal: 14, backgroundColor: FAINT },
});
