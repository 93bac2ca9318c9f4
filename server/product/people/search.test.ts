/*
 * Checks post search through the API of running servers: which posts a reader gets back, in which
 * order, and how often an account may ask. Both tests share the servers started in `beforeAll`.
 * Searches go through `found`, which reduces the answer to the bodies so that a plain list can be
 * compared.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { type RunningServers, startServers } from '../../start';
import { channel } from '../../testing';
import { channelState, setChannelState } from '../channels/channelRooms';
import { type Somebody, somebody } from '../safety/testing';

let net: RunningServers;
beforeAll(async () => {
  net = await startServers({ log: () => {} });
});
afterAll(() => net.stop());

const found = async ({ api }: Somebody, query: string) => (await api.searchPosts(query)).map(({ body }) => body);

it('finds only what listed, open channels show to everybody and the reader may see', async () => {
  // Bia's 14 keeps her below the `min_age` of the adult channel.
  const [ana, rui, bia] = await Promise.all([somebody(net, 'ana'), somebody(net, 'rui'), somebody(net, 'bia', 14)]);
  const publish = async (place: string, fields: Parameters<typeof channel>[2], settings = {}) => {
    const { roomId } = await channel({ api: net.url, url: net.url }, ana, { registered: true, ...fields });
    const before = await channelState(net.product, roomId, CHANNEL_EVENT);
    // The old state is spread first, so that a setting under test is added without losing what the
    // channel was registered with.
    await setChannelState(net.product, roomId, CHANNEL_EVENT, { ...before, ...settings });
    return ana.api.createPost({ kind: 'status', body: `Pão ${place}`, room_id: roomId });
  };
  const open = await publish('aberto', {});
  await publish('adulto', { min_age: 18 });
  await publish('oculto', { listed: false });
  await publish('por convite', { entry_mode: 'invite' });
  await publish('dos membros', {}, { posts: { privacy: { status: 'members' } } });
  await ana.api.createPost({ kind: 'status', body: 'Pão do perfil', audience: 'public' });
  await ana.api.createPost({ kind: 'status', body: 'Pão de resposta', parent_id: open.id });

  // Case, accent and a leading # make no difference, and the newest post comes first.
  for (const adult of [ana, rui]) expect(await found(adult, '#pAO')).toEqual(['Pão adulto', 'Pão aberto']);
  expect(await found(bia, 'pão')).toEqual(['Pão aberto']);
  // A single letter is too short to search for, though each body contains it.
  expect(await found(rui, 'p')).toEqual([]);
  await rui.api.registrarBloqueio(ana.userId, 'spam');
  expect(await found(rui, 'pão')).toEqual([]);
});

it('lets somebody search thirty times a minute', async () => {
  const ana = await somebody(net, 'ana');
  await Promise.all(Array.from({ length: 30 }, () => found(ana, 'nada')));
  await expect(found(ana, 'nada')).rejects.toMatchObject({ status: 429 });
  // Times exactly a minute old already leave the window.
  await net.clock.advance(60_000);
  expect(await found(ana, 'nada')).toEqual([]);
});
