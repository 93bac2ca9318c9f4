import { expect, it } from 'vitest';
import { birthdayFromDate, birthdayWhen, normalizeBirthInput } from './birthday';
import { contactErrorText, isContactCode, normalizeContactCode, retryAfterSeconds } from './contact';

it('takes a code as it is pasted', () => {
  expect(['12 34-56', '1234567', '12345'].map(normalizeContactCode)).toEqual(['123456', '123456', '12345']);
  expect([' 123456 ', '12345', '1234567'].map(isContactCode)).toEqual([true, false, false]);
});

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
  expect([{ retry_after: 2.2 }, { retry_after: -1 }, { retry_after: '9' }, null].map(retryAfterSeconds)).toEqual([
    3, 0, 0, 0,
  ]);
});

it.each([
  ['2001-02-31', '31 de fevereiro'],
  ['2001-12-05', '5 de dezembro'],
  ['2001-13-05', ''],
  ['2001-12-00', ''],
  ['12-05', ''],
])('shows friends %s as "%s"', (date, shown) => {
  expect(birthdayFromDate(date)).toBe(shown);
});

it('says when a birthday comes', () => {
  expect([-2, 0, 1, 7].map(birthdayWhen)).toEqual(['hoje', 'hoje', 'amanhã', 'em 7 dias']);
});

it.each([
  [' 7/3/2001 ', '2001-03-07'],
  ['07.03-2001', '2001-03-07'],
  ['20010307', '2001-03-07'],
  ['2001 03 07', '2001-03-07'],
  ['07032001', '0703-20-01'],
  ['7/3/01', '7/3/01'],
])('reads the birth date %s as %s', (typed, date) => {
  expect(normalizeBirthInput(typed)).toBe(date);
});
