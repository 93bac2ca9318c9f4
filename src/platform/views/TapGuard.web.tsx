import { useEffect, useLayoutEffect, useReducer } from 'react';
import { isSecondTap, type Tap, watchPlace } from '../../base/taps';
import type * as native from './TapGuard';

/** After this long a click counts as a new one, even where the browser still adds it to a series (`event.detail`). */
const SERIES_MS = 1000;

const around = (target: EventTarget | null, selector: string) =>
  target instanceof Element ? target.closest(selector) : null;

function controlOf(target: EventTarget | null) {
  const control = around(target, '[role], button, a');
  return { control, label: control?.ariaLabel ?? control?.textContent };
}

const NO_POINTER = { dialog: null as Element | null, isTouch: false, hadSelection: false };

let down = NO_POINTER;
let last: (Tap & ReturnType<typeof controlOf>) | undefined;
let lookAgain = () => {};

function noteDown(event: PointerEvent): void {
  const hadSelection = !getSelection()?.isCollapsed;
  down = { dialog: around(event.target, '[aria-modal]'), isTouch: event.pointerType === 'touch', hadSelection };
}

/** A touch that became a scroll was no tap, and moves what stood there. */
function forget(): void {
  last = undefined;
}

/** A ghost click: a lifted finger clicks whatever is under it by then, such as the sheet that its long press opened. */
const beganElsewhere = (event: Event): boolean => down.isTouch && around(event.target, '[aria-modal]') !== down.dialog;

function wasForAnother(event: MouseEvent): boolean {
  lookAgain();
  // Both taps on a page that hangs go `down` before the first one clicks.
  const isTouch = down.isTouch || (event as PointerEvent).pointerType === 'touch';
  const tap = { x: event.clientX, y: event.clientY, at: event.timeStamp, ...controlOf(event.target) };
  if (last && (tap.control !== last.control || tap.label !== last.label)) {
    const isSecond = isTouch ? isSecondTap(last, tap) : event.detail > 1 && tap.at - last.at < SERIES_MS;
    if (isSecond) return true;
  }
  last = tap;
  const { x, y } = tap;
  if (isTouch) lookAgain = watchPlace(tap, () => controlOf(document.elementFromPoint(x, y)));
  return false;
}

function dropStray(event: MouseEvent): void {
  const isStray = !isBarePress(event) && (beganElsewhere(event) || wasForAnother(event));
  // Reset, since a screen reader may click without a `pointerdown`.
  down = NO_POINTER;
  if (!isStray) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

/**
 * React runs a new field's passive effects some time after it is drawn, on a slow device after the first letters. Until
 * then the field doesn't follow its store and would drop them, and its caret would jump to the start. Any update
 * flushes the effects.
 */
function useEffectsBeforeTyping(): void {
  const [, update] = useReducer((count: number) => count + 1, 0);
  useLayoutEffect(() => {
    addEventListener('focusin', update);
    return () => removeEventListener('focusin', update);
  }, []);
}

export const TapGuard: typeof native.TapGuard = ({ children }) => {
  useEffectsBeforeTyping();
  useEffect(() => {
    const listening = new AbortController();
    const first = { capture: true, signal: listening.signal };
    addEventListener('pointerdown', noteDown, first);
    addEventListener('pointercancel', forget, first);
    addEventListener('click', dropStray, first);
    return () => listening.abort();
  }, []);
  return children;
};

/** Not needed here, where the guard compares labels; and a new key would remount the button, which loses the focus. */
export const tapGuardKey: typeof native.tapGuardKey = () => undefined;

export const onHold: typeof native.onHold = (act) => ({
  onLongPress: act,
  onContextMenu(event: MouseEvent) {
    // Selected text and links keep the browser's own context menu, for copying.
    if (down.isTouch || down.hadSelection || around(event.target, 'a')) return;
    event.preventDefault();
    event.stopPropagation();
    act();
  },
});

/** The clicks of keyboards, screen readers and scripts have a `detail` of 0, and so have the events of keys. */
export const isBarePress = ({ detail }: { detail?: number }): boolean => !detail;
