/*
 * Uploads a file through the client library and downloads it again over plain HTTP, checking the
 * body, the headers and that a download needs an access token.
 */
import { createClient } from 'matrix-js-sdk';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { homeserver, type Person, person, type TestHomeserver } from '../testing';

let hs: TestHomeserver;
let ana: Person;
beforeAll(async () => {
  hs = await homeserver();
  ana = await person(hs);
});
afterAll(() => hs.stop());

// The second column is the expected disposition: SVG and HTML can carry scripts, so they must come
// as downloads.
it.each([
  ['image/png', 'inline'],
  ['image/svg+xml', 'attachment'],
  ['text/html', 'attachment'],
])('gives a file of type %s back as %s, to people who are signed in', async (type, shown) => {
  const matrix = createClient(ana);
  const { content_uri } = await matrix.uploadContent(new Blob(['conteúdo']), { type, name: 'ação.x' });
  // The last argument asks for the address of the authenticated download route.
  const address = matrix.mxcUrlToHttp(content_uri, undefined, undefined, undefined, false, true, true)!;
  const answer = await fetch(address, { headers: { authorization: `Bearer ${ana.accessToken}` } });
  expect(await answer.text()).toBe('conteúdo');
  expect(answer.headers.get('content-type')).toContain(type);
  // The name travels as percent-encoded UTF-8: ç becomes %C3%A7 and ã becomes %C3%A3.
  expect(answer.headers.get('content-disposition')).toBe(`${shown}; filename*=utf-8''a%C3%A7%C3%A3o.x`);
  expect(answer.headers.get('content-security-policy')).toContain('sandbox');
  expect((await fetch(address)).status).toBe(401);
});
