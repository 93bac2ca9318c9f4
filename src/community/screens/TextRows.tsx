import { useRef } from 'react';
import { Text, View } from 'react-native';
import { Botao } from '../../ui/Botao';
import { Field } from '../../ui/form/controls';
import { IconBtn } from '../../ui/IconBtn';
import { Labelled } from '../../ui/Labelled';
import { styles, useStyles, useTheme } from '../../ui/theme';

interface Props {
  label: string;
  /** What each one is called, a feminine noun: "Opção". */
  noun: string;
  texts: string[];
  onChange(texts: string[]): void;
  /** The number of texts that have to stay. */
  least?: number;
  most: number;
  maxLength: number;
  numbered?: boolean;
  placeholder?: string;
}

/** A list of short text fields, to add to and to remove from: the options of a poll, the rules of a channel. */
export function TextRows({ label, noun, texts, onChange, least = 0, most, maxLength, numbered, placeholder }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const added = useRef(false);
  const add = () => {
    added.current = texts.length > 0;
    onChange([...texts, '']);
  };
  return (
    <Labelled label={label}>
      {texts.map((text, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a text is known by its number
        <View key={place} style={s.row}>
          {numbered && <Text style={s.number}>{place + 1}.</Text>}
          <Field
            label={`${noun} ${place + 1}`}
            placeholder={placeholder ?? `${noun} ${place + 1}`}
            value={text}
            onChangeText={(typed) => onChange(texts.map((one, other) => (other === place ? typed : one)))}
            maxLength={maxLength}
            autoCapitalize="sentences"
            autoFocus={added.current}
            style={s.input}
          />
          <IconBtn
            n="minus"
            soft
            color={t.mf}
            label={`Tirar a ${noun.toLowerCase()} ${place + 1}`}
            disabled={texts.length <= least}
            onPress={() => onChange(texts.filter((_, other) => other !== place))}
          />
        </View>
      ))}
      {texts.length < most && (
        <View style={s.row}>
          <Botao small icon="plus" label={`Adicionar ${noun.toLowerCase()}`} onPress={add} />
        </View>
      )}
    </Labelled>
  );
}

const makeStyles = styles((t) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  number: { minWidth: 22, fontFamily: t.font, fontSize: 14, textAlign: 'right', color: t.mf },
  input: { flex: 1, minWidth: 0 },
}));
