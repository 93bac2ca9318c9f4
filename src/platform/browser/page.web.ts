import InteractionManager from 'react-native-web/dist/exports/InteractionManager';
import { isComposingKey } from '../../base/composing';
import { addHolder } from '../../base/holders';
import { ignore } from '../../base/ignore';
import './mouseRows.web';
import './translatable.web';
import { preparePlayers } from '../sound/readyPlayers.web';

// Lists render their further rows in idle callbacks, which starve while a slow device scrolls. A deadline, in
// milliseconds, makes them timers.
InteractionManager.setDeadline(50);

if (!CSS.supports('field-sizing', 'content')) ignore(import('./growingFields.web'));
if (CSS.supports('-webkit-touch-callout', 'none')) ignore(import('./iPhone.web'));
for (const press of ['click', 'keydown']) addEventListener(press, preparePlayers, { capture: true });

/** Whether the minimum font size that is set in the browser is too large for the line heights that texts name. */
function lettersOutgrowLines(): boolean {
  // Empty, so that the browser loads no font to measure it.
  const line = Object.assign(document.createElement('div'), { style: 'height: 1lh; font-size: 1px; line-height: 1' });
  document.body.append(line);
  const { offsetHeight } = line;
  line.remove();
  return offsetHeight >= 20;
}

/**
 * What keeps its colours where the system forces its own (Windows' high contrast): a theme's come by classes, so an inline
 * background belongs to an avatar or a colour to choose. Text that people coloured, a `span`, has to be readable.
 */
const OWN = ":not(span)[style*='background-color: rgb(']";
const REST = `:not(${OWN}, ${OWN} *)`;
const CHOSEN = ':is([aria-checked=true], [aria-selected=true], [aria-pressed=true])';

/** Global CSS for what component styles can't express. `:where()` has no specificity, so that they can override it. */
const RULES = `
  :where(body) { background: var(--bg) }
  :where(*) { scrollbar-width: thin; scrollbar-color: var(--bd) transparent }
  :where(div) { scroll-padding-bottom: var(--lift) }
  :where(:focus-visible) { outline: 2px solid var(--prt); outline-offset: 1px }
  h1 { outline: none }
  @media (hover: hover) {
    :where([role=button], [role=tab], [role=radio], [role=switch], [role=link]):where(:hover:not([aria-disabled=true])) {
      box-shadow: inset 0 0 0 999px color-mix(in srgb, var(--fg) 6%, transparent);
    }
  }
  @media (pointer: coarse) {
    :where([role=button], [role=tab], [role=radio], [role=switch], [role=checkbox])::after {
      content: '';
      position: absolute;
      inset: min(0px, (100% - 44px) / 2);
    }
  }
  :where(input, textarea):where(:focus-visible) { outline-offset: -1px }
  :where(textarea:not(:placeholder-shown)) { field-sizing: content }
  :where(:placeholder-shown) { text-overflow: ellipsis }
  textarea[rows='1']::placeholder { overflow: clip visible; text-overflow: ellipsis; white-space: nowrap }
  @media (forced-colors: active) {
    ${OWN} { forced-color-adjust: none }
    [viewBox='0 0 24 24'] [stroke]${REST} { stroke: currentColor }
    [viewBox='0 0 24 24']:not([fill]) ${REST} { fill: currentColor }
    [role=switch] :is(div:empty, :has(> div:empty)) { outline: 1px solid }
    ${CHOSEN}${REST} {
      forced-color-adjust: none;
      outline-color: CanvasText;
      background-color: Highlight !important;
      color: HighlightText;
    }
    ${CHOSEN} ${REST} { border-color: currentColor; background-color: transparent; color: inherit !important }
  }
  ${lettersOutgrowLines() ? '* { line-height: normal !important }' : ''}
`;

export const AT_DESK = matchMedia('(hover: hover) and (pointer: fine)').matches;

