import { MINUTE } from '../../src/base/calendar';
import { CHAVE_EXTERNO } from '../../src/irc/channelLinks';
import { roomOf, sendEvent } from '../homeserver/events';
import { createAccount } from '../homeserver/identity';
import { changeMembership } from '../homeserver/rooms';
import { channelOf } from '../product/channels/channelRooms';
import { addLink, linksOf } from '../product/partners/channelLinks';
import { type Demo, makeChannel } from './rooms';
import type { DemoChannel } from './talks';

const CHANNEL: DemoChannel = {
  name: 'rabiscos',
  topic: 'Um desenho por dia, junto com o pessoal da Vizinha',
  staff: '~marina @rafael +nina',
  talk: `
marina: liguei o canal ao #desenho da Vizinha
nina: oba, mais gente pra trocar figurinha
rafael: oi, vizinhos! 👋`,
};

/** "nina" is the nick of a local account too. */
const BRIDGED = [
  ['mari_art', 'oi, Vorla! o tema da semana é plantas'],
  ['nina', 'olha, tem outra nina aí'],
  ['nanquim', 'já comecei uma samambaia, folha por folha'],
] as const;

/** Joins the bridge's account to a room, and returns a function that relays a partner network's message through it. */
export function addBridge({ hs }: Pick<Demo, 'hs'>, roomId: string) {
  const account = createAccount(hs, 'vorlabridge');
  changeMembership(hs, roomOf(hs, roomId), account.userId, account.userId, 'join');
  return (author: { rede: string; rede_nome: string; nick: string }, body: string) =>
    sendEvent(hs, {
      account,
      roomId,
      type: 'm.room.message',
      content: { msgtype: 'm.text', body, [CHAVE_EXTERNO]: author },
    });
}

/** A channel that is linked to the partner network, as a bridge would have left it. */
export async function demoLinks(demo: Demo): Promise<void> {
  const { product } = demo;
  const { roomId } = await makeChannel(demo, CHANNEL, [], product.clock.now() - 3 * MINUTE);
  const channel = channelOf(product, roomId);
  const { slug = '', nome } = addLink(product, channel, 'vizinha', '#desenho').rede;
  const say = addBridge(demo, roomId);
  for (const [nick, body] of BRIDGED) say({ rede: slug, rede_nome: nome, nick }, body);
  linksOf(channel).externos = BRIDGED.map(([nick]) => ({ rede: slug, nick }));
}
