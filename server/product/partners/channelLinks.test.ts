/*
 * Tests the links between channels and partner networks, and the app passwords, through the API of
 * running servers. `linkable` builds a new channel and a new network at each call, so the tests
 * can share the servers without seeing each other's links. Refusals are mostly compared as status
 * numbers, which `statusOf` makes out of calls that succeed or fail.
 */
import { inspect } from 'node:util';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { path } from '../../../src/api/operation';
import type { PartnerNetwork } from '../../../src/irc/partnerNetwork';
import { type RunningServers, startServers } from '../../start';
import { ask, channel, otherDevice } from '../../testing';
import { somebody } from '../safety/testing';
import { networksOf } from './partnerNetworks';

let net: RunningServers;
beforeAll(async () => {
  net = await startServers({ log: () => {} });
});
afterAll(() => net.stop());

const statusOf = (work: Promise<unknown>) =>
  work.then(
    () => 200,
    ({ status }) => status,
  );

/**
 * Ana owns the channel, Rui is a member and Zeca stays outside. The network is put straight into
 * the server's map, with only the fields that these tests need. It lists five channels, one more
 * than a channel may link to.
 */
async function linkable() {
  const [ana, rui, zeca] = await Promise.all([somebody(net, 'ana'), somebody(net, 'rui'), somebody(net, 'zeca')]);
  const { roomId } = await channel({ api: net.url, url: net.url }, ana, { registered: true });
  await ask(rui, 'POST', path`/join/${roomId}`, {});
  const network = { id: crypto.randomUUID(), nome: 'Rede Águia', canais: ['#Um', '#b', '#c', '#d', '#e'] };
  networksOf(net.product).set(network.id, network as unknown as PartnerNetwork);
  const link = (canal: string, by = ana) => by.api.vinculoIrcCriar(roomId, { rede_id: network.id, canal });
  return { ana, rui, zeca, roomId, network, link };
}

it('lets members read the links, and operators change them', async () => {
  const { ana, rui, zeca, roomId, network, link } = await linkable();
  const { id } = await link('#um');
  for (const other of [rui, zeca]) {
    const changes = [
      link('#b', other),
      other.api.vinculoIrcModo(roomId, 'all_authorized'),
      other.api.vinculoIrcRemover(roomId, id),
    ];
    expect(await Promise.all(changes.map(statusOf))).toEqual([403, 403, 403]);
  }
  expect(await statusOf(zeca.api.vinculoIrc(roomId))).toBe(403);
  expect(await statusOf(ana.api.vinculoIrcModo(roomId, 'todos' as 'hub_only'))).toBe(400);
  // The link was asked for as "#um" but has the network's own spelling. The mode is still the
  // first one, so none of the refused changes was saved.
  expect(await rui.api.vinculoIrc(roomId)).toMatchObject({
    modo: 'hub_only',
    vinculos: [{ id, canal: '#Um', rede: { slug: 'rede-aguia' }, estado: 'parado' }],
  });

  // The map holds this same object, so the change switches the network off for the server. The old
  // link stays and only its state differs.
  Object.assign(network, { ativo: false });
  expect(await rui.api.vinculoIrc(roomId)).toMatchObject({ vinculos: [{ estado: 'rede_inativa' }] });
  expect(await statusOf(link('#b'))).toBe(404);
});

it('links listed channels only, none twice, four at most, and no encrypted channel', async () => {
  const { ana, roomId, link } = await linkable();
  // Requests sent together may finish in any order, so the statuses are sorted.
  const together = async (...names: string[]) => (await Promise.all(names.map((name) => statusOf(link(name))))).sort();
  // "#um" and "#UM" are one listed channel: whichever comes second gets 409. "#fora" is not
  // listed.
  expect(await together('#um', '#UM', '#fora')).toEqual([200, 404, 409]);
  // With the link made above, three more fill the four places, and one of these requests is
  // refused.
  expect(await together('#b', '#c', '#d', '#e')).toEqual([200, 200, 200, 409]);
  await ask(ana, 'PUT', path`/rooms/${roomId}/state/m.room.encryption/`, { algorithm: 'm.megolm.v1.aes-sha2' });
  // The channel is full already and would answer 409 anyway, so only the code shows that
  // encryption was the reason.
  await expect(link('#e')).rejects.toMatchObject({ code: 'ENCRYPTED_ROOM' });
});

it("keeps ten app passwords for their owner, none in the clear, and none as the account's", async () => {
  const [ana, rui] = await Promise.all([somebody(net, 'ana'), somebody(net, 'rui')]);
  expect(await statusOf(ana.api.createAppPassword('a'.repeat(41)))).toBe(400);
  const made = await Promise.all(Array.from({ length: 10 }, () => ana.api.createAppPassword('Notebook', 'irssi')));
  expect(new Set(made.map(({ password }) => password)).size).toBe(10);
  // The ten above fill the limit, so the eleventh is refused.
  expect(await statusOf(ana.api.createAppPassword('Mais uma'))).toBe(409);

  const { id, password = '' } = made[0]!;
  // Without a depth limit, `inspect` shows nested objects too, so a password kept deep inside the
  // account would be found.
  expect(inspect(net.product.account(ana.userId), { depth: null })).not.toContain(password);
  expect(JSON.stringify(await ana.api.appPasswords())).not.toMatch(/"password"|sha256/);
  // An app password must not work for logging in to the account itself.
  expect((await otherDevice({ ...ana, password })).accessToken).toBeUndefined();

  expect((await rui.api.appPasswords()).passwords).toEqual([]);
  // To anyone but its owner the password doesn't exist. Ana's removal below then leaves nine of
  // ten.
  expect(await statusOf(rui.api.revokeAppPassword(id))).toBe(404);
  await ana.api.revokeAppPassword(id);
  expect((await ana.api.appPasswords()).passwords).toHaveLength(9);
});
