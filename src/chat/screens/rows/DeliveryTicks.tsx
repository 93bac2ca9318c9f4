/*
 * Turns a delivery state into icons: a clock while sending, one check once sent, two overlapping
 * checks once delivered or read. Those last two differ by colour alone, so the spoken label names
 * the state.
 */
import { View } from 'react-native';
import { Icon } from '../../../ui/Icon';
import { useTheme } from '../../../ui/theme';
import type { DeliveryState } from '../../receipts';

const READ_BLUE = '#3b82f6';

/**
 * Being a full record, it fails to compile when a new state has no label.
 */
const LABELS: Record<DeliveryState, string> = {
  sending: 'Enviando',
  sent: 'Enviada',
  delivered: 'Recebida',
  read: 'Lida',
};

/** The delivery status of one's own message, as ticks. */
export function DeliveryTicks({ state }: { state?: DeliveryState }) {
  const t = useTheme();
  if (!state) return null;
  const color = state === 'read' ? READ_BLUE : t.mf;
  return (
    <View role="img" aria-label={LABELS[state]} style={{ flexDirection: 'row', marginLeft: 4 }}>
      <Icon n={state === 'sending' ? 'clock' : 'check'} s={state === 'sending' ? 11 : 12} c={color} />
      {(state === 'delivered' || state === 'read') && (
        <View style={{ marginLeft: -7 }}>
          <Icon n="check" s={12} c={color} />
        </View>
      )}
    </View>
  );
}
