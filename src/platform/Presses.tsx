import type { ReactNode } from 'react';
import { type GestureResponderEvent, View } from 'react-native';
import { isSecondTap, type Tap } from '../base/taps';

/** The innermost view under a finger: of one button its icon, its words or its margin. */
type Touched = Pick<Node, 'textContent'> & { contains(other: Touched): boolean };

let last: (Tap & { view: Touched; text: string | null }) | undefined;

/** Takes the touch for itself, and so from the button under it, when that is not the one that the first tap hit. */
function isStray({ target, nativeEvent: { pageX: x, pageY: y, timestamp: at } }: GestureResponderEvent): boolean {
  const view = target as unknown as Touched;
  const tap = { x, y, at, view, text: view.textContent };
  if (last && isSecondTap(last, tap)) {
    const isSame = last.view.contains(view) || view.contains(last.view);
    if (!isSame || last.view.textContent !== last.text) return true;
  }
  last = tap;
  return false;
}

/** A touch that a list took for scrolling was no tap, and the next flick finds another row. */
function forget(): void {
  last = undefined;
}

/**
 * Around the whole app: a button that takes another's place, or changes its words, ignores the second tap of two,
 * which was meant for the first.
 */
export const Presses = ({ children }: { children: ReactNode }): ReactNode => (
  <View style={{ flex: 1 }} onStartShouldSetResponderCapture={isStray} onTouchCancel={forget}>
    {children}
  </View>
);

/** The `key` of an icon, or a button without words, that changes what it does: a phone knows it for another by that alone. */
export const keyOfMeaning = (label: string): string | undefined => label;

/** The props of something that offers more when it is held; with a mouse, a right click does the same. */
export const onHold = (act: () => void): object => ({ onLongPress: act });
