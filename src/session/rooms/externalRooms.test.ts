/*
 * Checks how a session treats rooms of partner networks, whose ids start with "irc:". Without a
 * provider the guarded members give fixed answers or refuse; with one, the list, lines and members
 * come from it until it is taken away. The last tests call the guarded members in bulk and make
 * sure that a guard for a missing member fails at once. The base URL is a local port, so nothing
 * here needs a running homeserver.
 */
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { ProductApi } from '../../api/ProductApi';
import { pause } from '../../base/promises';
import { ChatSession } from '../ChatSession';
import type { ChatLine, MemberEntry, RoomEntry } from '../records';
import { type ExternalRooms, idSalaExterna, networkShown, protegeSalasExternas } from './externalRooms';

const sala = idSalaExterna('rede', '#Sala');

let session: ChatSession;
beforeEach(() => {
  const creds = { baseUrl: 'http://localhost:1', userId: '@ana:x', accessToken: 'token', deviceId: 'A' };
  session = new ChatSession(creds);
});

it('answers for rooms of partner networks without the homeserver', async () => {
  expect(sala).toBe('irc:rede:#sala');
  expect(session.canEditChannel(sala)).toBe(false);
  expect(session.community(sala).forum.on).toBe(false);
  expect(session.memberName(sala, 'irc:rede:x:zed')).toBe('zed');
  // `toBe` compares identity: the stub has to hand out one and the same array, since screens
  // compare what they read that way.
  expect(session.roles(sala)).toBe(session.roles(sala));
  expect(await session.modes(sala)).toBe('');
  expect(await session.channelEvents(sala)).toEqual({ upcoming: [], past: [] });
  await expect(session.kick(sala, 'zed')).rejects.toThrow('Não disponível nesta rede.');
  await expect(session.openDm('irc:rede:zed')).rejects.toThrow('Não disponível nesta rede.');
});

it('leaves all other calls alone', async () => {
  // This id starts with "!", so the prefix check fails and the real member runs. The stub would
  // have taken the part after the last colon and answered '8448' instead of 'a'.
  expect(session.memberName('!irc:rede', '@a:b:8448')).toBe('a');
  await expect(session.kick('!irc:rede', '@zed:x')).rejects.not.toThrow('Não disponível nesta rede.');
  const posts: string[] = [];
  // The first argument here is a function, not a room id; the guard must let any non-string
  // through to the real member.
  session.onChannelPost((...post) => posts.push(...post));
  session.announceChannelPost('!a', 'post');
  expect(posts).toEqual(['!a', 'post']);
});

it('shows what the provider holds for as long as it is there', async () => {
  const calls: string[] = [];
  const told = new Set<() => void>();
  const rooms = [{ id: sala, lastTs: 1 }] as RoomEntry[];
  const provider: ExternalRooms = {
    summaries: () => [...rooms],
    timeline: () => [{ id: 'l1' }] as ChatLine[],
    members: () => [{ id: 'irc:rede:zed', power: 50 }] as MemberEntry[],
    submit: () => '',
    markRead: (id) => calls.push(`read ${id}`),
    close: (id) => calls.push(`close ${id}`),
    openDm: async (id) => (id === 'irc:rede:zed' ? id : undefined),
    subscribe: (listener) => {
      told.add(listener);
      return () => told.delete(listener);
    },
  };
  session.setSalasExternas(provider);
  expect(session.rooms()).toEqual(rooms);
  expect(session.timeline(sala)).toEqual([{ id: 'l1' }]);
  expect([session.members(sala).length, session.powerOf(sala, 'irc:rede:zed')]).toEqual([1, 50]);
  expect(await session.openDm('irc:rede:zed')).toBe('irc:rede:zed');
  await expect(session.openDm('irc:rede:eva')).rejects.toThrow('Conversas privadas não estão liberadas nesta rede.');
  await session.markRead(sala);
  await session.closeLeft(sala);
  await session.leaveRoom(sala);
  expect(calls).toEqual([`read ${sala}`, `close ${sala}`, `close ${sala}`]);

  rooms.push({ id: 'irc:rede:#nova', lastTs: 2 } as RoomEntry);
  // The provider's signal emits 'timeline' and 'state', which renew the memoized list. The new
  // room has `lastTs` 2 against 1 and so comes first.
  for (const listener of told) listener();
  expect(session.rooms().map(({ id }) => id)).toEqual(['irc:rede:#nova', sala]);
  // Taking the provider away also has to unsubscribe from it, which is why `told` ends up empty.
  session.setSalasExternas(null);
  expect([session.rooms(), session.room(sala), session.timeline(sala), told.size]).toEqual([[], undefined, [], 0]);
});

it('names the network where another one has a room of the same name', () => {
  const room = (partner: string, name: string) => ({ id: idSalaExterna(partner, name), partner }) as RoomEntry;
  const rooms = [room('sul', 'NickServ'), room('norte', 'nickserv'), room('sul', 'lia')];
  // Ids hold names in lower case, so 'NickServ' and 'nickserv' count as the same name and both
  // need their network; 'lia' exists once and gets none.
  expect(rooms.map((one) => networkShown(one, rooms))).toEqual(['sul', 'norte', undefined]);
});

it('answers every member that takes a room at once, without a request', async () => {
  const fetched = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('offline'));
  onTestFinished(() => fetched.mockRestore());
  // Set so that members that wait for the first sync go on at once and reach whatever they would
  // do next.
  session.prepared = true;
  session.product = new ProductApi('http://localhost:1', () => 'token');
  // The functions that guard a member take `...args`.
  const takesRoom = /^(async )?\w+ ?\((roomId\b|\.\.\.args)/;
  const members = Object.entries(Object.getOwnPropertyDescriptors(ChatSession.prototype)).filter(
    ([, { value }]) => typeof value === 'function' && takesRoom.test(String(value)),
  );
  // Keeps the test from passing on nothing: were the pattern to stop matching the members' source
  // text, `open` would be empty too.
  expect(members.length).toBeGreaterThan(150);
  const open: string[] = [];
  for (const [name, { value: member }] of members) {
    fetched.mockClear();
    const call = async () => member.call(session, sala, 'x', 'x', 'x');
    const answer = call().catch((error) => error);
    const result = await Promise.race([answer, pause(100).then(() => new TypeError('no answer'))]);
    // A refusal is a plain Error and counts as an answer. A TypeError means that the member failed
    // on the way, hit the mocked `fetch` or took over 100 ms; the call count also catches requests
    // whose errors were swallowed.
    if (result instanceof TypeError || fetched.mock.calls.length) open.push(name);
  }
  expect(open).toEqual([]);
});

it('refuses to start when a member that it guards is missing', () => {
  // The guard goes through its names in order, so an empty prototype fails on the first one.
  expect(() => protegeSalasExternas({})).toThrow('ChatSession.roomHideOffline não existe');
});
