import { useEffect, useState } from 'react';
import { ActivityIndicator, View } from 'react-native';
import { Paragraph } from './Paragraph';
import { useTheme } from './theme';

const LATE_MS = 300;

/** Stands in for what is on its way. It shows nothing at first, so that what comes soon brings no flicker. */
export function Waiting({ text = '' }: { text?: string }) {
  const { prt } = useTheme();
  const [late, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), LATE_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <View
      role="progressbar"
      aria-label={text || 'Carregando…'}
      style={{ flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 12, minHeight: 96 }}
    >
      {late && <ActivityIndicator color={prt} />}
      {late && !!text && <Paragraph>{text}</Paragraph>}
    </View>
  );
}
