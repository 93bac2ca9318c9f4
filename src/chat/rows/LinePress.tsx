import type { ReactNode } from 'react';
import { type GestureResponderEvent, Pressable, type StyleProp, type ViewStyle } from 'react-native';
import { onHold } from '../../platform/Presses';
import type { ChatLine } from '../../session/records';
import { hhmm } from '../../text/chatTexts';
import { stripFormat } from '../../text/format';
import type { RowContext } from '../rowContext';

interface Props {
  c: RowContext;
  l: ChatLine;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/**
 * A message that can be touched: a long press opens what there is to do with it, a tap sends it again after it failed.
 */
export function LinePress({ c, l, style, children }: Props) {
  const press = (event: GestureResponderEvent) => {
    // A key can't press long.
    if ('key' in event) c.openSheet(l);
    else if (l.failed) c.app.session.resend(c.roomId, l.id);
  };
  return (
    <Pressable
      role="article"
      aria-label={`${l.senderName}: ${l.removed ? 'mensagem apagada' : stripFormat(l.body)}, ${hhmm(l.ts)}`}
      delayLongPress={350}
      {...onHold(() => c.openSheet(l))}
      onPress={press}
      style={[!l.failed && PLAIN, style]}
    >
      {children}
    </Pressable>
  );
}

/** Without the hand that browsers show over buttons: people select text here. */
const PLAIN = { cursor: 'auto' } as const;
