/*
 * Pins down the rules for PINs and the texts for refusals of the vault, singular and plural
 * included.
 */
import { expect, it } from 'vitest';
import { pinError, randomPin, VaultError, vaultErrorText } from './pin';

// '890123' passes because the run of digits ends at the 0 after 9, and '112233' because only one
// digit repeated throughout is refused.
it.each([
  ['', 'O PIN tem 6 dígitos.'],
  ['12a456', 'Use só números.'],
  ['٠١٢٣٤٥', 'Use só números.'],
  ['777777', 'Evite números repetidos (como 111111).'],
  ['234567', 'Evite sequências (como 123456).'],
  ['876543', 'Evite sequências (como 123456).'],
  ['890123', null],
  ['112233', null],
])('the PIN "%s" is answered with %s', (pin, error) => expect(pinError(pin)).toBe(error));

it('makes good PINs only', () => {
  for (let count = 0; count < 200; count += 1) expect(pinError(randomPin())).toBeNull();
});

// 'constructor' would find an inherited member if the texts were in a plain object; it must fall
// back to the message.
it.each([
  ['pin_errado', 1, 'PIN errado. Resta 1 tentativa; depois disso o cofre é apagado.'],
  ['pin_errado', 4, 'PIN errado. Restam 4 tentativas.'],
  ['pin_errado', undefined, 'PIN errado. Restam 0 tentativas; depois disso o cofre é apagado.'],
  ['codigo_errado', 1, 'Código errado. Resta 1 tentativa.'],
  ['aguarde', undefined, 'Espere 60 segundos para pedir outro código.'],
  ['erro_500', undefined, 'erro_500'],
  ['constructor', undefined, 'constructor'],
])('the refusal %s with %s left reads "%s"', (code, left, text) =>
  expect(vaultErrorText(new VaultError(code, left))).toBe(text),
);
