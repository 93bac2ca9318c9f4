/*
 * Turns a pasted code into a theme and hands it to the parent, or says why that failed and stays
 * open. Nothing is stored here.
 */
import { useState } from 'react';
import { Botao } from '../../ui/Botao';
import { Field } from '../../ui/form/controls';
import { Outcome } from '../../ui/Outcome';
import { Paragraph } from '../../ui/Paragraph';
import { styles, useStyles } from '../../ui/theme';
import { decodeTheme } from '../themeCode';
import type { NamedTheme } from '../themeSpec';
import { MONO } from '../themeTokens';
import { ThemeSheet } from './ThemeSheet';

/** Imports a theme from its share code. It opens in the editor, and is saved from there. */
export function ImportPanel({ onClose, onImport }: { onClose(): void; onImport(theme: NamedTheme): void }) {
  const s = useStyles(makeStyles);
  const [code, setCode] = useState('');
  // Blank while there is nothing to report.
  const [error, setError] = useState('');
  // Decodes on press rather than while typing, so a half-pasted code raises no error. A failure
  // keeps the text for correction; a success closes the sheet first and then passes the theme on.
  const read = () => {
    const { theme, error } = decodeTheme(code);
    if (!theme) return setError(`Não deu para importar: ${error}.`);
    onClose();
    onImport(theme);
  };
  return (
    <ThemeSheet title="Importar tema" onClose={onClose}>
      <Paragraph>Cole o código do tema (começa com vorla-tema:). Você vê a prévia antes de salvar.</Paragraph>
      <Field
        multiline
        label="Código do tema"
        placeholder="vorla-tema:…"
        autoCorrect={false}
        value={code}
        onChangeText={(text) => {
          setCode(text);
          // The message was about the earlier text, so it goes as soon as the text changes.
          setError('');
        }}
        style={s.code}
      />
      <Outcome error={error} />
      <Botao primary icon="download" label="Importar" onPress={read} />
    </ThemeSheet>
  );
}

const makeStyles = styles(() => ({
  code: { maxHeight: 180, fontFamily: MONO, fontSize: 13 },
}));
