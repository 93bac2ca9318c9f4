import type { ReactNode } from 'react';
import { type GestureResponderEvent, Pressable, type StyleProp, View, type ViewStyle } from 'react-native';
import { hhmm } from '../../../base/dates';
import { isBarePress, onHold } from '../../../platform/views/TapGuard';
import type { ChatLine } from '../../../session/records';
import { stripFormat } from '../../../text/format';
import { isDoubleTap } from '../../doubleTap';
import type { RowContext } from '../../rowContext';

interface Props {
  c: RowContext;
  l: ChatLine;
  style?: StyleProp<ViewStyle>;
  children: ReactNode;
}

/** A pressable message: a long press opens its action sheet, and a tap sends it again after it failed. */
export function LinePress({ c, l, style, children }: Props) {
  const text = l.removed ? 'mensagem apagada' : stripFormat(l.body);
  const press = (event: GestureResponderEvent) => {
    // A keyboard or a browser's screen reader has no long press, so its press opens the sheet.
    if (isBarePress(event)) c.openSheet(l);
    else tap(c, l, event);
  };
  return (
    <Pressable
      role="article"
      aria-label={`${l.senderName}: ${text}${l.failed ? ', não enviada' : ''}, ${hhmm(l.ts)}`}
      delayLongPress={350}
      {...onHold(() => c.openSheet(l))}
      onPress={press}
      style={[!l.failed && PLAIN, style]}
    >
      {children}
    </Pressable>
  );
}

/** A system line: it takes taps only where a double tap has a meaning, and is no tab stop. */
export function LineTap({ c, l, style, children }: Props) {
  if (!c.doubleTap) return <View style={style}>{children}</View>;
  return (
    <Pressable tabIndex={-1} onPress={(event) => tap(c, l, event)} style={[PLAIN, style]}>
      {children}
    </Pressable>
  );
}

function tap(c: RowContext, l: ChatLine, { timeStamp }: GestureResponderEvent): void {
  if (l.failed) c.app.session.resend(c.roomId, l.id);
  // The event's own time: on a slow device it is handled late.
  else if (c.doubleTap && isDoubleTap(l.id, timeStamp)) c.doubleTap(l);
}

/** Not the pointer that browsers show over buttons: people select text here. */
const PLAIN = { cursor: 'auto' } as const;
