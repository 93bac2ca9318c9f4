/*
 * Adds two channels that are there to be found by searching. Each is built by makeChannel without
 * visitors, its talk ending a day ago, and gets its special settings afterwards through `add`,
 * which merges fields into the state it has just read.
 */
import { path } from '../../src/api/operation';
import { DAY } from '../../src/base/calendar';
import { CHANNEL_EVENT } from '../../src/session/eventTypes';
import { channelKeyProof } from '../../src/text/digest';
import { MODES_EVENT } from '../../src/text/modesState';
import { asChanserv, channelState, setChannelState } from '../product/channels/channelRooms';
import { type Demo, makeChannel } from './rooms';
import type { DemoChannel } from './talks';

const BY_PASSWORD: DemoChannel = {
  name: 'xadrez',
  topic: 'Partidas de quinta. A senha é ruylopez',
  staff: '~leo @caio',
  talk: `
leo: quinta tem torneio relâmpago, 5 minutos pra cada lado
caio: dessa vez eu não entrego a dama`,
};

const BY_REQUEST: DemoChannel = {
  name: 'vinhos',
  topic: 'Uma garrafa por mês',
  staff: '~rafael @duda',
  entryMode: 'invite',
  talk: `
rafael: a garrafa do mês é um tinto da Serra Gaúcha
duda: eu levo o queijo 🧀`,
};

/** Channels that marina finds and is not in: one asks for a password, and one for a request that rafael answers. */
export async function demoSearch(demo: Demo): Promise<void> {
  const { product } = demo;
  const make = async (channel: DemoChannel) => (await makeChannel(demo, channel, [], product.clock.now() - DAY)).roomId;
  const add = async (room: string, type: string, fields: object) =>
    setChannelState(product, room, type, { ...(await channelState(product, room, type)), ...fields });

  const locked = await make(BY_PASSWORD);
  // The proof is made from the room id, so the room has to exist first. The password must stay the
  // same as the one in the channel's topic.
  await add(locked, MODES_EVENT, { key: channelKeyProof(locked, 'ruylopez') });

  const closed = await make(BY_REQUEST);
  await add(closed, CHANNEL_EVENT, { min_age: 18, language: 'pt-BR' });
  // makeChannel doesn't list a channel that has an entry mode, so this one is put in the directory
  // by a call of its own.
  await asChanserv(product, 'PUT', path`/directory/list/room/${closed}`, { visibility: 'public' });
}
