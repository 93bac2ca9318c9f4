/*
 * Centres an error text with its buttons in the free space. The text is an assertive live region,
 * so that screen readers announce it without waiting.
 */
import { View } from 'react-native';
import { Botao } from './Botao';
import { Paragraph } from './Paragraph';
import { styles, useStyles } from './theme';

interface Props {
  text: string;
  retryLabel?: string;
  /**
   * Called without arguments: the wrapper at the button drops the press event.
   */
  onRetry(): void;
  backLabel?: string;
  /**
   * Without it there is no back button, and `backLabel` has no effect.
   */
  onBack?(): void;
}

/** The error state of something that could not be loaded or shown, with a retry button. */
export function Failed({ text, retryLabel = 'Tentar de novo', onRetry, backLabel = 'Voltar', onBack }: Props) {
  const s = useStyles(makeStyles);
  return (
    <View style={s.place}>
      <View role="alert" aria-live="assertive" collapsable={false}>
        <Paragraph style={s.text}>{text}</Paragraph>
      </View>
      <View style={s.ways}>
        {onBack && <Botao label={backLabel} onPress={onBack} />}
        <Botao primary label={retryLabel} onPress={() => onRetry()} />
      </View>
    </View>
  );
}

/**
 * `flexGrow` fills a taller parent, and the buttons wrap when they don't fit side by side.
 */
const makeStyles = styles(() => ({
  place: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 16, padding: 32 },
  text: { maxWidth: 340, textAlign: 'center' },
  ways: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: 8 },
}));
