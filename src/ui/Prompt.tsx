import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { Botao } from './Botao';
import { Paragraph } from './Paragraph';
import { styles, useStyles } from './theme';

interface Props {
  title?: string;
  text?: string;
  /** The field of a question that wants more than a yes. */
  children?: ReactNode;
  yes: string;
  no?: string;
  danger?: boolean;
  busy?: boolean;
  disabled?: boolean;
  onYes(): void;
  onNo(): void;
}

/** An inline confirmation: a question with its buttons, in the place of what it is about. */
export function Prompt({ title, text, children, yes, no = 'Cancelar', danger, busy, disabled, onYes, onNo }: Props) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.prompt}>
      {title && (
        <Text role="heading" aria-level={3} style={s.title}>
          {title}
        </Text>
      )}
      {text && <Paragraph>{text}</Paragraph>}
      {children}
      <View style={s.buttons}>
        <Botao label={no} disabled={busy} onPress={onNo} />
        <Botao label={yes} primary={!danger} danger={danger} busy={busy} disabled={disabled} flex onPress={onYes} />
      </View>
    </View>
  );
}

const makeStyles = styles((t) => ({
  prompt: { gap: 12 },
  title: { fontFamily: t.font, fontSize: 17, fontWeight: '700', color: t.fg },
  buttons: { flexDirection: 'row', gap: 10 },
}));
