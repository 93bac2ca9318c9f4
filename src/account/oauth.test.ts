import { expect, it } from 'vitest';
import { developerFormError, developerRetryBlocked } from './developerAccount';
import {
  authorizeUrlExample,
  clientInputError,
  oauthAuditText,
  pkceChallenge,
  redirectLines,
  redirectUriError,
} from './oauthClients';
import { consentMadeBy, consentTitle, oauthRequestFromSearch, searchWithoutOAuth } from './oauthConsent';
import { grantUsedText } from './oauthGrants';
import { expandScopes, highRiskScopes, OAUTH_SCOPES, scopesByGroup } from './oauthScopes';

it.each([
  ['https://app.example/volta', null],
  ['http://localhost:3000/', null],
  ['http://127.0.0.1:8080/volta', null],
  ['http://127.9.8.7', null],
  ['http://[::1]/volta', null],
  ['com.exemplo.app:/volta', null],
  ['http://127.evil.example/', 'http só em'],
  ['http://127.0.0.1.evil.example/', 'http só em'],
  ['http://app.example/', 'http só em'],
  ['exemplo:/volta', 'Use https'],
  ['javascript:alert(1)', 'Use https'],
  ['https://app.example/#volta', 'O endereço de volta não pode ter #'],
  ['https://ana:segredo@app.example/', 'O endereço de volta não pode ter usuário'],
  ['https://ana:segredo@app example/', 'O endereço de volta não pode ter usuário'],
  ['volta', 'Endereço de volta inválido: volta'],
  [' ', 'Informe'],
])('the return address "%s" gives %s', (uri, error) => {
  const given = redirectUriError(uri);
  expect(error ? given?.slice(0, error.length) : given).toBe(error);
  expect(given ?? '').not.toContain('segredo');
});

it('checks a client from its name to its bot', () => {
  const fine = { name: '😀😀', redirect_uris: ['https://a.example'], scopes: ['perfil.ler'] };
  expect(clientInputError(fine)).toBeNull();
  expect(clientInputError({ ...fine, name: '😀' })).toBe('Dê um nome de 2 a 60 letras.');
  expect(clientInputError({ ...fine, name: 'Meu VORLA' })).toContain('acharia que o app é nosso');
  expect(clientInputError({ ...fine, description: '😀'.repeat(151) })).toBe('Descrição de até 300 letras.');
  expect(clientInputError({ ...fine, redirect_uris: Array(6).fill('https://a.example') })).toContain('de 1 a 5');
  expect(clientInputError({ ...fine, scopes: ['constructor'] })).toBe('Escolha pelo menos um escopo.');
  expect(clientInputError({ ...fine, scopes: ['mensagens.enviar_como_bot'] })).toContain('um app seu com bot');
});

it('expands aliases once, in the order of the catalogue', () => {
  expect(expandScopes(['lembretes.escrever', 'perfil.basico', 'perfil.ler', 'nada'])).toEqual([
    'perfil.basico',
    'perfil.verificado',
    'lembretes.criar',
    'lembretes.apagar',
  ]);
});

it('reads an authorization request out of an address, and leaves the rest', () => {
  const search = '?state=s&extra=1&client_id=c&oauth=authorize&scope=a+b';
  expect(oauthRequestFromSearch(search)).toBe('client_id=c&scope=a+b&state=s');
  expect(oauthRequestFromSearch('?oauth=authorize&client_id=')).toBeNull();
  expect(oauthRequestFromSearch('?client_id=c')).toBeNull();
  expect(searchWithoutOAuth(search)).toBe('?extra=1');
  expect(searchWithoutOAuth('?oauth=authorize&client_id=c')).toBe('');
});

it('makes the code challenge of RFC 7636', () => {
  expect(pkceChallenge('dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk')).toBe(
    'E9Melhoa2OwvFrEMTJguCHaoeK1t8URWbuGJSstw-cM',
  );
});

it.each([
  [undefined, 'Ainda não usou o acesso'],
  [-59_000, 'Usou agora'],
  [60_000, 'Usou agora'],
  [-59 * 60_000, 'Usou há 59 min'],
  [-23.9 * 3_600_000, 'Usou há 23 h'],
  [-36 * 3_600_000, 'Usou ontem'],
  [-48 * 3_600_000, 'Usou há 2 dias'],
])('a grant used at %s ms from now: %s', (from, text) => {
  const now = Date.UTC(2026, 0, 10);
  expect(grantUsedText(from && now + from, now)).toBe(text);
});

it("finds the first fault of a developer's form", () => {
  const form = {
    tipo: 'pessoa' as const,
    nome_publico: 'Ana',
    empresa: '',
    site: 'https://ana.example',
    o_que_vai_criar: 'a'.repeat(30),
    uso_de_dados: 'b'.repeat(20),
    contato_email: 'ana@ana.example',
    aceitou_termos: true,
  };
  expect(developerFormError(form)).toBeNull();
  expect(developerFormError({ ...form, site: 'http://ana.example', uso_de_dados: '' })).toContain(
    'começar com https://',
  );
  expect(developerFormError({ ...form, contato_email: 'ana@ana@x.y' })).toBe('E-mail de contato inválido.');
  expect(developerFormError({ ...form, o_que_vai_criar: 'a'.repeat(29) })).toContain('em 30 a 1000 letras');
});

it('lets a rejected developer apply again from the named time on', () => {
  const blocked = (status: string, now: number) =>
    developerRetryBlocked({ status, application: { reenvio_em: 10 } } as never, now);
  expect([blocked('rejected', 9), blocked('rejected', 10), blocked('pending', 9)]).toEqual([true, false, false]);
});

it('tells who asks for consent, and which of the scopes are risky', () => {
  const info = { client: { name: 'Agenda', owner: '@ana:x.example:8448', verified_owner: false } } as never;
  expect(consentTitle(info)).toMatch(/^Agenda quer/);
  expect(consentMadeBy(info)).toBe('Feito por @ana (conta não verificada pelo Vorla)');
  expect(highRiskScopes(['perfil.basico', 'mensagens.enviar_como_bot', 'nada'])).toEqual(['mensagens.enviar_como_bot']);
  expect(scopesByGroup().flatMap(({ scopes }) => scopes)).toHaveLength(OAUTH_SCOPES.length);
});

it('makes of typed return addresses an example request, with the first one escaped', () => {
  const redirect_uris = redirectLines(' https://a.example/?x=1&y=2\r\n\nhttps://a.example/?x=1&y=2\nhttps://b.example');
  expect(redirect_uris).toHaveLength(2);
  const example = new URL(
    authorizeUrlExample('https://v.example/', { client_id: 'c', redirect_uris, scopes: ['a', 'b'] }),
  );
  expect([example.pathname, example.searchParams.get('redirect_uri')]).toEqual(['/oauth/authorize', redirect_uris[0]]);
});

it.each([
  [{ action: 'negou', user: 'ana', detail: 'perfil' }, 'ana negou o acesso · perfil'],
  [{ action: 'token', detail: 'abc' }, 'trocou o código por token'],
  [{ action: 'constructor' }, 'constructor'],
])('words the audit entry %j', (entry, words) => expect(oauthAuditText(entry as never)).toBe(words));
