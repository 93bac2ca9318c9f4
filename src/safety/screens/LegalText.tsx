/*
 * Turns a legal document into native text: the hook supplies its markdown, legalBlocks splits that
 * into blocks, and Block draws each by its kind. The kinds double as style names, so a new kind
 * needs a style as well.
 */
import { Text, View } from 'react-native';
import type { LegalDocId } from '../../api/safety';
import { styles, useStyles } from '../../ui/theme';
import { LEGAL_DOCS, type LegalBlock, legalBlocks } from '../legal';
import { useLegalMarkdown } from '../services/useLegalMarkdown';

export function LegalText({ id }: { id: LegalDocId }) {
  const s = useStyles(makeStyles);
  const blocks = legalBlocks(id, useLegalMarkdown(id));
  return (
    <View style={s.text} role="group" aria-label={LEGAL_DOCS[id].title}>
      {blocks.map((block, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the blocks of a text stay in their places
        <Block key={place} block={block} />
      ))}
    </View>
  );
}

function Block({ block }: { block: LegalBlock }) {
  const s = useStyles(makeStyles);
  if (block.kind === 'tabela') {
    // The first row holds the column titles. The defaults cover a table without rows, which draws
    // nothing.
    const [header = [], ...rows] = block.rows;
    // Each row becomes a small paragraph, which fits a narrow screen. With the header "Dado, Uso",
    // the row "Nome, Perfil" reads "Nome" and, below it, "Uso: Perfil"; the title of the first
    // column isn't shown. The joined cells are the key, so no two rows of a table may be equal.
    return (
      <View style={s.rows}>
        {rows.map((cells) => (
          <Text key={cells.join()} style={s.tabela}>
            {cells.map((cell, column) => (column ? `${header[column] ?? ''}: ${cell}` : cell)).join('\n')}
          </Text>
        ))}
      </View>
    );
  }
  const { kind, text } = block;
  // The heading level is the digit in the kind: "h2" gives 2. Other kinds spread `false`, which
  // adds no props.
  return (
    <Text style={s[kind]} {...(kind.startsWith('h') && { role: 'heading', 'aria-level': Number(kind[1]) })}>
      {kind === 'li' ? `• ${text}` : text}
    </Text>
  );
}

const makeStyles = styles((t) => {
  const text = { fontFamily: t.font, color: t.fg } as const;
  const paragraph = { ...text, fontSize: 14, lineHeight: 20 };
  const small = { ...text, fontSize: 13.5, lineHeight: 19 };
  return {
    text: { gap: 8 },
    h1: { fontFamily: t.display, fontSize: 20, fontWeight: '700', color: t.fg },
    h2: { ...text, marginTop: 8, fontSize: 16, fontWeight: '700' },
    h3: { ...text, marginTop: 4, fontSize: 14, fontWeight: '700' },
    p: paragraph,
    li: { ...paragraph, paddingLeft: 12 },
    aviso: { ...small, padding: 10, borderRadius: 8, fontWeight: '600', backgroundColor: t.sec },
    rows: { gap: 6 },
    tabela: { ...small, paddingLeft: 8, borderLeftWidth: 2, borderLeftColor: t.bd },
  };
});
