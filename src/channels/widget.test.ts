/*
 * Checks how typed sites become web origins and how a widget's link is read from a query. A list
 * is split into pieces that each go through the single-site check, so its errors are that check's
 * message behind the offending piece. The two link functions read the same query independently:
 * one takes the channel out, the other returns what is left.
 */
import { expect, it } from 'vitest';
import { canalDoLinkWidget, normalizarOrigemWidget, origensDoTexto, searchSemWidget } from './widget';

const INVALID = { erro: 'origem inválida: use só https://dominio (sem caminho)' };
const NO_DOMAIN = { erro: 'domínio inválido (sem curinga nem endereço IP)' };

it.each([
  [' HTTPS://Exemplo.com.BR/ ', { ok: 'https://exemplo.com.br' }],
  ['https://exemplo.com:443', { ok: 'https://exemplo.com' }],
  ['https://ação.com:8443', { ok: 'https://xn--ao-siap.com:8443' }],
  ['http://127.1:3000', { ok: 'http://127.0.0.1:3000' }],
  ['http://exemplo.com', { erro: 'a origem precisa ser https (http só para localhost)' }],
  ['exemplo.com', INVALID],
  ['https://exemplo.com/a', INVALID],
  ['https://exemplo.com\\a', INVALID],
  ['https://eu@exemplo.com', INVALID],
  ['https://exemplo.com?', INVALID],
  ['https://*.exemplo.com', NO_DOMAIN],
  ["https://a.com'unsafe-inline'.com", NO_DOMAIN],
  ['https://10.0.0.1', NO_DOMAIN],
  ['https://intranet', NO_DOMAIN],
  ['https://a-.com', NO_DOMAIN],
])('reads the site %s', (typed, origin) => {
  expect(normalizarOrigemWidget(typed)).toEqual(origin);
});

it('reads a list of sites, or names the first bad one', () => {
  expect(origensDoTexto('https://b.com, https://a.com;\nhttps://B.com/')).toEqual({
    origens: ['https://a.com', 'https://b.com'],
  });
  expect(origensDoTexto(' ')).toEqual({ origens: [] });
  // Reading stops at the first bad piece: "X" is named and "y" is not reached.
  expect(origensDoTexto('https://a.com X y')).toEqual({ erro: `X: ${INVALID.erro}` });
  // The limit applies to distinct origins, so the eleven sites must differ to exceed it.
  const eleven = Array.from({ length: 11 }, (_, n) => `https://s${n}.com`);
  expect(origensDoTexto(eleven.join(' '))).toEqual({ erro: 'no máximo 10 sites autorizados' });
});

// A plus sign in a query decodes to a space, which is trimmed off the name. Without
// `origem=widget` no channel is read, yet `canal` is still removed from the rest. Names with a
// double hyphen or under 3 characters give no channel. An empty rest comes back without a "?".
it.each([
  ['?origem=widget&canal=+Cafe-BR+', 'cafe-br', ''],
  ['?canal=cafe&x=1', '', '?x=1'],
  ['?origem=widget&canal=a--b', '', ''],
  ['?origem=widget&canal=ab', '', ''],
])('reads the link %s of a widget', (query, channel, rest) => {
  expect([canalDoLinkWidget(query), searchSemWidget(query)]).toEqual([channel, rest]);
});
