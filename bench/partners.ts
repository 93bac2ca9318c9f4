/*
 * Measures how the cost of an incoming line depends on the number of full channels. `receiving`
 * joins and fills the channels over a simulated wire once, and returns a function that times only
 * new lines in the first channel. `partners` divides the median time with twenty channels by that
 * with one, so a ratio near 1 means that the other channels cost next to nothing.
 */
import { providerOnAWire, REDE } from '../src/irc/testing';
import { ChatSession } from '../src/session/ChatSession';
import type { Figure } from './figure';
import { medians } from './medians';

const LINES = 500;
const PEOPLE = Array.from({ length: 50 }, (_, n) => `pessoa${n}`).join(' ');
const ROUNDS = 15;

/** Times lines that come into the first of so many full channels, each with the rooms and its timeline read again. */
function receiving(windows: number): () => Promise<number> {
  const canais = Array.from({ length: windows }, (_, n) => `#canal${n}`);
  const { provider, wire } = providerOnAWire({ redes: [{ ...REDE, canais }], reportaPessoas: async () => {} });
  const session = new ChatSession({ baseUrl: 'http://localhost:1', userId: '@ana:x', accessToken: '-', deviceId: 'A' });
  session.setSalasExternas(provider);
  // Opens each channel, though only the first one's id is kept for reading its timeline.
  const [open = ''] = canais.map((channel) => provider.abrirCanal(REDE.id, channel).id);
  const say = (channel: string) => wire.says(`:bia!u@h PRIVMSG ${channel} :mais uma linha de conversa`);
  wire.welcomes();
  for (const channel of canais) {
    wire.says(`:ana!u@h JOIN ${channel}`, `:s 353 ana = ${channel} :ana ${PEOPLE}`);
    for (let n = 0; n < LINES; n += 1) say(channel);
  }
  // Each call adds 500 lines to the first channel without repeating the setup above.
  return async () => {
    const start = performance.now();
    for (let n = 0; n < LINES; n += 1) {
      say(canais[0]!);
      session.rooms();
      session.timeline(open);
    }
    return performance.now() - start;
  };
}

export async function partners(): Promise<Figure[]> {
  const { one, twenty } = await medians(ROUNDS, { one: receiving(1), twenty: receiving(20) });
  return [['a line of a partner network, twenty full windows against one', twenty / one, 2]];
}
