/*
 * Shows a labelled value that can be selected by hand, with a copy button under it that reports
 * how the copy went.
 */
import { useState } from 'react';
import { Text, View } from 'react-native';
import { copyText } from '../../platform/clipboard';
import { MONO } from '../../themes/themeTokens';
import { Botao } from '../../ui/Botao';
import { styles, useStyles } from '../../ui/theme';

/** A text to take along, with a button that copies it. */
export function Copiavel({ rotulo, valor }: { rotulo: string; valor: string }) {
  const s = useStyles(makeStyles);
  // The key ties the button's state to the value: a new `valor` mounts a new Copy, so "Copiado"
  // cannot linger beside a text that was not copied.
  return (
    <View style={s.box}>
      <Text style={s.label}>{rotulo}</Text>
      <Text style={s.value} selectable>
        {valor}
      </Text>
      <Copy key={valor} text={valor} label={`Copiar ${rotulo.toLowerCase()}`} />
    </View>
  );
}

function Copy({ text, label }: { text: string; label: string }) {
  const s = useStyles(makeStyles);
  const [result, setResult] = useState<'copied' | 'refused'>();
  const isCopied = result === 'copied';
  // Both outcomes end in state, so a refused copy does not leave a rejected promise behind. The
  // button stays usable, and a later success replaces the alert.
  const copy = () =>
    copyText(text).then(
      () => setResult('copied'),
      () => setResult('refused'),
    );
  return (
    <>
      <Botao icon={isCopied ? 'check' : 'copy'} label={isCopied ? 'Copiado' : label} onPress={copy} />
      {result === 'refused' && (
        <Text role="alert" accessibilityLiveRegion="assertive" style={s.label}>
          Não deu para copiar; segure o texto e copie.
        </Text>
      )}
    </>
  );
}

const makeStyles = styles((t) => ({
  box: { gap: 8, padding: 14, borderRadius: t.radiusSm, backgroundColor: t.sec },
  label: { fontFamily: t.font, fontSize: 12.5, fontWeight: '600', color: t.mf },
  value: { fontFamily: MONO, fontSize: 14, lineHeight: 21, color: t.fg },
}));
