import type { ReactNode } from 'react';
import { type GestureResponderEvent, View } from 'react-native';
import { isSecondTap, type Tap } from '../base/taps';

let last: (Tap & { view: unknown; text: unknown }) | undefined;

/** Takes the touch for itself, and so from the button under it, when that is not the one that the first tap hit. */
function isStray({ target, nativeEvent: { pageX: x, pageY: y, timestamp: at } }: GestureResponderEvent): boolean {
  const tap = { x, y, at, view: target, text: (target as { textContent?: string }).textContent };
  if (last && isSecondTap(last, tap) && (tap.view !== last.view || tap.text !== last.text)) return true;
  last = tap;
  return false;
}

/**
 * Around the whole app: a button that takes another's place, or changes its words, ignores the second tap of two,
 * which was meant for the first.
 */
export const Presses = ({ children }: { children: ReactNode }): ReactNode => (
  <View style={{ flex: 1 }} onStartShouldSetResponderCapture={isStray}>
    {children}
  </View>
);

/** The `key` of a button without words that changes what it does: a phone knows it for another by that alone. */
export const keyOfMeaning = (label: string): string | undefined => label;

/** The props of something that offers more when it is held; with a mouse, a right click does the same. */
export const onHold = (act: () => void): object => ({ onLongPress: act });
