import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { BackHandler, Platform } from 'react-native';
import { isComposingKey } from '../base/composing';
import { keepFocus } from './keepFocus';

/** Everything open that going back closes, the topmost last. */
const stack: { close(): void; isScreen: boolean }[] = [];

/** Closes the topmost, as the back key does; false when nothing is open. */
export const goBack = (): boolean => {
  stack.at(-1)?.close();
  return stack.length > 0;
};

/** Identifies the screen in front. Async work compares it before and after, to tell whether the user has moved on. */
export const frontScreen = (): object | undefined => stack.findLast(({ isScreen }) => isScreen);

const WEB = Platform.OS === 'web';

/**
 * Whether the browser's history is at the one entry that the app pushes for everything open here: the back button then
 * pops that entry instead of leaving the page.
 */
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
    // What the entry was pushed for may have been closed by its own button. Then this press of the back button leaves
    // the page.
    if (!goBack()) history.back();
    // What was closed leaves the stack with the next render.
    setTimeout(() => stack.length && enter());
  });
  // In the capture phase, because text fields stop the propagation of their key events.
  addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || isComposingKey(event)) return;
      if (!stack.at(-1)?.isScreen || !holdsText(event.target)) goBack();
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
  // Before it is painted: on a busy device a key can come sooner than a plain effect, and would close what is behind.
  useLayoutEffect(() => {
    if (!open) return;
    const entry = { close: () => latest(), isScreen };
    stack.push(entry);
    enter();
    return () => void stack.splice(stack.indexOf(entry), 1);
  }, [open, isScreen]);
  useEffect(() => (open ? keepFocus() : undefined), [open]);
}
