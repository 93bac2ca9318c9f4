/*
 * Sends media from Ana's session through a test homeserver and checks what Bia's session makes of
 * them: addresses, types, sizes and the bytes themselves. Both sessions and their two rooms are
 * made once and shared, so files sent by one test stay in the timeline for the next, and a test
 * that restricts a session has to lift that again. Failures are staged by cutting a session off or
 * answering its requests in the server's place. The test that moves to another address uses an
 * account of its own, so that the shared sessions stay where they are.
 */
import { beforeAll, expect, it } from 'vitest';
import { person } from '../../../server/testing';
import { fromBase64 } from '../../base/bytes';
import { decodeJpeg } from '../../media/jpeg';
import { cameraJpeg, fourCorners } from '../../media/photo.testing';
import { ChatSession } from '../ChatSession';
import type { LineMedia } from '../records';
import { friendsTalk, goAway, intercept, signIn, testServer, until } from '../testing';
import { previewOf } from './media';

/**
 * Values wrap at 256, so byte 256 is 0 again and byte 299 is 43. This is no real picture: its type
 * is only what the blob claims.
 */
const PICTURE = Uint8Array.from({ length: 300 }, (_, i) => i);
/** One red dot, as PNG. */
const DOT = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR42mP4z8AAAAMBAQD3A0FDAAAAAElFTkSuQmCC';

const file = (type: string, name?: string, data: BlobPart = PICTURE) =>
  Object.assign(new Blob([data], { type }), { name });

let ana: ChatSession;
let bia: ChatSession;
const rooms = { encrypted: '', plain: '' };

// The tables of `it.each` are built before this runs, so their rows may read `ana` and `rooms`
// only inside functions.
beforeAll(async () => {
  [ana, bia] = await Promise.all([signIn('ana'), signIn('bia')]);
  expect([ana.cryptoReady, bia.cryptoReady]).toEqual([true, true]);
  rooms.encrypted = await friendsTalk(ana, bia);
  rooms.plain = (await ana.client.createRoom({ preset: 'public_chat' as never })).room_id;
  await bia.client.joinRoom(rooms.plain);
  await until(() => bia.client.getRoom(rooms.plain));
});

const bytesAt = async (address: string) => (await fetch(address)).bytes();

/** What Bia sees of the file that came last. */
async function received(roomId: string, name: string): Promise<LineMedia> {
  // The earliest match in the timeline wins, so a file name can serve only once per room.
  return (await until(() => bia.timeline(roomId).find(({ media }) => media?.name === name))).media!;
}

it.each(['plain', 'encrypted'] as const)('carries files through a room that is %s', async (kind) => {
  const roomId = rooms[kind];
  await ana.sendFile(roomId, file('image/png', 'foto.png'), { w: 30, h: 20 });
  const picture = await received(roomId, 'foto.png');
  expect(picture).toMatchObject({ mimetype: 'image/png', size: 300, w: 30, h: 20 });
  expect(await bytesAt(await bia.mediaUrl(picture.url, picture.file, picture.mimetype))).toEqual(PICTURE);

  // Without `picture.file` there is no key, so this gives what the homeserver stores: the picture
  // itself in the plain room, other bytes of unknown type in the encrypted one.
  const stored = await fetch(await bia.mediaUrl(picture.url));
  expect(stored.headers.get('content-type')).toBe(kind === 'plain' ? 'image/png' : 'application/octet-stream');
  expect((await stored.bytes()).join() === PICTURE.join()).toBe(kind === 'plain');

  await ana.sendFile(roomId, file('image/png'));
  await ana.sendFile(roomId, file(''));
  // An SVG shows as a file even with a size, and the PNG above does so for want of one. With the
  // untyped blob that makes three files after the one image.
  await ana.sendFile(roomId, file('image/svg+xml', 'desenho.svg'), { w: 30, h: 20 });
  expect((await received(roomId, 'imagem')).w).toBeUndefined();
  await received(roomId, 'arquivo');
  await received(roomId, 'desenho.svg');
  const lines = bia.timeline(roomId).filter(({ media }) => media);
  expect(lines.map((line) => line.kind)).toEqual(['image', 'file', 'file', 'file']);
});

