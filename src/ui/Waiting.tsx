import { ActivityIndicator, View } from 'react-native';
import { Paragraph } from './Paragraph';
import { useTheme } from './theme';
import { useLate } from './useLate';

/** Stands in for what is on its way. */
export function Waiting({ text = '' }: { text?: string }) {
  const { prt } = useTheme();
  const late = useLate();
  return (
    <View
      role="progressbar"
      aria-label={text || 'Carregando…'}
      style={{ flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 12, minHeight: 96 }}
    >
      {late && <ActivityIndicator aria-hidden color={prt} />}
      {late && !!text && <Paragraph>{text}</Paragraph>}
    </View>
  );
}
