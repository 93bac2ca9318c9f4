import { useState } from 'react';
import { Pressable, ScrollView, Text, TextInput, View } from 'react-native';
import { styles, TemaEscuro, useStyles, useTheme } from '../../../ui/theme';
import { formatQuando, parseQuando, QUANDO_ATALHOS, quandoEm } from '../../quando';

const RED = '#e5484d';

interface Props {
  label: string;
  value: number | null;
  /** Null while the typed text is no moment. */
  onChange(time: number | null): void;
  dark?: boolean;
}

/** A date and a time, typed or taken from a shortcut. Whether they are too early or too late is for its user to say. */
export const QuandoCampo = ({ dark, ...props }: Props) =>
  dark ? (
    <TemaEscuro>
      <Field {...props} />
    </TemaEscuro>
  ) : (
    <Field {...props} />
  );

function Field({ label, value, onChange }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const [typed, setTyped] = useState('');
  const text = value === null || value === parseQuando(typed) ? typed : formatQuando(value);
  const isInvalid = !!text.trim() && parseQuando(text) === null;
  const type = (next: string) => {
    setTyped(next);
    onChange(parseQuando(next));
  };
  return (
    <View style={s.field}>
      <Text style={s.label}>{label}</Text>
      <ScrollView
        horizontal
        role="group"
        aria-label="Atalhos de data"
        showsHorizontalScrollIndicator={false}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={s.shortcuts}
      >
        {QUANDO_ATALHOS.map(({ label, offset }) => (
          <Pressable key={label} role="button" onPress={() => type(formatQuando(quandoEm(offset)))} style={s.shortcut}>
            <Text style={s.shortcutText}>{label}</Text>
          </Pressable>
        ))}
      </ScrollView>
      <TextInput
        aria-label={`${label}: data e hora`}
        placeholder="dd/mm/aaaa hh:mm"
        placeholderTextColor={t.mf}
        keyboardType="numbers-and-punctuation"
        value={text}
        onChangeText={type}
        style={[s.input, isInvalid && s.invalid]}
      />
      {isInvalid && (
        <Text role="alert" style={s.advice}>
          Use dia/mês/ano e hora, como 25/12/2027 20:00.
        </Text>
      )}
    </View>
  );
}

const makeStyles = styles((t) => ({
  field: { gap: 8 },
  label: { fontSize: 12.5, fontWeight: '700', color: t.mf },
  shortcuts: { gap: 6 },
  shortcut: {
    justifyContent: 'center',
    minHeight: 36,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: 18,
    outlineOffset: -2,
  },
  shortcutText: { fontSize: 13, fontWeight: '600', color: t.fg },
  input: {
    minHeight: 44,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: 12,
    fontSize: 16,
    color: t.fg,
  },
  invalid: { borderColor: RED },
  advice: { fontSize: 13, color: RED },
}));