/** On a computer Enter sends, unless it ends an IME composition. With Shift, or on a phone, it begins a line. */
export const isSendKey = (event: object): boolean => {
  const press = event as KeyboardEvent;
  return AT_DESK && press.key === 'Enter' && !press.shiftKey && !isComposingKey(press);
};

const CHOICES = ['radio', 'switch', 'tab', 'checkbox'];
const STEPS = new Map([
  ['ArrowRight', 1],
  ['ArrowDown', 1],
  ['ArrowLeft', -1],
  ['ArrowUp', -1],
]);

/** The standard keys of switches, radio buttons and tabs: Space selects, the arrow keys move the focus. */
addEventListener('keydown', (event) => {
  const { key, target } = event;
  const role = target instanceof HTMLElement && target.getAttribute('role');
  if (!role || !CHOICES.includes(role)) return;
  const group = target.closest('[role=radiogroup], [role=tablist]');
  const step = group && STEPS.get(key);
  if (key === ' ') target.click();
  else if (step) {
    const choices = [...group.querySelectorAll<HTMLElement>(`[role=${role}]:not([aria-disabled=true])`)];
    choices.at((choices.indexOf(target) + step) % choices.length)?.focus();
  } else return;
  event.preventDefault();
});

/** The last key that went down, and may still be held. */
let held: KeyboardEvent | undefined;

/**
 * Key repeat: an Enter that is held would press whatever gets the focus next. It only adds lines to the text in which it
 * began one, and doesn't send that either when Shift is released first.
 */
function limitRepeat(event: KeyboardEvent): void {
  const { key, repeat, target } = event;
  if (!repeat) held = event;
  if (!repeat || key !== 'Enter') return;
  event.stopImmediatePropagation();
  const addsLines = target instanceof HTMLTextAreaElement && target === held?.target && !held.defaultPrevented;
  if (!addsLines) event.preventDefault();
}
addEventListener('keydown', limitRepeat, { capture: true });

/** React Native for the web leaves Enter on a link to the browser, which handles only links with an address. */
addEventListener(
  'keydown',
  ({ key, target }) => {
    if (key === 'Enter' && target instanceof HTMLElement && target.matches('[role=link]:not(a)')) target.click();
  },
  { capture: true },
);

const visited = new WeakSet<EventTarget>();

/**
 * React leaves the caret of a new `textarea` at its start. The first focus moves it behind the text, unless it comes by a
 * click, which places the caret itself: in Firefox even before the focus.
 */
function placeCaret({ type, target }: Event): void {
  if (!(target instanceof HTMLTextAreaElement) || visited.has(target)) return;
  visited.add(target);
  // It is elsewhere where a text was dropped, or a word selected by a long press.
  if (type !== 'focusin' || target.selectionEnd) return;
  target.setSelectionRange(target.value.length, target.value.length);
  target.scrollTop = target.scrollHeight;
}
for (const first of ['mousedown', 'focusin']) addEventListener(first, placeCaret, { capture: true });

/** Nothing can be dropped here but text on a field: a browser opens a file in the app's place. */
addEventListener('dragover', (event) => {
  const { dataTransfer, target } = event;
  const isField = target instanceof Element && target.matches('input, textarea');
  if (!dataTransfer || (isField && !dataTransfer.types.includes('Files'))) return;
  dataTransfer.dropEffect = 'none';
  event.preventDefault();
});

export function dressPage(variables: Record<string, string>): void {
  const { style } = document.documentElement;
  for (const [name, value] of Object.entries(variables)) style.setProperty(name, value);
  if (document.getElementById('page-rules')) return;
  const rules = Object.assign(document.createElement('style'), { id: 'page-rules', textContent: RULES });
  document.head.append(rules);
}

export function askBeforeLeaving(holdsSomething: () => boolean): () => void {
  const ask = (event: Event) => holdsSomething() && event.preventDefault();
  const letGo = addHolder(holdsSomething);
  addEventListener('beforeunload', ask);
  return () => {
    letGo();
    removeEventListener('beforeunload', ask);
  };
}
