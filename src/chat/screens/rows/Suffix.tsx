import { Text } from 'react-native';
import type { ChatLine } from '../../../session/records';
import { useTheme } from '../../../ui/theme';

/** What follows a message that failed or was edited; below an attachment it stands alone. */
export function Suffix({ l, mine }: { l: ChatLine; mine?: boolean }) {
  const t = useTheme();
  const color = mine ? t.onPr : l.failed ? t.de : t.mf;
  return (
    <Text style={{ fontSize: 11.5, color }}>
      {l.failed ? `${l.media ? '' : ' · '}não enviada, toque para reenviar` : l.edited ? ' (editada)' : ''}
    </Text>
  );
}
