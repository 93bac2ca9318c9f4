/*
 * Tests who may use outside IRC networks and with what data. The cases go from age band and policy
 * to consent, then to the server and nick of a connection. The last ones check that nicks,
 * channels and stored servers are cleaned of unfit parts when they are read.
 */
import { expect, it } from 'vitest';
import { aceiteVale, acessoIrcExterno, erroServidor, parseAceite, sessaoSupervisionada } from './access';
import { apelidoDaConta } from './accountNick';
import { canaisDe, mesclaGuardadas, parseGuardadas } from './savedChannels';
import { novoIdServidor, parseSegredos, parseServidores, serializaServidores } from './servers';
import { REDE } from './testing';

const linked = { menoresHabilitado: true, vinculado: true };

it.each([
  ['18+', linked, /^$/, false],
  ['13-17', linked, /^$/, true],
  ['13-17', { ...linked, vinculado: false }, /responsável vinculado/, false],
  ['13-17', { ...linked, menoresHabilitado: false }, /faixa de idade/, false],
  ['13-17', undefined, /faixa de idade/, false],
  ['unknown', linked, /Informe sua idade/, false],
  ['', linked, /menores de 13/, false],
])('judges the band %j with %j', (band, policy, refusal, isSupervised) => {
  // Only `/^$/` matches the empty text, so the one column tells both whether access is given and
  // which reason is expected.
  expect(acessoIrcExterno(band, policy)).toEqual({ ok: refusal.test(''), motivo: expect.stringMatching(refusal) });
  expect(sessaoSupervisionada(band, policy)).toBe(isSupervised);
});

it('asks again when the rules are newer than the consent', () => {
  // In order: nothing stored, broken JSON, a version that is text, an older version, and the
  // current one.
  const stored = [null, '{', '{"versao":"2","em":1}', '{"versao":1,"em":1}', '{"versao":2,"em":1}'];
  expect(stored.map((text) => aceiteVale(parseAceite(text)))).toEqual([false, false, false, false, true]);
});

// Each row changes one field of a good connection. The first still passes because spaces, case and
// the final dot of a host don't count.
it.each([
  [{ host: ' IRC.Teste. ' }, /^$/],
  [{ porta: 6667 }, /não é parceira/],
  [{ tls: false }, /não é parceira/],
  [{ host: 'irc.parada' }, /não é parceira/],
  [{ nick: '9a' }, /Apelido inválido/],
])('connects only as the staff listed it: %j', (change, refusal) => {
  const listed = { ...REDE, host: 'irc.teste' };
  // The second network is listed but not active, so it must be refused like an unknown one.
  const networks = [listed, { ...REDE, host: 'irc.parada', ativo: false }];
  expect(erroServidor(networks, { ...listed, nick: 'ana', ...change })).toMatch(refusal);
});

it('makes a nick of an account', () => {
  // `ana.b` loses its dot, `9lives` can't begin with a digit and gets a `u`, and nothing of `.=`
  // is left.
  expect(['@ana.b:x', '@9lives:x', '@.=:x'].map(apelidoDaConta)).toEqual(['anab', 'u9lives', '']);
});

it("adds the account's channels to the device's", () => {
  const saved = parseGuardadas('[{"redeId":"x","nome":"#a"},{"redeId":"x"},null]');
  // `#A` is the saved `#a` in another case, `b` is no channel name, and a null list adds nothing.
  expect(canaisDe(mesclaGuardadas(saved, { x: ['#A', 'b'], y: ['#c'], z: null }))).toEqual({ x: ['#a'], y: ['#c'] });
});

it('reads stored servers and secrets, and only what is whole', () => {
  const server = { id: novoIdServidor(), redeId: 'r', nome: 'R', host: 'h', porta: 1, tls: true, nick: 'ana' };
  const stored = serializaServidores([
    { ...server, autoJoin: ['#a', 'b'] },
    { ...server, nick: '9a', autoJoin: [] },
  ]);
  // The bad nick `9a` drops its whole server, while the bad channel `b` is only left out of its
  // list.
  expect(parseServidores(stored)).toEqual([{ ...server, autoJoin: ['#a'] }]);
  expect(parseServidores('{')).toEqual([]);
  expect(parseSegredos('{"senha":"","sasl":{"usuario":"u","senha":"s"}}')).toEqual({
    sasl: { usuario: 'u', senha: 's' },
  });
});
