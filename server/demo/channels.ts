/*
 * Creates two channels that marina runs, and fills the settings of the first: cover, place, bans,
 * an agent, a webhook and an invite link. The second can be entered by invitation only and has two
 * requests waiting. Both are made by the same helper, which returns the product's own channel
 * object for the later calls to work on.
 */
import { HOUR } from '../../src/base/calendar';
import { blankAgent } from '../../src/channels/agentForm';
import { CHANNEL_EVENT } from '../../src/session/eventTypes';
import { MODES_EVENT } from '../../src/text/modesState';
import { addAgent } from '../product/channels/agents';
import { placeOf } from '../product/channels/cep';
import { channelOf, channelState, setChannelState } from '../product/channels/channelRooms';
import { addInvite } from '../product/channels/inviteLinks';
import { askToJoin } from '../product/channels/joinRequests';
import { addWebhook, publish } from '../product/channels/webhooks';
import { type Demo, makeChannel } from './rooms';
import type { DemoChannel } from './talks';

/** Code of an invite link to marina's channel that never expires. */
export const DEMO_INVITE = 'VemPedalar';

const OPEN: DemoChannel = {
  name: 'pedal',
  topic: 'Quem pedala em Curitiba: rotas, oficina e o passeio de domingo',
  staff: '~marina &leo @gabi %pedro +yara',
  talk: `
marina: domingo saímos às 7h da Praça do Japão
leo: quantos km dessa vez?
marina: uns 35, com parada no Barigui [🚲3]
gabi: levo câmara reserva pra quem precisar
yara: primeira vez com vocês, vou no meu ritmo
pedro: ninguém fica pra trás 🙂`,
};

const CLOSED: DemoChannel = {
  name: 'pedal-equipe',
  topic: 'Quem organiza os passeios',
  staff: '~marina @leo',
  talk: `
leo: fechei a rota de domingo
marina: ótimo, eu aviso o pessoal`,
};

/** The channels that marina runs: an open one with all that its settings can do, and one that people ask to enter. */
export async function demoChannels(demo: Demo): Promise<void> {
  const { product, pictures } = demo;
  const make = async (channel: DemoChannel, hoursAgo: number) => {
    // Without visitors, unlike the channels of the main seed, so nobody is passed in beyond those
    // in the channel's own data.
    const { roomId } = await makeChannel(demo, channel, [], product.clock.now() - hoursAgo * HOUR);
    return channelOf(product, roomId);
  };

  const open = await make(OPEN, 6);
  const cover = pictures.get('praia') ?? '';
  // The cover is put on the product's channel object here and into the room's state below, so both
  // have to be given the same value.
  Object.assign(open, { cover, language: 'pt' }, placeOf('80240000'));
  const settings = await channelState(product, open.roomId, CHANNEL_EVENT);
  // Keeps the settings that the channel already has and changes just these two.
  await setChannelState(product, open.roomId, CHANNEL_EVENT, { ...settings, cover, timezone: 'America/Sao_Paulo' });
  // The name `promotora` would fall under `*promo*`, which is what the exception is there to show.
  await setChannelState(product, open.roomId, MODES_EVENT, { bans: ['*spam*', '*promo*'], excepts: ['promotora'] });
  await addAgent(product, open, {
    ...blankAgent(),
    name: 'Sentinela',
    api_key: crypto.randomUUID(),
    instructions: 'Apague propaganda e responda dúvidas sobre os passeios.',
  });
  // The new webhook's secret is used at once to post a message through it.
  await publish(product, addWebhook(product, open, 'Previsão').secret, 'Domingo: sol, 14 a 23 °C, vento fraco.');
  // The code is fixed instead of random, so that the start script can print the link.
  addInvite(product, open, product.userId('marina'), {}, DEMO_INVITE);

  const closed = await make({ ...CLOSED, entryMode: 'invite' }, 9);
  // One request comes with a message and the next with none, so that both cases can be seen.
  askToJoin(product, closed, product.userId('gabi'), 'Posso ajudar com a oficina!');
  askToJoin(product, closed, product.userId('pedro'), '');
}
