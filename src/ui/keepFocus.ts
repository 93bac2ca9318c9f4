import { useEffect } from 'react';
import { Platform } from 'react-native';

const WEB = Platform.OS === 'web';

/** The control that had the focus when a key or a button was last pressed, or that was clicked without getting it. */
let pressed: HTMLElement;

/** Where it stood then: once something has opened, it may be gone. */
let place = { top: 0, depth: 0 };

/** How far down a control stands on the screen, and how far it would if nothing were scrolled. */
function placeOf(control: Element): typeof place {
  const { top } = control.getBoundingClientRect();
  let depth = top;
  for (let box = control.parentElement; box; box = box.parentElement) depth += box.scrollTop;
  return { top, depth };
}

/** Repeats the last restoration of the focus, unless something was pressed since. */
let refocus = () => {};

/** For a list that has scrolled back to where it was left. Before, the control that had the focus may not be drawn. */
export const focusInList = (): void => refocus();

if (WEB) {
  pressed = document.body;
  for (const name of ['keydown', 'click']) {
    const note = ({ target }: Event) => {
      const focused = document.activeElement as HTMLElement;
      const clicked = focused.tabIndex < 0 && (target as Element).closest<HTMLElement>('[tabindex="0"]');
      pressed = clicked || focused;
      place = placeOf(pressed);
      refocus = () => {};
    };
    addEventListener(name, note, true);
  }
  addEventListener('keydown', wrapBackwards, true);
  addEventListener('keydown', pressNoTitle, true);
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

/** The heading that has the focus may stand in a button, which Enter and Space would press. Elsewhere Space scrolls. */
function pressNoTitle(event: KeyboardEvent): void {
  const heading = event.target as Element;
  if ((event.key !== 'Enter' && event.key !== ' ') || !heading.matches('h1')) return;
  event.stopPropagation();
  if (heading.closest('button')) event.preventDefault();
}

/** A control's accessible name up to the first comma: a count or a time after that may change. */
const nameOf = (node: Element): string => (node.ariaLabel ?? node.textContent).split(',')[0]!;

/** Of all controls with that one's role and name, the one that is nearest to that depth. */
function namesake(node: HTMLElement, depth: number): HTMLElement | undefined {
  const distance = (one: Element) => Math.abs(placeOf(one).depth - depth);
  return [...document.querySelectorAll<HTMLElement>(`[role="${node.role}"]`)]
    .filter((one) => nameOf(one) === nameOf(node))
    .sort((one, other) => distance(one) - distance(other))[0];
}

/**
 * To be called when something opens. The returned function restores the focus to the control that opened it or, if that
 * is gone since, to the one with the same role and name that is nearest to its place.
 */
export function keepFocus(): () => void {
  if (!WEB) return () => {};
  const opener = pressed;
  const { top, depth } = place;
  const before = document.activeElement as HTMLElement | null;
  return () => {
    // Neither the page nor a dialog as a whole.
    const there = [opener, before].find((node) => node?.isConnected && node.tabIndex >= 0);
    const find = () => there ?? namesake(opener, depth);
    const control = find();
    control?.focus({ preventScroll: placeOf(control).top === top });
    refocus = () => find()?.focus({ preventScroll: true });
    focusPage();
  };
}

/**
 * When the control that had the focus is gone, moves it to the open dialog or else to the page's heading, which a screen
 * reader then says.
 */
export function focusPage(): void {
  if (!WEB || document.activeElement !== document.body || pressed.isConnected) return;
  const dialog = [...document.querySelectorAll('[aria-modal]')].at(-1);
  const page = dialog ? dialog.querySelector<HTMLElement>('[tabindex="-1"]') : document.querySelector('h1');
  if (!page) return;
  // A screen reader says a dialog's name only when it opens, so the title of a later page is said with the focus.
  const title = dialog?.querySelector('h1, h2');
  if (title) {
    page.ariaLabel = title.textContent;
    page.addEventListener('blur', () => page.removeAttribute('aria-label'), { once: true });
  }
  page.setAttribute('tabindex', '-1');
  page.focus({ preventScroll: true });
}

/** For a page, or the title of one: another `page` has taken the place of the last. */
export function usePageFocus(page: unknown): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each page
  useEffect(focusPage, [page]);
}
