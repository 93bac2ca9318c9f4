import { Hono } from 'hono';
import type { PartnerPrefs } from '../../../src/api/partnerNetworks';
import { record, texts } from '../../../src/base/json';
import { canalValido } from '../../../src/irc/codec';
import { canalPermitido, isActive, type PartnerNetwork } from '../../../src/irc/partnerNetwork';
import { saved } from '../../saved';
import type { Account, Product } from '../product';
import { body, type Env, Refusal } from '../request';

const NETWORKS_MAX = 50;
const CHANNELS_MAX = 200;
const PEOPLE_MAX = 1_000_000;

/** The partner networks as the staff list them, by id. */
export const networksOf = saved('partnerNetworks', (_: Product) => new Map<string, PartnerNetwork>());

const prefsOf = saved('partnerPrefs', (_: Account): PartnerPrefs => ({ ligada: false, canais: {} }));

/** Refused when the staff do not list it, or have switched it off. */
export function listedNetwork(product: Product, id: string): PartnerNetwork {
  const network = networksOf(product).get(id);
  if (!network || !isActive(network)) throw new Refusal(404, 'Esta rede não é parceira do Vorla.');
  return network;
}

/** Sanitizes the saved channels. Those of a network that is switched off stay, and return with it. */
const savedChannels = (sent: unknown): PartnerPrefs['canais'] =>
  Object.fromEntries(
    Object.entries(record(sent))
      .slice(0, NETWORKS_MAX)
      .map(([id, names]) => [id.slice(0, 100), texts(names).filter(canalValido).slice(0, CHANNELS_MAX)]),
  );

/** The list of partner networks, how full their channels are, and which of them each account keeps open. */
export const partnerNetworks = (product: Product): Hono<Env> =>
  new Hono<Env>()
    .get('/v1/irc/redes-parceiras', (c) => c.json({ redes: [...networksOf(product).values()].filter(isActive) }))
    .post('/v1/irc/redes-parceiras/:rede/canais/:canal/pessoas', async (c) => {
      const network = listedNetwork(product, c.req.param('rede'));
      const channel = c.req.param('canal').trim().toLowerCase();
      const { n } = await body(c);
      if (!canalPermitido(network, channel)) throw new Refusal(404, 'este canal não está autorizado nesta rede');
      if (typeof n !== 'number' || !Number.isInteger(n) || n < 0 || n > PEOPLE_MAX)
        throw new Refusal(400, 'número de pessoas inválido');
      // A client that has just joined reports 0 until the list of names has come.
      if (n) network.contagens = { ...network.contagens, [channel]: n };
      return c.json({});
    })
    .get('/v1/me/irc-parceiros', (c) => c.json(prefsOf(c.var.me)))
    .put('/v1/me/irc-parceiros', async (c) => {
      const { ligada, canais } = await body(c);
      return c.json(Object.assign(prefsOf(c.var.me), { ligada: ligada === true, canais: savedChannels(canais) }));
    });
