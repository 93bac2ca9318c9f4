/*
 * Checks the way through single sign-on: reading the identity providers from a homeserver's login
 * flows, building the address for the browser, and taking the login token from the address that
 * leads back. Most tests feed fixed values to one step. The last goes through all of them against
 * a homeserver started for it, each step using the result of the one before.
 */
import { expect, it, onTestFinished } from 'vitest';
import { startHomeserver } from '../../../server/homeserver/testing';
import {
  fetchSsoProviders,
  loginTokenFromUrl,
  loginWithToken,
  ssoProviderFor,
  ssoProviders,
  ssoRedirectUrl,
  withoutLoginToken,
} from './singleSignOn';

it('lists each identity provider once, with its brand', () => {
  const flow = (...identity_providers: unknown[]) => ({ type: 'm.login.sso', identity_providers });
  const flows = [
    { type: 'm.login.password' },
    flow({ id: 'oidc-azure' }, { id: '', name: 'Google' }, null, { id: 'x', name: 'Entrar', brand: 'oidc' }),
    flow({ id: 'x', name: 'GitHub' }, { id: 'my-icloud', name: 'Google', brand: 'outra' }),
    flow(),
    { type: 'm.login.sso' },
  ];
  // An entry without an id or that is null drops out, and the first of two with the same id wins,
  // so 'x' is 'Entrar' and not 'GitHub'. Without a name the id takes its place. The brand of
  // 'my-icloud' follows the id, not the name 'Google'.
  expect(ssoProviders({ flows })).toEqual([
    { id: 'oidc-azure', name: 'oidc-azure', brand: 'microsoft' },
    { id: 'x', name: 'Entrar', brand: 'other' },
    { id: 'my-icloud', name: 'Google', brand: 'apple' },
  ]);
  expect(ssoProviders({ flows: 'nada' })).toEqual([]);
});

// An escaped plus stays a plus while a bare one becomes a space. A token counts only in the query,
// not after the #, and an empty or wrongly escaped one gives null.
it.each([
  ['tarvelo://login?loginToken=a%2Bb+c', 'a+b c'],
  ['tarvelo://login?x=1&loginToken=abc=2#y', 'abc'],
  ['tarvelo://login?x=1#loginToken=abc', null],
  ['tarvelo://login#?loginToken=abc', null],
  ['tarvelo://login?loginToken=', null],
  ['tarvelo://login?loginToken=%E0%A4%A', null],
  ['tarvelo://login', null],
])('the login token of %s is %s', (url, token) => {
  expect(loginTokenFromUrl(url)).toBe(token);
});

it.each([
  ['tarvelo://login?loginToken=a&x=1&loginToken=b#fim', 'tarvelo://login?x=1#fim'],
  ['tarvelo://login?loginToken=a', 'tarvelo://login'],
  ['tarvelo://login', 'tarvelo://login'],
])('%s without its token is %s', (url, rest) => {
  expect(withoutLoginToken(url)).toBe(rest);
});

it('builds the address that the browser opens', () => {
  expect(ssoRedirectUrl('https://casa.example//', 'oidc/a', 'tarvelo://login')).toBe(
    'https://casa.example/_matrix/client/v3/login/sso/redirect/oidc%2Fa?redirectUrl=tarvelo%3A%2F%2Flogin',
  );
});

it('takes a homeserver that refuses to list its providers for one without any', async () => {
  // A 404 means that there is nothing to list, but a 502 may pass and must not look like a
  // homeserver without providers.
  const ask = (status: number) => fetchSsoProviders('https://casa.example', async () => new Response('', { status }));
  expect(await ask(404)).toEqual([]);
  await expect(ask(502)).rejects.toThrow('erro 502');
});

it('signs in through a provider with a token that works once', async () => {
  const { url, stop } = await startHomeserver();
  onTestFinished(stop);
  const provider = ssoProviderFor(await fetchSsoProviders(url), 'google');
  const body = new URLSearchParams({ name: 'ana' });
  const address = ssoRedirectUrl(url, provider?.id ?? '', 'tarvelo://login');
  // The redirect leads to the app's own scheme, which fetch can't follow, so the token is read
  // from the location header.
  const back = await fetch(address, { method: 'POST', headers: { origin: url }, body, redirect: 'manual' });
  const token = loginTokenFromUrl(back.headers.get('location') ?? '') ?? '';

  const credentials = await loginWithToken(url, token);
  expect(credentials).toMatchObject({ baseUrl: url, userId: expect.stringMatching(/^@ana:/) });
  expect(credentials.accessToken && credentials.deviceId).toBeTruthy();
  await expect(loginWithToken(url, token)).rejects.toMatchObject({ errcode: 'M_FORBIDDEN' });
});
