/*
 * Draws a code input next to a button that switches between the number and the letter keyboard.
 * The text belongs to the parent and only the keyboard choice is kept here, which is why a switch
 * does not lose what was typed.
 */
import { useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import { MONO } from '../../themes/themeTokens';
import { Field } from '../../ui/form/controls';
import { styles, useStyles } from '../../ui/theme';

interface Props {
  /**
   * The field limits typing to 40 characters but does not check the text; that is left to the
   * parent.
   */
  value: string;
  onChange(code: string): void;
  onSubmit(): void;
  autoFocus?: boolean;
}

/** Takes the six digits of an authenticator app, or, with the letter keyboard, a recovery code. */
export function CampoCodigo({ value, onChange, onSubmit, autoFocus }: Props) {
  const s = useStyles(makeStyles);
  // Undefined until the first press, which tells the first mount from a switch. The field's key
  // goes from 'undefined' to 'true' and then 'false', and after any press the remounted field
  // takes the focus even without `autoFocus`.
  const [letters, setLetters] = useState<boolean>();
  return (
    <View style={s.row}>
      <Field
        // An open keyboard ignores a new `inputMode`, so the field remounts.
        key={String(letters)}
        style={s.input}
        value={value}
        onChangeText={onChange}
        onSubmitEditing={onSubmit}
        autoFocus={autoFocus || letters !== undefined}
        label="Código"
        placeholder="000000"
        inputMode={letters ? 'text' : 'numeric'}
        autoCorrect={false}
        autoComplete="one-time-code"
        maxLength={40}
      />
      <Pressable role="button" style={s.keyboard} onPress={() => setLetters(!letters)}>
        <Text style={s.hint}>{letters ? 'Usar números' : 'Usar letras'}</Text>
      </Pressable>
    </View>
  );
}

const makeStyles = styles((t) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  input: {
    flex: 1,
    minWidth: 0,
    minHeight: t.control + 12,
    paddingHorizontal: 14,
    fontFamily: MONO,
    fontSize: 20,
    letterSpacing: 4,
  },
  keyboard: { justifyContent: 'center', minHeight: 44, paddingHorizontal: 10, borderRadius: t.radiusSm },
  hint: { fontFamily: t.font, fontSize: 13, fontWeight: '600', color: t.prt },
}));
