import { expect, it } from 'vitest';
import { accountNickError, explain, explainSso } from './signIn';

it.each([
  [{ errcode: 'M_FORBIDDEN', message: 'x' }, 'Apelido ou senha não conferem.'],
  [{ data: { errcode: 'M_USER_IN_USE', error: 'x' } }, 'Esse apelido já tem dono.'],
  [{ errcode: 'constructor', data: { error: 'motivo' } }, 'motivo'],
  [new TypeError('Failed to Fetch'), 'Sem conexão com o servidor. Tente de novo.'],
  [new Error('Network request failed'), 'Sem conexão com o servidor. Tente de novo.'],
  [new Error('aviso'), 'aviso'],
  [null, 'Não deu certo.'],
])('explains %j', (failure, text) => {
  expect(explain(failure)).toBe(text);
});

it('tells what is forbidden: a registration, or a login token that is spent', () => {
  const forbidden = { errcode: 'M_FORBIDDEN' };
  expect(explain(forbidden, 'register')).toBe('Este servidor não está aceitando contas novas.');
  expect(explainSso(forbidden)).toBe('O acesso pelo provedor venceu. Tente entrar de novo.');
});

const LETTERS = 'Use só letras de a a z, números, - ou _, começando com uma letra.';

it.each([
  ['joao-silva_2', null],
  ['joão', 'O apelido não pode ter acento: use joao.'],
  ['joao.silva', LETTERS],
  ['(joao)', LETTERS],
  ['дуда', LETTERS],
  ['2joao', LETTERS],
  ['joao silva', 'O apelido não pode ter espaço.'],
  ['', 'O apelido precisa de pelo menos 2 caracteres.'],
])('lets an account be called %j, or says why not', (nick, refusal) => {
  expect(accountNickError(nick)).toBe(refusal);
});
