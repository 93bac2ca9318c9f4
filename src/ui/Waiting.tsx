import { ActivityIndicator, View } from 'react-native';
import { Paragraph } from './Paragraph';
import { useTheme } from './theme';
import { useLate } from './useLate';

/** The loading state. Its spinner shows only after a delay, so that a quick answer brings no flicker. */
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
