/*
 * A controlled text field with a search icon over its left side and, on request, a button that
 * empties it. The text lives in the parent: typing and clearing both go through `onChange`, and
 * the field shows the change once it comes back as `value`. Icon and button are positioned
 * absolutely, so only the input's padding keeps the text clear of them.
 */
import { TextInput, type TextInputProps, View } from 'react-native';
import { AT_DESK } from '../platform/browser/page';
import { MONO } from '../themes/themeTokens';
import { Icon } from './Icon';
import { IconBtn } from './IconBtn';
import { styles, useStyles, useTheme } from './theme';

interface Props extends Pick<TextInputProps, 'maxLength' | 'autoFocus'> {
  value: string;
  onChange(text: string): void;
  placeholder: string;
  /** What a screen reader calls it, where that is not the placeholder. */
  label?: string;
  /** Shows a button that clears the field; a text is that button's label. */
  clear?: boolean | string;
}

export function SearchField({ value, onChange, placeholder, label = placeholder, clear, ...input }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The clear button and the wider right padding depend on the same condition, `clear` set and
  // some text present. Change them together, or the text runs under the button.
  return (
    <View style={s.field}>
      <TextInput
        value={value}
        onChangeText={onChange}
        placeholder={placeholder}
        placeholderTextColor={t.mf}
        aria-label={label}
        autoCapitalize="none"
        autoCorrect={false}
        enterKeyHint="search"
        // At a desk the field keeps the focus.
        blurOnSubmit={AT_DESK ? false : undefined}
        {...input}
        style={[s.input, !!clear && !!value && s.clearable]}
      />
      <View style={s.icon}>
        <Icon n="search" s={18} c={t.mf} />
      </View>
      {!!clear && !!value && (
        <View style={s.clear}>
          <IconBtn
            n="x"
            label={clear === true ? 'Limpar busca' : clear}
            size={32}
            color={t.mf}
            onPress={() => onChange('')}
          />
        </View>
      )}
    </View>
  );
}

/**
 * The icon ends at 12 + 18 = 30, within the left padding of 40, and lets presses through to the
 * field. The button takes 6 + 32 = 38 of the 44 that `clearable` leaves at the right.
 */
const makeStyles = styles((t, look) => ({
  field: { justifyContent: 'center' },
  icon: { position: 'absolute', left: 12, pointerEvents: 'none' },
  input: {
    minHeight: t.control + 2,
    paddingLeft: 40,
    paddingRight: 12,
    borderRadius: t.radiusSm,
    backgroundColor: t.sec,
    fontFamily: look === 'compact' ? MONO : t.font,
    fontSize: (t.textSize + 0.5) * (look === 'compact' ? 0.88 : 1),
    color: t.fg,
  },
  clearable: { paddingRight: 44 },
  clear: { position: 'absolute', right: 6 },
}));
