/*
 * Copies a text when pressed, then confirms it for a moment with another icon and label, or opens
 * a dialog if copying failed.
 */
import { copyText } from '../platform/clipboard';
import { ask } from './ask';
import { Botao } from './Botao';
import { useBriefly } from './useBriefly';

const COPIED_MS = 1800;

interface Props {
  text: string;
  label: string;
  /** The label for a moment after copying. */
  copiedLabel?: string;
  small?: boolean;
}

export function CopyButton({ text, label, copiedLabel = 'Copiado', small }: Props) {
  const [copied, show] = useBriefly<string>(COPIED_MS);
  // Compared with the current text, so a button whose `text` changes meanwhile doesn't claim to
  // have copied the new one.
  const isCopied = copied === text;
  const copy = () =>
    copyText(text).then(
      () => show(text),
      () => ask({ title: 'Não deu para copiar; segure o texto e copie.', confirm: 'Entendi', cancel: null }),
    );
  return (
    <Botao small={small} icon={isCopied ? 'check' : 'copy'} label={isCopied ? copiedLabel : label} onPress={copy} />
  );
}
