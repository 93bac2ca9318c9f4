/*
 * Lets a colour be typed as hex or picked from swatches, with both ways going through one handler.
 * The text is local state and may be half typed; the parent owns the real colour and hears only of
 * text that typedColor accepts. There is no cancel step, so closing the sheet leaves the last
 * accepted colour in place.
 */
import { useState } from 'react';
import { Pressable, ScrollView, Text, View } from 'react-native';
import { Botao } from '../../ui/Botao';
import { Field } from '../../ui/form/controls';
import { styles, useStyles } from '../../ui/theme';
import { PICKER_SWATCHES, typedColor } from '../themeDraft';
import { MONO } from '../themeTokens';
import { ThemeSheet } from './ThemeSheet';

interface Props {
  label: string;
  value: string;
  onChange(color: string): void;
  onClose(): void;
}

/** Chooses one colour of a theme; each valid choice counts at once. */
export function ColorPanel({ label, value, onChange, onClose }: Props) {
  const s = useStyles(makeStyles);
  // Seeded from value on mount only; a later change of value from outside does not rewrite what
  // the user typed.
  const [text, setText] = useState(value);
  const typed = typedColor(text);
  // Stores the text even when it is not a colour yet, or the controlled field would throw away
  // keystrokes. Text that typedColor rejects brings up the error and leaves the parent's colour as
  // it was.
  const take = (next: string) => {
    setText(next);
    const color = typedColor(next);
    if (color) onChange(color);
  };
  // While the text is invalid the square shows value, the colour still in force, rather than going
  // blank.
  return (
    <ThemeSheet title={label} onClose={onClose}>
      <View style={s.line}>
        <View style={[s.shown, { backgroundColor: typed ?? value }]} />
        <Field
          label={`Cor em hexadecimal, ${label}`}
          maxLength={7}
          autoCorrect={false}
          value={text}
          onChangeText={take}
          style={[s.field, !typed && s.wrong]}
        />
      </View>
      {!typed && <Text style={s.error}>Use o formato #rrggbb, por exemplo #ffc800.</Text>}
      <ScrollView style={s.scroll}>
        <View role="radiogroup" aria-label={label} style={s.swatches}>
          {PICKER_SWATCHES.map((color) => (
            <Pressable
              key={color}
              role="radio"
              aria-checked={color === value}
              aria-label={`Cor ${color}`}
              onPress={() => take(color)}
              style={[s.swatch, { backgroundColor: color }, color === value && s.chosen]}
            />
          ))}
        </View>
      </ScrollView>
      <Botao primary label="Pronto" onPress={onClose} />
    </ThemeSheet>
  );
}

const makeStyles = styles((t) => ({
  line: { flexDirection: 'row', gap: 12 },
  shown: { width: 42, height: 42, borderWidth: 1, borderColor: t.bd, borderRadius: t.radiusSm },
  field: { flex: 1, fontFamily: MONO },
  wrong: { borderColor: t.de },
  error: { fontFamily: t.font, fontSize: 13, color: t.de },
  scroll: { flexGrow: 0, maxHeight: 220 },
  swatches: { flexDirection: 'row', flexWrap: 'wrap', gap: 8, padding: 3 },
  swatch: { width: 38, height: 38, borderWidth: 1, borderColor: t.bd, borderRadius: t.radiusSm },
  chosen: { borderWidth: 3, borderColor: t.fg },
}));
