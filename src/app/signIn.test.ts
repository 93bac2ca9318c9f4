/*
 * Checks which text the user reads for a failed sign-in, by passing failures of several shapes to
 * `explain` and `explainSso`.
 */
import { expect, it } from 'vitest';
import { HOMESERVER } from '../api/endpoints';
import { explain, explainSso } from './signIn';

// A known code wins over the server's own text, at the top level or under `data`. The code
// "constructor" is also a property that plain objects inherit, so it must count as unknown and
// give way to "motivo".
it.each([
  [{ errcode: 'M_FORBIDDEN', message: 'x' }, 'Apelido ou senha não conferem.'],
  [{ data: { errcode: 'M_USER_IN_USE', error: 'x' } }, 'Esse apelido já tem dono.'],
  [{ errcode: 'M_INVALID_USERNAME' }, 'Use letras minúsculas, números, ponto, hífen ou _.'],
  [{ errcode: 'constructor', data: { error: 'motivo' } }, 'motivo'],
  [new TypeError('Failed to Fetch'), `Sem conexão com ${HOMESERVER}.`],
  [new Error('Network request failed'), `Sem conexão com ${HOMESERVER}.`],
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
