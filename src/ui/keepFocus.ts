import { useEffect } from 'react';
import { Platform } from 'react-native';

/** The element that had the focus when a key or a button was last pressed. */
let pressed: HTMLElement | null = null;

if (Platform.OS === 'web') {
  for (const event of ['keydown', 'click'])
    addEventListener(event, () => (pressed = document.activeElement as HTMLElement | null), true);
  addEventListener('keydown', wrapBackwards, true);
}

/** Focus trap: Shift+Tab on a dialog's first control wraps to its last. The modal's own trap stops at its frame. */
function wrapBackwards(event: KeyboardEvent): void {
  const focused = document.activeElement;
  const dialog = event.key === 'Tab' && event.shiftKey && focused?.closest('[aria-modal]');
  if (!dialog || !focused) return;
  const stops = [...dialog.querySelectorAll<HTMLElement>('*')].filter(
    (node) => node.tabIndex >= 0 && node.getClientRects().length,
  );
  if (stops.some((stop) => focused.compareDocumentPosition(stop) & Node.DOCUMENT_POSITION_PRECEDING)) return;
  event.preventDefault();
  stops.at(-1)?.focus();
}

/** A control's accessible name up to the first comma: a count or a time after that may change. */
const nameOf = (node: Element): string => (node.ariaLabel ?? node.textContent).split(',')[0]!;

const namesake = (node: HTMLElement): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>(`[role="${node.role}"]`)].find((other) => nameOf(other) === nameOf(node));

/**
 * To be called when something opens. The returned function restores the focus to the control that opened it or, if that
 * was replaced since, to the one with the same role and name.
 */
export function keepFocus(): () => void {
  if (Platform.OS !== 'web') return () => {};
  const opener = pressed;
  const before = document.activeElement as HTMLElement | null;
  return () => {
    // Neither the page nor a dialog as a whole.
    const there = [opener, before].find((node) => node?.isConnected && node.tabIndex >= 0);
    (there ?? (opener && namesake(opener)))?.focus();
  };
}

/** Moves the focus to the open dialog when the control that had it is gone, because another page opened there. */
export function usePageFocus(title: string): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: another title is another page.
  useEffect(() => {
    if (Platform.OS !== 'web' || document.activeElement !== document.body || pressed?.isConnected) return;
    [...document.querySelectorAll('[aria-modal]')].at(-1)?.querySelector<HTMLElement>('[tabindex="-1"]')?.focus();
  }, [title]);
}