it('sends a voice message with its length and levels', async () => {
  // The length is rounded, 1234.6 to 1235. Levels are held between 0 and 1 and scaled by 1024, so
  // 1.4 gives 1024, -0.2 gives 0 and 0.5 gives 512.
  await ana.sendVoice(rooms.encrypted, new Blob([PICTURE], { type: 'audio/mp4' }), 1234.6, [1.4, -0.2, 0.5]);
  const line = await until(() => bia.timeline(rooms.encrypted).find(({ kind }) => kind === 'audio'));
  expect(line.media).toMatchObject({ mimetype: 'audio/mp4', duration: 1235 });
  const event = bia.client.getRoom(rooms.encrypted)!.findEventById(line.id)!;
  expect(event.getContent()['org.matrix.msc1767.audio']).toEqual({ duration: 1235, waveform: [1024, 0, 512] });
});

it('gets enough pixels for a photo in a conversation, also from a homeserver that scales', async () => {
  const mxc = await ana.uploadImage(file('image/jpeg', '', cameraJpeg(fourCorners(600, 400))));
  // 480 is a floor, not the exact width: an answer in the photo's full size passes too.
  expect(decodeJpeg(await bytesAt(await bia.thumbUrl(mxc, 480, 320))).width).toBeGreaterThanOrEqual(480);
});

it('downloads a thumbnail once, and again after a failure', async () => {
  const mxc = await ana.uploadImage(file('image/png', '', fromBase64(DOT)));
  const back = goAway(bia);
  // This failure must not be remembered, or the calls below would get it again in place of a
  // picture.
  await expect(bia.thumbUrl(mxc)).rejects.toThrow();
  back();
  // One request gets a web page with status 200, as from a hotel's login page. It has to count as
  // no connection, not as a picture; once `pages` is 0, requests reach the server again.
  let pages = 1;
  intercept(bia, async (address, send) => {
    if (!address.includes(mxc.split('/').at(-1)!) || !pages) return send();
    pages -= 1;
    return new Response('<html>Bem-vindo ao hotel', { headers: { 'content-type': 'text/html; charset=utf-8' } });
  });
  await expect(bia.thumbUrl(mxc)).rejects.toThrow('sem conexão');
  // Asked at the same moment, the first two must share one download and so one address, while
  // another size gets its own.
  const [first, second, larger] = await Promise.all([
    bia.thumbUrl(mxc),
    bia.thumbUrl(mxc),
    bia.thumbUrl(mxc, 200, 100),
  ]);
  expect((await fetch(first)).headers.get('content-type')).toBe('image/png');
  expect(second).toBe(first);
  expect(larger).not.toBe(first);
  await expect(bia.thumbUrl(`${mxc}x`)).rejects.toThrow('imagem indisponível');
  await expect(bia.thumbUrl('https://x.y/rastro.png')).rejects.toThrow('imagem inválida');
  bia.freeThumbs();
  // An object URL can't be fetched once it is revoked, so the wait ends when `fetch` rejects.
  await until(() =>
    fetch(first).then(
      () => false,
      () => true,
    ),
  );
});

// The files that are too large exceed their limit by a single byte: 5 MB counts as 5,242,880
// bytes, and this one has 5,242,881. Each call has to reject its promise; the text need only be
// part of the message.
it.each([
  ['escolha uma imagem (PNG, JPG, WebP ou GIF)', () => ana.uploadImage(file('text/html'))],
  ['imagem de até 5 MB', () => ana.uploadImage(file('image/png', '', new Uint8Array(5 * 2 ** 20 + 1)))],
  ['story aceita foto ou vídeo', () => ana.uploadPostMedia(file('audio/ogg'))],
  ['um SVG não aparece como foto; escolha um JPG ou PNG', () => ana.uploadPostMedia(file('image/svg+xml'))],
  ['arquivo de até 50 MB', () => ana.uploadPostMedia(file('video/mp4', '', new Uint8Array(50 * 2 ** 20 + 1)))],
  ['endereço de mídia inválido', () => ana.mediaUrl('mxc://x/../y')],
  ['não deu para baixar o áudio (404)', () => ana.mediaUrl(`mxc://${ana.serverName()}/nada`)],
  ['Esse ponto não existe.', () => ana.sendLocation(rooms.plain, 91, 0)],
  ['Não dá para compartilhar esse contato.', () => ana.sendContact(rooms.plain, { userId: 'bia', name: 'Bia' })],
])('refuses with "%s"', async (text, ask) => {
  await expect(ask()).rejects.toThrow(text);
});

