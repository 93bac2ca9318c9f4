import { useState } from 'react';
import { Field } from '../../../ui/form/controls';
import { Note } from '../../../ui/form/rows';
import { Labelled } from '../../../ui/Labelled';
import { Pill, Pills } from '../../../ui/Pill';
import { TemaEscuro, useTheme } from '../../../ui/theme';
import { formatQuando, parseQuando, QUANDO_ATALHOS, quandoEm } from '../../quando';

interface Props {
  label: string;
  value: number | null;
  /** Null while the typed text is no valid date and time. */
  onChange(time: number | null): void;
  dark?: boolean;
}

/**
 * A date and a time, typed or taken from a shortcut. Only the format is checked here: the range is up to the form
 * around it.
 */
export const QuandoCampo = ({ dark, ...props }: Props) =>
  dark ? (
    <TemaEscuro>
      <Quando {...props} />
    </TemaEscuro>
  ) : (
    <Quando {...props} />
  );

function Quando({ label, value, onChange }: Props) {
  const t = useTheme();
  const [typed, setTyped] = useState('');
  const text = value === null || value === parseQuando(typed) ? typed : formatQuando(value);
  const isInvalid = !!text.trim() && parseQuando(text) === null;
  const type = (next: string) => {
    setTyped(next);
    onChange(parseQuando(next));
  };
  return (
    <Labelled label={label}>
      <Pills role="group" aria-label="Atalhos de data">
        {QUANDO_ATALHOS.map(({ label, offset }) => (
          <Pill key={label} label={label} onPress={() => type(formatQuando(quandoEm(offset)))} />
        ))}
      </Pills>
      <Field
        label={`${label}: data e hora`}
        placeholder="dd/mm/aaaa hh:mm"
        keyboardType="numbers-and-punctuation"
        value={text}
        onChangeText={type}
        style={isInvalid && { borderColor: t.de }}
      />
      {isInvalid && <Note alert>Use dia/mês/ano e hora, como 25/12/2027 20:00.</Note>}
    </Labelled>
  );
}
