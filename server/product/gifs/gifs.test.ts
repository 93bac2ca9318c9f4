/*
 * Follows a signed-in person through the GIF search: all pages, a search without accents, then the
 * pictures, which load without signing in while the search itself doesn't.
 */
import { expect, it } from 'vitest';
import { isGifUrl } from '../../../src/media/gifs';
import { person, productApi, servers } from '../../testing';

it('pages through the trending GIFs, finds them by any spelling, and serves smaller previews', async () => {
  const net = await servers();
  const api = productApi(net, await person(net));
  const ids: string[] = [];
  for (let pos: string | undefined = ''; pos !== undefined; ) {
    const page = await api.gifs('', pos);
    ids.push(...page.results.map(({ id }) => id));
    pos = page.next;
  }
  // Eight motions with four titles each make 32, and the set shows that no page repeats a GIF.
  expect([ids.length, new Set(ids).size]).toEqual([32, 32]);

  const { results, next } = await api.gifs('BENCAOS chuva');
  expect([results.map(({ title }) => title), next]).toEqual([['Chuva de bênçãos'], undefined]);
  const { url, preview } = results[0]!;
  expect(isGifUrl(url)).toBe(true);
  const sizeAt = async (address: URL | string) => (await (await fetch(address)).bytes()).length;
  // The full picture's path is fetched from the preview's host, which is the test server.
  expect(await sizeAt(preview)).toBeLessThan(await sizeAt(new URL(new URL(url).pathname, preview)));
  expect((await fetch(new URL('/v1/gifs', preview))).status).toBe(401);
});
