import { Platform } from 'react-native';

/** Where the keyboard was when something was last pressed. */
let pressed: HTMLElement | null = null;

if (Platform.OS === 'web') {
  for (const event of ['keydown', 'click'])
    addEventListener(event, () => (pressed = document.activeElement as HTMLElement | null), true);
  addEventListener('keydown', wrapBackwards, true);
}

/** From the beginning of a dialog to its last control. The dialog's own trap would stop at its frame. */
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

/** What tells a control from others; a count or a time after its name may change. */
const nameOf = (node: Element): string => (node.ariaLabel ?? node.textContent).split(',')[0]!;

const namesake = (node: HTMLElement): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>(`[role="${node.role}"]`)].find((other) => nameOf(other) === nameOf(node));

/**
 * Called when something opens; the returned function gives the keyboard focus back to what opened it, or to what stands
 * in its place since.
 */
export function keepFocus(): () => void {
  if (Platform.OS !== 'web') return () => {};
  const opener = pressed;
  const before = document.activeElement as HTMLElement | null;
  return () => {
    const there = [opener, before].find((node) => node?.isConnected && node !== document.body);
    (there ?? (opener && namesake(opener)))?.focus();
  };
}
