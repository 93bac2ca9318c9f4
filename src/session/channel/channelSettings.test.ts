/*
 * Two signed-in sessions share one registered channel: ana founded it and writes the settings, bia
 * only joins and reads them back, so most checks prove that a change travelled through the server
 * and not just through ana's memory. Because sync is asynchronous, a test waits with `until`
 * before it reads from bia. The channel is built once and lives through the tests, so settings
 * left by one are still there in the next, and encryption, which can't be switched off again,
 * comes last.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { channel, type Person, person, productApi, servers, type TestServers } from '../../../server/testing';
import type { ChatSession } from '../ChatSession';
import { CHANNEL_EVENT } from '../eventTypes';
import { signIn, until } from '../testing';
import { channelRecord } from './channelSettings';

let running: TestServers;
let founder: Person;
let ana: ChatSession;
let bia: ChatSession;
let roomId: string;

beforeAll(async () => {
  running = await servers();
  founder = await person(running, 'ana');
  ({ roomId } = await channel(running, founder, { registered: true }));
  [ana, bia] = await Promise.all([signIn(founder), signIn(await person(running, 'bia'))]);
  // `setChannelCover` and `setChannelApp` reach the product API through this optional field and
  // skip it when it is missing, so the spy and the cover checks below depend on it.
  ana.product = productApi(running, founder);
  await bia.joinRoomId(roomId);
  await until(() => bia.client.getRoom(roomId));
});
afterAll(() => running.stop());

const picture = new Blob(['figura'], { type: 'image/png' });

it('changes one setting and keeps the others, also when the changes come at once', async () => {
  // Seeds a field that the app doesn't know, which must survive, and the legacy `create` level,
  // which `setCommunity` must remove.
  await ana.changeState(roomId, CHANNEL_EVENT, (record) => ({ ...record, de_outro_app: 7, events: { create: 50 } }));
  // The calls write the same state event. Each change has to start from the result of the one
  // before, or the last write would erase the others. The final call removes only the language and
  // leaves the time zone.
  await Promise.all([
    ana.setMinAge(roomId, 16),
    ana.setAutoRole(roomId, false),
    ana.setChannelLocale(roomId, { timezone: 'America/Manaus', language: 'pt-BR' }),
    ana.setCommunity(roomId, 'events', { roles: ['q'] }),
    ana.setChannelSocial(roomId, { forum_in_chat: false }),
    ana.setChannelApp(roomId, 'quiz', true),
    ana.setChannelLocale(roomId, { language: undefined }),
  ]);
  // A missing language is also true before the first write, so the wait asks for the app as well,
  // which is set just before the language is removed.
  await until(() => bia.installedApps(roomId).length && !bia.room(roomId)?.language);
  expect(channelRecord(bia, roomId)).toMatchObject({ de_outro_app: 7, events: { roles: ['q'] } });
  expect(channelRecord(bia, roomId).events).not.toHaveProperty('create');
  expect([bia.minAge(roomId), bia.autoRole(roomId), bia.room(roomId)!.timezone]).toEqual([16, false, 'America/Manaus']);
  expect(bia.channelSocial(roomId).forumInChat).toBe(false);
  expect(bia.community(roomId)).toMatchObject({ forum: { on: true }, events: { on: true, roles: ['q'] } });
  // The memo must give the same object while the channel's state stays the same.
  expect(bia.community(roomId)).toBe(bia.community(roomId));
  await expect(bia.setMinAge(roomId, 13)).rejects.toThrow();
});

it('has room for 30 apps', async () => {
  const apps = Array.from({ length: 30 }, (_, i) => `app${i}`);
  await ana.changeState(roomId, CHANNEL_EVENT, (record) => ({ ...record, apps }));
  // The list would be 30 others plus this one, and the cut at `APPS_MAX` drops the 31st, so the
  // newcomer loses and nothing throws.
  await ana.setChannelApp(roomId, 'mais-um', true);
  expect(ana.installedApps(roomId)).toEqual(apps);
  // An app already installed is filtered out first and added at the end: 29 others plus one is 30,
  // so it survives the cut.
  await ana.setChannelApp(roomId, 'app3', true);
  expect(ana.installedApps(roomId).at(-1)).toBe('app3');
  await ana.setChannelApp(roomId, 'app0', false);
  expect(ana.installedApps(roomId)).toHaveLength(29);
});

it('tells an app once that it was switched on, also after two taps', async () => {
  const told = vi.spyOn(ana.product!, 'appActivated');
  await ana.changeState(roomId, CHANNEL_EVENT, (record) => ({ ...record, apps: [] }));
  // Whether the app was on is read inside the queued change, so the second call already finds
  // "quiz" in the list and tells nobody.
  await Promise.all([ana.setChannelApp(roomId, 'quiz', true), ana.setChannelApp(roomId, 'quiz', true)]);
  expect(told).toHaveBeenCalledOnce();
});

it('shows the photo and the cover, and takes them back', async () => {
  await ana.setChannelPhoto(roomId, picture);
  await ana.setChannelCover(roomId, picture);
  // The cover is written after the photo, so once it arrives the photo is there too.
  const cover = await until(() => bia.room(roomId)!.cover);
  expect([bia.room(roomId)!.avatar, cover]).toEqual([expect.stringMatching(/^mxc:/), expect.stringMatching(/^mxc:/)]);
  expect(running.product.channels.get(roomId)!.cover).toBe(cover);
  await ana.setChannelPhoto(roomId);
  await ana.setChannelCover(roomId);
  await until(() => !bia.room(roomId)!.avatar && !bia.room(roomId)!.cover);
  // Removal differs by place: the channel record loses the field, while the product API is given
  // an empty string.
  expect(running.product.channels.get(roomId)!.cover).toBe('');
});

it('runs the TV, the radio and the programme of a channel', async () => {
  const tv = { provider: 'youtube', kind: 'video', id: 'abcdefghijk', url: 'https://youtu.be/abcdefghijk' } as const;
  const show = { id: 'a', kind: 'radio', title: 'Manhã', day: 1, start: 480, minutes: 60 } as const;
  await ana.setTvSource(roomId, tv);
  await ana.setRadioSource(roomId, { mount: '/canal.mp3', name: 'Rádio' });
  await ana.setProgramacao(roomId, [show]);
  // The programme is written last, so its arrival means that the TV and the radio have arrived.
  await until(() => bia.programacao(roomId).length);
  expect([bia.tvSource(roomId), bia.radioSource(roomId)]).toMatchObject([tv, { mount: '/canal.mp3' }]);
  expect(bia.programacao(roomId)).toEqual([show]);
  await ana.setTvSource(roomId);
  await until(() => !bia.tvSource(roomId));
  const may = (session: ChatSession) =>
    [session.canSetTv(roomId), session.canSetRadio(roomId), session.canSetProgramacao(roomId)].join();
  expect([may(ana), may(bia)]).toEqual(['true,true,true', 'false,false,false']);
  // Set on the local session only, and reset below because later tests use the same session.
  bia.oper = true;
  expect(may(bia)).toBe('true,true,true');
  bia.oper = false;
});

it('encrypts all that is said after encryption was switched on', async () => {
  expect(ana.cryptoReady).toBe(true);
  await ana.enableEncryption(roomId);
  const { event_id } = await ana.client.sendMessage(roomId, { msgtype: 'm.text', body: 'agora sim' } as never);
  // Asks the server for the stored event, since the local timeline would show the decrypted text.
  expect((await ana.client.fetchRoomEvent(roomId, event_id)).type).toBe('m.room.encrypted');
  await until(() => bia.timeline(roomId).some(({ body }) => body === 'agora sim'));
  // `requireCrypto` throws before any state is written. The flag stays false, so a test added
  // after this one would have to set it again.
  ana.cryptoReady = false;
  await expect(ana.enableEncryption(roomId)).rejects.toThrow('a criptografia não carregou neste aparelho');
});
