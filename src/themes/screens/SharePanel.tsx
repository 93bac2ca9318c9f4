/*
 * Encodes a theme, shows the code and passes it to the platform's sharing. The code stays
 * selectable, so it can still be copied by hand when sharing fails.
 */
import { useMemo, useState } from 'react';
import { ScrollView, Text } from 'react-native';
import { shareText } from '../../platform/shareText';
import { Botao } from '../../ui/Botao';
import { Paragraph } from '../../ui/Paragraph';
import { styles, useStyles } from '../../ui/theme';
import { encodeTheme } from '../themeCode';
import type { ThemeSpec } from '../themeOptions';
import { MONO } from '../themeTokens';
import { ThemeSheet } from './ThemeSheet';

/** Shares a theme as a text code. */
export function SharePanel({ name, tokens, onClose }: { name: string; tokens: ThemeSpec; onClose(): void }) {
  const s = useStyles(makeStyles);
  // Encoded again only when the name or the tokens object changes, not when the button switches to
  // its copied state.
  const code = useMemo(() => encodeTheme(name, tokens), [name, tokens]);
  const [copied, setCopied] = useState(false);
  // Only the result 'copied' turns the button into "Copiado"; another result sets it back to
  // "Compartilhar". A rejection is swallowed and leaves the button as it was.
  const share = () =>
    shareText(`Tema ${name}`, code).then(
      (way) => setCopied(way === 'copied'),
      () => {},
    );
  return (
    <ThemeSheet title="Compartilhar tema" onClose={onClose}>
      <Paragraph>Mande este código para quem quiser usar o tema “{name}”. Quem recebe cola em Importar.</Paragraph>
      <ScrollView style={s.box} tabIndex={0}>
        <Text selectable style={s.code}>
          {code}
        </Text>
      </ScrollView>
      <Botao primary icon={copied ? 'check' : 'forward'} label={copied ? 'Copiado' : 'Compartilhar'} onPress={share} />
    </ThemeSheet>
  );
}

const makeStyles = styles((t) => ({
  box: {
    flexGrow: 0,
    maxHeight: 140,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radiusSm,
    backgroundColor: t.bg,
  },
  code: { paddingVertical: 10, fontFamily: MONO, fontSize: 12.5, lineHeight: 18, color: t.fg },
}));
