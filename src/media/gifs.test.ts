/*
 * Tests which addresses GIFs may be downloaded from, how pages merge and spread over two columns,
 * and which message a failure shows. The download gets a fake fetcher, so it needs no network.
 */
import { expect, it, vi } from 'vitest';
import type { GifItem } from '../api/gifs';
import { gifColumns, gifErrorText, isGifUrl, mergeGifs } from './gifs';
import { fetchGifFile } from './services/fetchGifFile';

const gif = (id: string, more?: Partial<GifItem>): GifItem => ({
  id,
  title: '',
  preview: '',
  url: 'https://giphy.com/a',
  ...more,
});
const ids = (items: GifItem[]) => items.map(({ id }) => id).join('');

it.each([
  ['https://giphy.com/a.gif', true],
  ['https://media3.giphy.com/a.gif', true],
  ['https://media.tenor.com/a.gif', true],
  ['https://tenor.com/a.gif', false],
  ['http://media.giphy.com/a.gif', false],
  ['https://notgiphy.com/a.gif', false],
  ['https://giphy.com.example.org/a.gif', false],
  ['https://giphy.com@example.org/a.gif', false],
  ['giphy.com', false],
])('downloads from %s: %s', (address, allowed) => expect(isGifUrl(address)).toBe(allowed));

it('asks no foreign host, and names the file by its id', async () => {
  const fetcher = vi.fn(async () => new Response('GIF89a'));
  await expect(fetchGifFile(gif('a', { url: 'https://example.org/a.gif' }), fetcher)).rejects.toThrow('GIF inválido');
  expect(fetcher).not.toHaveBeenCalled();
  expect(await fetchGifFile(gif('../a-b'), fetcher)).toMatchObject({ name: 'a-b.gif', type: 'image/gif', size: 6 });
});

it('adds what is new in a page, to the shorter column', () => {
  const items = mergeGifs([gif('a'), gif('b', { w: 1, h: 2 })], {
    results: [gif('a'), gif('c', { w: 0, h: 9 }), gif('d')],
  });
  // `a` makes the left column 1 high and `b` the right one 2. `c` has no usable width and counts
  // as a square, which evens them out, and a tie sends `d` left.
  expect(gifColumns(items).map(ids)).toEqual(['acd', 'b']);
});

it.each([
  [{ status: 503 }, 'GIFs indisponíveis no momento.'],
  [new Error('Serviço INDISPONÍVEL'), 'GIFs indisponíveis no momento.'],
  [new Error('devagar'), 'devagar'],
  [{ status: 502, message: 'erro 502' }, 'erro 502'],
  [null, 'Não deu para buscar GIFs.'],
])('tells the failure %s', (error, text) => expect(gifErrorText(error)).toBe(text));
