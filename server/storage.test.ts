/*
 * Checks that what `Storage` saves outlives a killed process, a damaged state file and lost upload
 * files. The first test runs the servers in a child process, because only a separate process can
 * be killed, and then opens the same folder with `startServers` in this one. The second goes
 * through several starts on one folder, and the third uses `Storage` directly. They share `home`
 * and `data`, which are new for each test.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, statSync, truncateSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { pause } from '../src/base/promises';
import { startServers } from './start';
import { Storage } from './storage';
import { ask, channel, otherDevice, person, productApi } from './testing';

let home: string;
/**
 * Lies one level below `home` because an unreadable folder is renamed to a sibling, which must
 * also land inside `home` to be found and removed.
 */
let data: string;
beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'dados-'));
  data = join(home, 'local');
});
afterEach(() => rmSync(home, { recursive: true }));

it('reads on with the same token after the servers were killed', async () => {
  const first = spawn(process.execPath, ['--import', 'tsx', 'server/index.ts', '--port', '0', '--data', data]);
  onTestFinished(() => void first.kill('SIGKILL'));
  const url = String(await once(first.stdout, 'data')).trim();
  const net = { url, api: url };
  const ana = await person(net);
  const headers = { authorization: `Bearer ${ana.accessToken}` };
  const { roomId, name } = await channel(net, ana);
  // The text doubles as the transaction ID, so saying "antes" again after the restart repeats the
  // same request and must return the first event's ID.
  const say = (body: string, query = '') =>
    ask(ana, 'PUT', `/rooms/${roomId}/send/m.room.message/${body}${query}`, { body });
  const said = await say('antes');
  await say('agendada', '?org.matrix.msc4140.delay=3600000');
  const keys = { user_id: ana.userId, device_id: ana.deviceId, keys: { 'ed25519:x': 'chave' } };
  await ask(ana, 'POST', '/keys/upload', { device_keys: keys });
  await ask(ana, 'POST', '/room_keys/version', { algorithm: 'cofre', auth_data: {} });
  const upload = await fetch(`${url}/_matrix/media/v3/upload`, { method: 'POST', headers, body: 'um arquivo' });
  const file = ((await upload.json()) as { content_uri: string }).content_uri.replace('mxc://', '');
  await productApi(net, ana).createReminder({ at: Date.now() + 3_600_000, text: 'pão', room_id: roomId });
  // Sets the same password again, so `ana.password` stays valid for the later login while the
  // state file is checked for its plain text.
  await ask(ana, 'POST', '/account/password', { new_password: ana.password });
  await expect(startServers({ data })).rejects.toThrow(`Process ${first.pid} already uses`);

  // Saving polls every 500 ms, so a second leaves time for all of the above to reach the disk.
  // SIGKILL runs no exit handler, hence no last save.
  await pause(1000);
  // The app syncs more than is saved before the crash.
  await Promise.all([...'abcdefghijklmnopqrstuvwxyz'].map((letter) => say(letter)));
  const { next_batch } = await ask(ana, 'GET', '/sync');
  first.kill('SIGKILL');
  // Until the process is gone, its ID in the `pid` file would make the next start refuse the
  // folder.
  await once(first, 'exit');
  expect(statSync(data).mode & 0o077).toBe(0);
  expect(readFileSync(join(data, 'state')).includes(ana.password)).toBe(false);

  // The same port keeps `url` and the `baseUrl` inside `ana` valid.
  const second = await startServers({ data, port: Number(new URL(url).port) });
  expect(await ask(ana, 'GET', `/rooms/${roomId}/event/${said.event_id}`)).toMatchObject({
    content: { body: 'antes' },
  });
  expect(await say('antes')).toEqual(said);
  await second.clock.advance(3_600_000);
  // `toMatchObject` compares array lengths too, so the old token must yield the delayed message
  // and nothing else.
  expect(await ask(ana, 'GET', `/sync?since=${next_batch}`)).toMatchObject({
    rooms: { join: { [roomId]: { timeline: { events: [{ content: { body: 'agendada' } }] } } } },
  });
  expect(await ask(ana, 'POST', '/keys/query', { device_keys: { [ana.userId]: [] } })).toMatchObject({
    device_keys: { [ana.userId]: { [ana.deviceId]: keys } },
  });
  expect(await ask(ana, 'GET', '/room_keys/version')).toMatchObject({ algorithm: 'cofre' });
  expect(await (await fetch(`${url}/_matrix/client/v1/media/download/${file}`, { headers })).text()).toBe('um arquivo');
  expect(await productApi(net, await otherDevice(ana)).inbox()).toMatchObject([{ title: 'pão' }]);
  expect(second.product.channels.get(roomId)?.name).toBe(name);
  await second.stop();
});

it('opens data from before a field existed, sets aside what it cannot read, and begins afresh when told to', async () => {
  const run = async (fresh = false) => {
    const { product, stop } = await startServers({ data, fresh });
    // Read before `account()` is called below, so a run reports what the previous one left:
    // nothing at first, then "r" although the field was deleted before stopping, and nothing again
    // after a fresh start.
    const known = product.accounts.get('@ana:localhost')?.modes;
    Reflect.deleteProperty(product.account('@ana:localhost'), 'modes');
    await stop();
    return known;
  };
  expect([await run(), await run(), await run(true)]).toEqual([undefined, 'r', undefined]);

  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  truncateSync(join(data, 'state'), 500);
  // Copied before the next run, which moves the folder away and starts a new one in its place.
  const damaged = readFileSync(join(data, 'state'));
  expect(await run()).toBeUndefined();
  const aside = join(home, readdirSync(home).find((name) => name !== 'local')!);
  expect(warned).toHaveBeenCalledWith(expect.stringContaining(aside));
  expect(readFileSync(join(aside, 'state'))).toEqual(damaged);
});

it('keeps all else while the files of uploads are missing, and has these again once they are back', () => {
  const warned = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const saved = { nick: 'ana', photo: Buffer.from('foto'), voice: Buffer.from('voz') };
  new Storage(data).keep(() => saved)();
  const [files, elsewhere] = [join(data, 'files'), join(home, 'elsewhere')];
  renameSync(files, elsewhere);

  const storage = new Storage<typeof saved>(data);
  expect(storage.found).toEqual({ nick: 'ana', photo: Buffer.alloc(0), voice: Buffer.alloc(0) });
  for (const name of readdirSync(elsewhere)) expect(warned).toHaveBeenCalledWith(expect.stringContaining(name));
  // Changes the loaded object in place and keeps its empty buffers. `Storage` remembers file names
  // per buffer object, so the next save refers to the old files instead of writing empty new ones.
  const changed = Object.assign(storage.found!, { nick: 'bia' });
  storage.keep(() => changed)();
  for (const name of readdirSync(elsewhere)) renameSync(join(elsewhere, name), join(files, name));
  expect(new Storage(data).found).toEqual({ ...saved, nick: 'bia' });
});
