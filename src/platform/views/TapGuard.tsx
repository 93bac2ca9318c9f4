import type { ReactNode } from 'react';
import { type GestureResponderEvent, View } from 'react-native';
import { isSecondTap, type Tap, watchPlace } from '../../base/taps';

/** The innermost view under a finger: a button's icon, its label or its padding. */
type Touched = Pick<Node, 'isConnected' | 'textContent'> & { contains(other: Touched): boolean };

let last: (Tap & { view: Touched; text: string | null }) | undefined;
let lookAgain = () => {};

/** Captures the second tap of a double tap, unless it hits the same button as the first, with the same label. */
function isStray({ target, nativeEvent: { pageX: x, pageY: y, timestamp: at } }: GestureResponderEvent): boolean {
  lookAgain();
  const view = target as unknown as Touched;
  const tap = { x, y, at, view, text: view.textContent };
  if (last && isSecondTap(last, tap)) {
    const isSame = last.view.contains(view) || view.contains(last.view);
    if (!isSame || last.view.textContent !== last.text) return true;
  }
  last = tap;
  // What covers the view isn't known here, only whether it is still there.
  lookAgain = watchPlace(tap, () => ({ control: view.isConnected, label: view.textContent }));
  return false;
}

/** A touch that became a scroll was no tap: the next flick starts on another row, and is no double tap either. */
function forget(): void {
  last = undefined;
}

/**
 * Wraps the app and guards it against double taps: where the first tap replaces a button or changes its label, the
 * second one, which was meant for the old button, is ignored.
 */
export const TapGuard = ({ children }: { children: ReactNode }): ReactNode => (
  <View style={{ flex: 1 }} onStartShouldSetResponderCapture={isStray} onTouchCancel={forget}>
    {children}
  </View>
);

/** The React `key` for an icon button whose action changes: without a text, only a remount tells the guard of that. */
export const tapGuardKey = (label: string): string | undefined => label;

/**
 * The props for a long press, or for a right click with a mouse. A phone's screen reader offers it as an action, which it
 * calls by the `label`.
 */
export const onHold = (act: () => void, label = ''): object => ({
  onLongPress: act,
  accessibilityActions: [{ name: 'longpress', label }],
  onAccessibilityAction: act,
});

/** Whether a keyboard or a screen reader pressed, and neither a finger nor a mouse. */
export const isBarePress = ({ nativeEvent }: GestureResponderEvent): boolean => !nativeEvent.touches;
