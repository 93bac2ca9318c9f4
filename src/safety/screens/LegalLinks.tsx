/*
 * Draws a line of running text whose two document titles can be pressed, and leaves it to the
 * caller to open the chosen document.
 */
import { Pressable, Text, View } from 'react-native';
import type { LegalDocId } from '../../api/safety';
import { styles, useStyles } from '../../ui/theme';

/** A sentence that ends with links to both legal documents. */
export function LegalLinks({ prefix, onOpen }: { prefix: string; onOpen(doc: LegalDocId): void }) {
  const s = useStyles(makeStyles);
  // A function that returns elements rather than a component, so it can use the styles and
  // `onOpen` of this render directly.
  const link = (doc: LegalDocId, title: string) => (
    <Pressable role="link" hitSlop={10} onPress={() => onOpen(doc)}>
      <Text style={s.link}>{title}</Text>
    </Pressable>
  );
  // The last link and the full stop share an inner row, so that a wrap doesn't leave the stop
  // alone on a line.
  return (
    <View style={s.line}>
      <Text style={s.text}>{prefix} </Text>
      {link('termos', 'Termos de Uso')}
      <Text style={s.text}> e o </Text>
      <View style={s.line}>
        {link('privacidade', 'Aviso de Privacidade')}
        <Text style={s.text}>.</Text>
      </View>
    </View>
  );
}

const makeStyles = styles((t) => {
  // Shared with the link style, so that links and plain words keep the same size and line height.
  const text = { fontFamily: t.font, fontSize: 12.5, lineHeight: 20, color: t.mf };
  return {
    line: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center' },
    text,
    link: { ...text, fontWeight: '600', color: t.prt },
  };
});
