import { expect, it } from 'vitest';
import { HOMESERVER } from './endpoints';
import { explain, explainSso } from './signIn';

it.each([
  [{ errcode: 'M_FORBIDDEN', message: 'x' }, 'Apelido ou senha não conferem.'],
  [{ data: { errcode: 'M_USER_IN_USE', error: 'x' } }, 'Esse apelido já tem dono.'],
  [{ errcode: 'constructor', data: { error: 'motivo' } }, 'motivo'],
  [new TypeError('Failed to Fetch'), `Sem conexão com ${HOMESERVER}.`],
  [new Error('Network request failed'), `Sem conexão com ${HOMESERVER}.`],
  [new Error('aviso'), 'aviso'],
  [null, 'Não deu certo.'],
])('explains %j', (failure, text) => {
  expect(explain(failure)).toBe(text);
});

it('tells that a login token is spent', () => {
  expect(explainSso({ errcode: 'M_FORBIDDEN' })).toBe('O acesso pelo provedor venceu. Tente entrar de novo.');
  expect(explainSso(new Error('aviso'))).toBe('aviso');
});
