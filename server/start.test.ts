/*
 * Tests whole servers from the outside, over HTTP and with real Matrix clients. The first test
 * checks which part answers at which path of the shared address; the second fills the servers with
 * the demo and waits for its people to reply, in a plain room and in an encrypted one. Each test
 * starts servers of its own and stops them at the end.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { EventType, MatrixClient, MatrixEvent, Preset } from 'matrix-js-sdk';
import { MatrixEventEvent } from 'matrix-js-sdk/lib/models/event';
import { RoomEvent } from 'matrix-js-sdk/lib/models/room';
import { expect, it } from 'vitest';
import { client } from './client';
import { DEMO_ACCOUNTS } from './demo/people';
import { startServers } from './start';
import { person, productApi } from './testing';

it('serves the web app, its screens and both servers at one address', async () => {
  const page = await mkdtemp(join(tmpdir(), 'pagina-'));
  await writeFile(join(page, 'index.html'), '<title>Vorla</title>');
  await writeFile(join(page, 'motor.wasm'), 'x');
  const { url, stop } = await startServers({ page });
  const get = async (path: string) => {
    const { status, headers } = await fetch(url + path);
    // Drops the charset, and gives "undefined" where a reply has no content type.
    return `${status} ${headers.get('content-type')?.split(';')[0]}`;
  };
  // A path without a file ending gets index.html, whatever else is in it, so the last one is a
  // screen too. "/falta.js" has an ending but no file, hence the 404.
  expect(await Promise.all(['/', '/c/abc123', '/motor.wasm', '/falta.js', '/..%2f..%2fetc%2fpasswd'].map(get))).toEqual(
    ['200 text/html', '200 text/html', '200 application/wasm', '404 undefined', '200 text/html'],
  );
  expect(await get('/_matrix/client/versions')).toBe('200 application/json');
  // A 401 in JSON shows that the product API answered, since the web app's catch-all would have
  // sent a page.
  expect(await get('/v1/friends')).toBe('401 application/json');
  // The port is still taken by the first servers, and the error has to name it.
  await expect(startServers({ port: Number(new URL(url).port) })).rejects.toThrow(new URL(url).port);
  await stop();
  await rm(page, { recursive: true });
});

/** The next text that somebody else writes, decrypted where it must be. */
const heard = (matrix: MatrixClient) =>
  new Promise<string>((resolve) => {
    const hear = (event: MatrixEvent) => {
      if (event.getType() === 'm.room.message' && event.getSender() !== matrix.getUserId())
        resolve(event.getContent().body);
    };
    matrix.on(RoomEvent.Timeline, hear);
    // An encrypted message enters the timeline under another type and shows its text only once
    // decrypted, so both events are needed. The promise keeps the first match.
    matrix.on(MatrixEventEvent.Decrypted, hear);
  });

it('has people in the demo who answer its accounts, and newcomers in encrypted rooms', async () => {
  const servers = await startServers({ demo: true });
  const { url } = servers;
  const { nick, password } = DEMO_ACCOUNTS[0]!;
  const login = await fetch(`${url}/_matrix/client/v3/login`, {
    method: 'POST',
    body: JSON.stringify({ type: 'm.login.password', identifier: { type: 'm.id.user', user: nick }, password }),
  });
  const { user_id, access_token, device_id } = (await login.json()) as Record<string, string>;
  const marina = await client({ baseUrl: url, userId: user_id!, accessToken: access_token!, deviceId: device_id! });
  expect(marina.getRooms().filter((room) => room.getCanonicalAlias()).length).toBeGreaterThanOrEqual(12);
  const duda = user_id!.replace(nick, 'duda');
  const direct = marina.getAccountData('m.direct' as never)?.getContent()[duda][0];
  // Listens before the message is sent, so that a quick answer isn't missed.
  const answer = heard(marina);
  await marina.sendTextMessage(direct, 'oi, duda!');
  expect(await answer).toMatch(/^oii/);

  const newcomer = await person(servers, 'novo');
  const api = productApi({ api: url }, newcomer);
  await api.requestFriend(duda);
  // The friendship is accepted by the demo a little later, not within the request.
  await expect.poll(async () => (await api.friends()).friends.length, { timeout: 5000 }).toBe(1);
  const novo = await client(newcomer, { encrypted: true });
  const { room_id } = await novo.createRoom({
    preset: 'trusted_private_chat' as Preset,
    is_direct: true,
    invite: [duda],
    initial_state: [
      { type: 'm.room.encryption' as EventType, state_key: '', content: { algorithm: 'm.megolm.v1.aes-sha2' } },
    ],
  });
  // Whoever is to answer must have joined before the message goes out.
  await expect.poll(() => novo.getRoom(room_id)?.getMember(duda)?.membership, { timeout: 5000 }).toBe('join');
  const secret = heard(novo);
  await novo.sendTextMessage(room_id, 'bora tomar um café');
  // The sent message has this word too, but `heard` skips one's own, so it must come from the
  // reply.
  expect(await secret).toMatch(/café/);

  marina.stop();
  novo.stop();
  await servers.stop();
}, 20_000);
