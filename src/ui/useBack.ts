import { useEffect, useEffectEvent } from 'react';
import { BackHandler, Platform } from 'react-native';
import { keepFocus } from './keepFocus';

/** What can be gone back from, the topmost last. */
const stack: (() => void)[] = [];

/** Closes the topmost, as the back key does; false when nothing is open. */
export const goBack = (): boolean => {
  stack.at(-1)?.();
  return stack.length > 0;
};

/** Whether the browser's history has the one entry that stands for everything open here. */
let entered = false;
let leaving = false;

/** Gives the history its entry, or takes it away, once all that changes in this moment has changed. */
const settle = (): void => {
  if (Platform.OS !== 'web') return;
  setTimeout(() => {
    const open = stack.length > 0;
    if (leaving || entered === open) return;
    entered = open;
    leaving = !open;
    if (open) history.pushState(null, '');
    else history.back();
  });
};

if (Platform.OS === 'web') {
  addEventListener('popstate', () => {
    if (!leaving) goBack();
    entered = leaving = false;
    settle();
  });
  // On the way down: text fields keep their keys to themselves.
  addEventListener(
    'keydown',
    ({ key, isComposing }) => {
      if (key === 'Escape' && !isComposing) goBack();
    },
    true,
  );
} else {
  BackHandler.addEventListener('hardwareBackPress', goBack);
}

/**
 * While `open`, the phone's back key, the browser's back button and Escape call `close`; the last one opened first. The
 * keyboard focus then returns to where it was.
 */
export function useBack(close: () => void, open = true): void {
  const latest = useEffectEvent(close);
  useEffect(() => {
    if (!open) return;
    const entry = () => latest();
    const returnFocus = keepFocus();
    stack.push(entry);
    settle();
    return () => {
      stack.splice(stack.indexOf(entry), 1);
      settle();
      returnFocus();
    };
  }, [open]);
}
