/*
 * Tables of inputs and expected results pin the duration text, the selection rules and the button
 * label.
 */
import { expect, it } from 'vitest';
import { alternaSelecao, compartilharCom, duracaoTexto, encolheSelecao } from './createModes';

// Rounding comes before formatting, so 3599.6 becomes 3600 and gains an hour field instead of
// reading as sixty minutes.
it.each([
  [0, '0:00'],
  [59.5, '1:00'],
  [3599.6, '1:00:00'],
  [3725, '1:02:05'],
  [-1, ''],
  [NaN, ''],
  [undefined, ''],
])('writes %s seconds as "%s"', (seconds, text) => expect(duracaoTexto(seconds)).toBe(text));

// One letter is one id; joining them checks the order too.
it.each([
  [alternaSelecao([...'ab'], 'b', false, 4), 'b'],
  [alternaSelecao([...'ba'], 'c', true, 4), 'bac'],
  [alternaSelecao([...'abcd'], 'e', true, 4), 'abcd'],
  [alternaSelecao([...'abcd'], 'b', true, 4), 'acd'],
  [encolheSelecao([...'ca'], 'a'), 'c'],
  [encolheSelecao([], 'a'), 'a'],
  [encolheSelecao([]), ''],
])('selects %j', (selection, wanted) => expect(selection.join('')).toBe(wanted));

it('names the audience on the button', () => expect(compartilharCom('Amigos')).toBe('Compartilhar com Amigos'));
