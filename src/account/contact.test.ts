/*
 * Fixes how a pasted contact code is cleaned and checked, and how a server error becomes a text
 * for the user or a waiting time.
 */
import { expect, it } from 'vitest';
import { contactErrorText, isContactCode, normalizeContactCode, retryAfterSeconds } from './contact';

it('takes a code as it is pasted', () => {
  // Normalizing drops what is no digit and cuts after the sixth; `isContactCode` forgives outer
  // spaces but not a wrong length.
  expect(['12 34-56', '1234567', '12345'].map(normalizeContactCode)).toEqual(['123456', '123456', '12345']);
  expect([' 123456 ', '12345', '1234567'].map(isContactCode)).toEqual([true, false, false]);
});

// An unrecognized message is shown as it came. "constructor" is among them because a plain object
// lookup would find an inherited member under that name.
it.each([
  [{ status: 409, message: 'email_em_uso' }, 'Este e-mail já está em uso por outra conta.'],
  [{ status: 400, message: 'codigo_errado' }, 'Código errado.'],
  [{ status: 400, message: 'codigo_errado', tries_left: 2 }, 'Código errado. Restam 2 tentativas.'],
  [{ status: 400, message: 'codigo_errado', tries_left: 1 }, 'Código errado. Resta 1 tentativa.'],
  [{ status: 400, message: 'codigo_errado', tries_left: 0 }, 'Código errado. Peça um novo código.'],
  [{ status: 429, message: 'espere', retry_after: 2.2 }, 'Espere 3 s para pedir outro código.'],
  [{ status: 429, message: 'espere' }, 'Muitas tentativas. Espere um pouco e tente de novo.'],
  [{ status: 503, message: 'erro 503' }, 'O envio de códigos está desligado neste servidor.'],
  [{ status: 409, message: 'outra data' }, 'A data não bate com a faixa de idade já registrada.'],
  [{ status: 409, message: 'erro 409' }, 'erro 409'],
  [{ status: 400, message: 'constructor' }, 'constructor'],
  [undefined, 'Não foi possível concluir. Tente de novo.'],
])('explains %j', (error, text) => {
  expect(contactErrorText(error)).toBe(text);
});

it('waits as long as the server says', () => {
  // Fractions round up, so 2.2 gives 3; negative, non-numeric or absent values give 0.
  expect([{ retry_after: 2.2 }, { retry_after: -1 }, { retry_after: '9' }, null].map(retryAfterSeconds)).toEqual([
    3, 0, 0, 0,
  ]);
});
