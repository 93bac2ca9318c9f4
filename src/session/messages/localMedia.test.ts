/*
 * Checks which types the browser's store keeps and which it turns into plain bytes, then what a
 * store put in its place receives. That second store stays installed, so tests of the browser's go
 * before it.
 */
import { expect, it } from 'vitest';
import { localMediaFromBytes, localMediaFromResponse, revokeLocalMedia, setLocalMedia } from './localMedia';

it.each([
  ['image/png', 'image/png'],
  ['audio/webm;codecs=opus', 'audio/webm;codecs=opus'],
  ['text/html', 'application/octet-stream'],
  ['image/svg+xml', 'application/octet-stream'],
  ['image/png,text/html', 'application/octet-stream'],
])('lets the browser open %s as %s', async (type, shown) => {
  const address = await localMediaFromBytes(Uint8Array.of(1, 2), type);
  const answer = await fetch(address);
  expect(answer.headers.get('content-type')).toBe(shown);
  expect(await answer.bytes()).toEqual(Uint8Array.of(1, 2));
  revokeLocalMedia(address);
  await expect(fetch(address)).rejects.toThrow();
});

it('hands bytes to a store of the device', async () => {
  const saved: unknown[] = [];
  const save = async (...file: unknown[]) => `file:///${saved.push(file)}`;
  const revoke = async () => {
    throw new Error('já apagado');
  };
  setLocalMedia({ bytes: true, save, revoke });
  const picture = () => new Response(Uint8Array.of(3), { headers: { 'content-type': 'image/png' } });
  // Without a type the response's header decides; in the next call the given `image/gif` wins over
  // it.
  await localMediaFromResponse(picture());
  expect(await localMediaFromResponse(picture(), 'image/gif', 'oi.gif')).toBe('file:///2');
  expect(saved).toEqual([
    [Uint8Array.of(3), 'image/png', undefined],
    [Uint8Array.of(3), 'image/gif', 'oi.gif'],
  ]);
  // This `revoke` rejects, and nothing may come of it: the caller gets no promise to catch, and
  // Vitest fails a run on an unhandled rejection.
  revokeLocalMedia('file:///1');
});
