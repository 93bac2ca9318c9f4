/*
 * Checks which message the user gets for an error, and which errors count as final. Three builders
 * make errors in the shapes that `refusalOf` tells apart, and a table runs these and some built-in
 * errors through it. The last two tests cover `besideRetry` and `isRefusal`.
 */
import { expect, it } from 'vitest';
import { besideRetry, isRefusal, OFFLINE_ERROR, refusalOf } from './failures';

const TOO_MANY = 'muitas tentativas seguidas; espere um pouco';
const SERVER_FAULT = 'o servidor falhou; tente de novo daqui a pouco';

/**
 * With an errcode, only the words in `data` are looked at; `message` would count only if both were
 * empty.
 */
const matrix = (errcode: string, error?: string) => ({ data: { errcode, error }, message: `MatrixError: ${error}` });
/**
 * Has no errcode, and its English words aren't shown to people, so the status alone picks the
 * text.
 */
const http = (httpStatus: number) => ({ httpStatus, message: `Server returned ${httpStatus} error: Oops` });
/**
 * A numeric `status` without a numeric `code` makes `refusalOf` return the message before it looks
 * for English words or network errors.
 */
const api = (status: number, message = `erro ${status}`) => ({ name: 'ApiError', status, message });

// Where "não deu" is expected, no rule matched and the fallback came through. The media server's
// error has a numeric `code` beside its status, so its English message isn't passed on, and 408
// has no text of its own.
it.each<[name: string, error: unknown, told: string]>([
  ['a page in place of JSON', new SyntaxError('Unexpected token \'<\', "<html>"... is not valid JSON'), OFFLINE_ERROR],
  ['a server that stays silent', new DOMException('signal is aborted without reason', 'AbortError'), OFFLINE_ERROR],
  ['a page in place of code', new Error('Chunk /a.js did not finish registering its modules.'), OFFLINE_ERROR],
  ['a phone without network', new TypeError('Network request failed'), OFFLINE_ERROR],
  [
    "another make's words for a line without voice",
    matrix('M_FORBIDDEN', 'eventauth: sender "@a:x" is not allowed to send event. 0 < 10'),
    'você não tem voz ou cargo para isso aqui',
  ],
  [
    'a code with words that nobody knows',
    matrix('M_FORBIDDEN', 'Computer says no to you'),
    'você não tem permissão para isso',
  ],
  ['a code without words', matrix('M_LIMIT_EXCEEDED'), TOO_MANY],
  ['a code that is no code', matrix('constructor', 'The room is gone'), 'não deu'],
  ["the network's own words", matrix('M_LIMIT_EXCEEDED', 'devagar: espere 5 s'), 'devagar: espere 5 s'],
  ['a proxy that limits', http(429), TOO_MANY],
  ['a proxy that takes only small files', http(413), 'grande demais para o servidor'],
  ['a proxy without a server', http(502), SERVER_FAULT],
  ['a proxy that wants a password', http(401), 'não deu'],
  ['the product API behind such a proxy', api(502), 'erro 502'],
  [
    "the product API's own words with an English name among them",
    api(403, 'o canal #the-room pede uma senha'),
    'o canal #the-room pede uma senha',
  ],
  ['a refusal without words', api(403, ''), 'não deu'],
  [
    'a media server that refuses',
    { name: 'PublishTrackError', code: 20, status: 408, message: 'publishing rejected: timeout' },
    'não deu',
  ],
  ["the app's own words", new Error('arquivo de até 50 MB'), 'arquivo de até 50 MB'],
])('tells of %s', (_, error, told) => {
  expect(refusalOf(error, 'não deu')).toBe(told);
});

it('asks for another try only once', () => {
  expect([OFFLINE_ERROR, 'Não deu certo. Tente de novo.', 'a sala não existe'].map(besideRetry)).toEqual([
    'sem conexão com o servidor',
    'Não deu certo',
    'a sala não existe',
  ]);
});

it('tells a refusal from what another try may change', () => {
  // The errcode shows that the homeserver itself answered; the bare `http(403)` below counts as a
  // proxy's, which another try may get past.
  const refused = { ...http(403), errcode: 'M_FORBIDDEN' };
  const errors = [refused, api(403), http(403), http(429), api(502), { message: 'fetch failed' }];
  expect(errors.map((error) => isRefusal(error))).toEqual([true, true, false, false, false, false]);
});
