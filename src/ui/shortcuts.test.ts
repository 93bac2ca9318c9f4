/*
 * Checks the shortcut rules from both sides: text that is typed or stored, and keys that are
 * pressed. Both must end in the same canonical string, since matching compares strings. The later
 * cases cover overrides: what survives parsing, when a change is refused, and how an empty string
 * differs from a missing entry.
 */
import { expect, it } from 'vitest';
import {
  comboFromEvent,
  effectiveShortcuts,
  matchShortcut,
  normalizeCombo,
  parseShortcuts,
  setShortcut,
  shortcutFor,
  shortcutLabel,
} from './shortcuts';

/**
 * Imitates a keyboard event, with every modifier that is not listed set to false.
 */
const press = (key: string, ...held: ('ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey')[]) => ({
  key,
  ctrlKey: held.includes('ctrlKey'),
  metaKey: held.includes('metaKey'),
  altKey: held.includes('altKey'),
  shiftKey: held.includes('shiftKey'),
});

// The refused cases each break one rule: `K` has no modifier, `Meta` is not a typed modifier,
// `Space` is not a listed key, and `Ctrl++` splits into an empty key.
it.each([
  ['shift+ctrl+k', 'Ctrl+Shift+K'],
  [' ctrl + arrowdown ', 'Ctrl+ArrowDown'],
  ['f5', 'F5'],
  ['K', null],
  ['F1', null],
  ['Ctrl+F1', null],
  ['Ctrl+Ctrl+K', null],
  ['Meta+K', null],
  ['Ctrl+Space', null],
  ['Ctrl++', null],
  ['Ctrl+constructor', null],
  [7, null],
])('reads the typed combination %j as %s', (text, combo) => {
  expect(normalizeCombo(text)).toBe(combo);
});

it('reads pressed keys', () => {
  expect(comboFromEvent(press('k', 'shiftKey', 'ctrlKey'))).toBe('Ctrl+Shift+K');
  expect(comboFromEvent(press('F5'))).toBe('F5');
  for (const none of [press('k'), press('Enter', 'ctrlKey'), press('Escape'), press('', 'altKey')])
    expect(comboFromEvent(none)).toBeNull();
  // Command+K matches the default `Ctrl+K`, because the meta key counts as Ctrl.
  expect(matchShortcut(press('k', 'metaKey'), {}, 'paleta')).toBe(true);
});

it('keeps only what can serve', () => {
  // `x` is dropped for lack of a modifier, and `toString` because it is no action's id.
  expect(parseShortcuts({ paleta: 'ctrl+j', ajuda: '', configuracoes: 'x', toString: 'Ctrl+L' })).toEqual({
    paleta: 'Ctrl+J',
    ajuda: '',
  });
  expect(parseShortcuts(null)).toEqual({});
});

it('changes one shortcut, and no two to the same keys', () => {
  // The overrides are empty, yet `Ctrl+H` is taken: defaults count as conflicts too.
  expect(setShortcut({}, 'paleta', 'ctrl+h')).toEqual({
    ok: false,
    error: 'Ctrl+H já é o atalho de "Abrir a ajuda"',
  });
  expect(setShortcut({}, 'paleta', 'k')).toMatchObject({ ok: false });
  // Once `ajuda` is switched off, its default is free for another action.
  expect(setShortcut({ ajuda: '' }, 'paleta', 'ctrl+h')).toEqual({ ok: true, value: { ajuda: '', paleta: 'Ctrl+H' } });
  // Going back to the default removes the override instead of storing it.
  expect(setShortcut({ paleta: 'Ctrl+J' }, 'paleta', 'ctrl+k')).toEqual({ ok: true, value: {} });
  expect(setShortcut({ paleta: '' }, 'paleta', null)).toEqual({ ok: true, value: {} });
});

it('has actions without a shortcut', () => {
  expect(shortcutFor({ ajuda: '' }, 'ajuda')).toBe('');
  // A bare `k` reads as null, which differs from the empty string of a removed shortcut.
  expect(matchShortcut(press('k'), { ajuda: '' }, 'ajuda')).toBe(false);
  expect(['', 'Alt+ArrowDown'].map(shortcutLabel)).toEqual(['Sem atalho', 'Alt+↓']);
});

it('lists every shortcut, a removed one as empty', () => {
  expect([effectiveShortcuts({}), effectiveShortcuts({ ajuda: '' })].map(({ ajuda }) => ajuda)).toEqual(['Ctrl+H', '']);
});
