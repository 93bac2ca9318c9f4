import { useEffect, useEffectEvent } from 'react';
import { BackHandler, Platform } from 'react-native';
import { keepFocus } from './keepFocus';

/** What can be gone back from, the topmost last. */
const stack: { close(): void; isScreen: boolean }[] = [];

/** Closes the topmost, as the back key does; false when nothing is open. */
export const goBack = (): boolean => {
  stack.at(-1)?.close();
  return stack.length > 0;
};

/** Stands for the screen in front: who comes back with an answer can tell whether the user has moved on. */
export const frontScreen = (): object | undefined => stack.findLast(({ isScreen }) => isScreen);

const WEB = Platform.OS === 'web';

/** Whether the browser's history stands at the one entry that the app adds for everything open here. */
let entered = WEB && history.state?.open === true;

const enter = (): void => {
  if (!WEB || entered) return;
  entered = true;
  history.pushState({ open: true }, '');
};

const holdsText = (target: EventTarget | null): boolean =>
  (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement) && target.value !== '';

if (WEB) {
  addEventListener('popstate', ({ state }) => {
    entered = state?.open === true;
    if (entered) return;
    // What the entry stood for may have been closed by its own button: then this step back is one more.
    if (!goBack()) history.back();
    // What was closed leaves the stack with the next drawing.
    setTimeout(() => stack.length && enter());
  });
  // On the way down: text fields keep their keys to themselves.
  addEventListener(
    'keydown',
    ({ key, isComposing, target }) => {
      if (key !== 'Escape' || isComposing) return;
      if (!stack.at(-1)?.isScreen || !holdsText(target)) goBack();
    },
    true,
  );
} else {
  BackHandler.addEventListener('hardwareBackPress', goBack);
}

/**
 * While `open`, the phone's back key, the browser's back button and Escape call `close`; the last one opened first. The
 * keyboard focus then returns to where it was. Escape leaves no whole screen from a field that holds text.
 */
export function useBack(close: () => void, open = true, { isScreen = false } = {}): void {
  const latest = useEffectEvent(close);
  useEffect(() => {
    if (!open) return;
    const entry = { close: () => latest(), isScreen };
    const returnFocus = keepFocus();
    stack.push(entry);
    enter();
    return () => {
      stack.splice(stack.indexOf(entry), 1);
      returnFocus();
    };
  }, [open, isScreen]);
}
