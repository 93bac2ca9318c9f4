// Push-to-talk with a keyboard key, named by its UI Events code. Dormant: the screens have a button to hold instead.

import { own } from '../base/json';

const KEY_LABELS = {
  ControlLeft: 'Ctrl esquerdo',
  ControlRight: 'Ctrl direito',
  ShiftLeft: 'Shift esquerdo',
  ShiftRight: 'Shift direito',
  AltLeft: 'Alt esquerdo',
  AltRight: 'Alt direito',
  MetaLeft: 'Cmd/Win esquerdo',
  MetaRight: 'Cmd/Win direito',
  Space: 'Espaço',
  Backquote: '`',
  CapsLock: 'Caps Lock',
  Minus: '-',
  Equal: '=',
  BracketLeft: '[',
  BracketRight: ']',
  Backslash: '\\',
  Semicolon: ';',
  Quote: "'",
  Comma: ',',
  Period: '.',
  Slash: '/',
  IntlBackslash: '\\',
  PageUp: 'Page Up',
  PageDown: 'Page Down',
  ArrowUp: '↑',
  ArrowDown: '↓',
  ArrowLeft: '←',
  ArrowRight: '→',
  ScrollLock: 'Scroll Lock',
  NumLock: 'Num Lock',
  ContextMenu: 'Menu',
};

/** Other keys, such as Tab, Home or F5, go by their code. */
export function pttKeyLabel(code: string): string {
  const [, letter, digit, pad] = /^(?:Key([A-Z])|Digit(\d)|Numpad(.+))$/.exec(code) ?? [];
  if (pad) return `${pad} (teclado numérico)`;
  return own(KEY_LABELS, code) ?? letter ?? digit ?? (code || 'nenhuma');
}

const SILENT_KEY =
  /^((Control|Shift|Alt|Meta)(Left|Right)|F\d\d?|CapsLock|Insert|Pause|ScrollLock|NumLock|ContextMenu|Escape)$/;

/** Whether the key types or edits in a text field, where push-to-talk must leave it alone. */
export const pttKeyTypes = (code: string): boolean => !SILENT_KEY.test(code);

export const pttKeyAllowed = (code: string): boolean =>
  !['', 'Escape', 'Tab', 'Enter', 'NumpadEnter', 'Backspace', 'Unidentified'].includes(code);

export const pttKeyMatches = (pressed: string, configured: string, inTextField: boolean): boolean =>
  !!configured && pressed === configured && !(inTextField && pttKeyTypes(configured));