it('sends no media when the staff has blocked them', async () => {
  ana.setRestrictions({ media: true, links: false, reason: 'golpe' });
  const refusal = 'envio de mídia bloqueado pela equipe: golpe';
  await expect(ana.sendFile(rooms.plain, file('text/plain'))).rejects.toThrow(refusal);
  await expect(ana.sendVoice(rooms.plain, file('audio/ogg'), 900)).rejects.toThrow(refusal);
  await expect(ana.uploadAttachment(rooms.plain, file('text/plain'))).rejects.toThrow(refusal);
  // Ana's session is shared, so her uploads in later tests need the block lifted.
  ana.setRestrictions(null);
});

it('finishes an upload over another address of the homeserver', async () => {
  const account = await person(testServer());
  const { url } = testServer();
  // Both names lead to the same server on this machine, but as two different addresses.
  const other = url.includes('localhost')
    ? url.replace('localhost', '127.0.0.1')
    : url.replace('127.0.0.1', 'localhost');
  const session = new ChatSession(account, [other]);
  await session.start();
  const entry = session.client.baseUrl;
  const { fetch } = globalThis;
  globalThis.fetch = async (request, init) => {
    const token = new Headers(init?.headers).get('authorization');
    // Only this account's requests to the first address are disturbed. Other tokens pass, as Ana's
    // and Bia's sessions may use the same address.
    if (!String(request).startsWith(entry) || (token && !token.endsWith(account.accessToken)))
      return fetch(request, init);
    if (!token) throw new TypeError('fetch failed');
    // Never answers, and rejects only when the request is aborted. The upload thus hangs until the
    // session gives up on the address, while requests without a token fail at once.
    return new Promise((_, reject) => init?.signal?.addEventListener('abort', () => reject(init.signal?.reason)));
  };
  const upload = session.uploadImage(file('image/png'));
  // The upload isn't awaited before this: it can finish only after the session has moved.
  await session.connection.falhou();
  expect(session.client.baseUrl).not.toBe(entry);
  const mxc = await upload;
  globalThis.fetch = fetch;
  expect(await bytesAt(await session.mediaUrl(mxc))).toEqual(PICTURE);
  session.stop();
});

// A title is trimmed, a description that isn't text becomes empty, and the site falls back to the
// link's host. A description alone, without title or picture, makes no preview.
it.each([
  [
    { 'og:title': ' Oi ', 'og:description': 7 },
    { url: 'https://a.b/c', title: 'Oi', description: '', site: 'a.b' },
  ],
  [
    { 'og:image': 'mxc://a/b', 'og:site_name': 'Jornal' },
    { url: 'https://a.b/c', title: '', description: '', image: 'mxc://a/b', site: 'Jornal' },
  ],
  [{ 'og:title': ' ', 'og:description': 'só isto' }, null],
  [[], null],
])('previews a link of which the homeserver knows %j', (found, preview) => {
  expect(previewOf('https://a.b/c', found)).toEqual(preview);
});

it('asks once for the preview of a link, and shows none where that fails', async () => {
  let asked = 0;
  intercept(ana, async (address, send) => {
    if (!address.includes('preview_url')) return send();
    asked += 1;
    return address.includes('bom.example') ? Response.json({ 'og:title': 'Bom' }) : Response.json({}, { status: 404 });
  });
  const previews = await Promise.all(['bom', 'bom', 'ruim'].map((site) => ana.linkPreview(`https://${site}.example/`)));
  // Three calls make two requests, since both for `bom` share one. The 404 gives no preview rather
  // than an error, which would fail `Promise.all`.
  expect([previews.map((one) => one?.title), asked]).toEqual([['Bom', 'Bom', undefined], 2]);
});

it("takes only a picture for a webhook's face, and knows the account's own", async () => {
  await expect(ana.uploadHookAvatar(file('text/html'))).rejects.toThrow('escolha uma imagem');
  expect(ana.myAvatar()).toBeUndefined();
  await ana.setMyAvatar(file('image/png', '', fromBase64(DOT)));
  // Waits for the session to learn of the new picture, which it need not know as soon as
  // `setMyAvatar` resolves.
  expect(await until(() => ana.myAvatar())).toMatch(/^mxc:/);
});
