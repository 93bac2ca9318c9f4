/*
 * Keeps, for each channel, its links to channels of partner networks, and serves the routes that
 * read and change them. Each route first finds the channel and checks the caller's rights, then
 * works on the record that `linksOf` gives for it. New links pass through `addLink`, which takes
 * names and limits from the stored data and not from the request.
 */
import { Hono } from 'hono';
import { text } from '../../../src/base/json';
import {
  type ChannelLink,
  DEFAULT_LINK_LIMIT,
  isLinked,
  MODOS_VINCULO,
  MSG_SALA_CIFRADA,
  type PartnerLink,
  podeAdicionarVinculo,
  slugRede,
} from '../../../src/irc/channelLinks';
import { isActive, listedName } from '../../../src/irc/partnerNetwork';
import { saved } from '../../saved';
import { channelOf, refreshed, staffChannel } from '../channels/channelRooms';
import type { Channel, Product } from '../product';
import { body, type Env, levelIn, Refusal } from '../request';
import { listedNetwork, networksOf } from './partnerNetworks';

export const linksOf = saved(
  'partnerLinks',
  (_: Channel): ChannelLink => ({ vinculos: [], modo: 'hub_only', limite: DEFAULT_LINK_LIMIT, externos: [] }),
);

/**
 * Nothing is awaited between the checks and the push, so requests that arrive together can't both
 * take the last place or link the same channel twice. An `await` in here would break that.
 */
export function addLink(product: Product, channel: Channel, networkId: string, wanted: string): PartnerLink {
  const record = linksOf(channel);
  const network = listedNetwork(product, networkId);
  const { id, nome } = network;
  // The network's own spelling replaces the wanted one before the check for duplicates, so with
  // "#Um" listed, "#um" and "#UM" count as the same link.
  const canal = listedName(network, wanted);
  if (!canal) throw new Refusal(404, 'este canal não está autorizado nesta rede');
  if (isLinked(record, id, canal)) throw new Refusal(409, 'este vínculo já existe');
  if (!podeAdicionarVinculo(record)) throw new Refusal(409, `o canal já tem ${record.limite} vínculos`);
  // No bridge runs beside this server.
  const link = {
    id: crypto.randomUUID(),
    canal,
    rede: { id, nome, slug: slugRede(nome) },
    ativo: true,
    estado: 'parado',
  };
  record.vinculos.push(link);
  return link;
}

/** The channels of partner networks that a channel is linked to: its members read them, its operators change them. */
export function channelLinks(product: Product): Hono<Env> {
  // The state is worked out at each read on a copy. The stored link keeps its own, which shows
  // again once the network is active.
  const current = (link: PartnerLink): PartnerLink => {
    const network = networksOf(product).get(link.rede.id);
    return network && isActive(network) ? link : { ...link, estado: 'rede_inativa' };
  };

  return new Hono<Env>()
    .basePath('/v1/channels/:room/vinculo-irc')
    .get('/', async (c) => {
      const channel = channelOf(product, c.req.param('room'));
      // Called only for its refusal of people who may not read the channel; the level itself is
      // not used.
      await levelIn(product, c, channel.roomId);
      const record = linksOf(channel);
      return c.json({ ...record, vinculos: record.vinculos.map(current) });
    })
    .post('/', async (c) => {
      // The rights are checked first, then the channel is refreshed, since encryption may have
      // been switched on at the homeserver in the meantime.
      const channel = await refreshed(product, await staffChannel(product, c));
      if (channel.encrypted) throw new Refusal(409, MSG_SALA_CIFRADA, { code: 'ENCRYPTED_ROOM' });
      const { rede_id, canal } = await body(c);
      return c.json(addLink(product, channel, text(rede_id), text(canal)));
    })
    .put('/modo', async (c) => {
      const record = linksOf(await staffChannel(product, c));
      const { modo } = await body(c);
      // Only a value from the list is stored, never what was sent.
      const known = MODOS_VINCULO.find(({ valor }) => valor === modo);
      if (!known) throw new Refusal(400, 'modo desconhecido');
      record.modo = known.valor;
      return c.json({});
    })
    .delete('/:link', async (c) => {
      const record = linksOf(await staffChannel(product, c));
      // An unknown id leaves the list as it is and gets the same reply.
      record.vinculos = record.vinculos.filter(({ id }) => id !== c.req.param('link'));
      return c.json({});
    });
}
