/*
 * Hosts a small IRC network on the local machine, peopled by bots, and registers it with the
 * product as a partner network. Each resident gets one connection, whose incoming lines are
 * parsed, filtered and answered after a short delay. The delays are timers on the product's clock,
 * not real timeouts, so replies come when that clock runs them. The channels are populated before
 * the server starts to listen, and the network is listed once its port is known.
 */
import { nickDoPrefixo, parseIrcLine, textoSemCores } from '../../src/irc/codec';
import { isChannel } from '../../src/irc/partnerNetwork';
import type { Timer } from '../clock';
import { IrcNetwork } from '../irc/network';
import { listenIrc } from '../irc/server';
import { networksOf } from '../product/partners/partnerNetworks';
import type { Product } from '../product/product';
import { answerTo, THINKING_MS } from './friends';

/** The first of a channel's people is its operator, and the one who answers there. */
const CHANNELS = [
  { name: '#anime', topic: 'Temporada nova no ar · \x02sem spoiler\x02', people: ['kaori', 'tetsu', 'Yuki', 'ronin'] },
  { name: '#desenho', topic: 'Tema da semana: \x0303plantas\x03', people: ['mari_art', 'nanquim', 'kaori'] },
];

/**
 * A set, because kaori lives in two channels but must connect once.
 */
const RESIDENTS = new Set(CHANNELS.flatMap(({ people }) => people));

/** Connects a bot that greets and answers in the channels it hosts, and answers private messages. */
function moveIn(network: IrcNetwork, nick: string, later: (act: () => void) => void): (line: string) => void {
  // The name is lowercased to match the list, so channel names there must be in lower case. Kaori
  // is in both channels but hosts #anime alone, which keeps a message from getting two answers.
  const hosts = (name: string) => CHANNELS.some((one) => one.name === name.toLowerCase() && one.people[0] === nick);
  let heard = 0;
  const { say } = network.connect((line) => {
    const { prefix = '', command, params: [target = '', text = ''] = [] } = parseIrcLine(line) ?? {};
    const from = nickDoPrefixo(prefix);
    // Ignoring residents keeps the bots from answering one another without end, and from greeting
    // each other as they move in. Private messages pass, as their target is a nick and not a
    // channel.
    if (RESIDENTS.has(from) || (isChannel(target) && !hosts(target))) return;
    if (command === 'JOIN') later(() => say(`PRIVMSG ${target} :oi, ${from}! fica à vontade`));
    if (command !== 'PRIVMSG') return;
    heard += 1;
    const answer = answerTo(textoSemCores(text), heard);
    later(() => say(`PRIVMSG ${isChannel(target) ? target : from} :${answer}`));
  });
  say(`NICK ${nick}`);
  say(`USER ${nick} 0 * :${nick}`);
  return say;
}

/** Runs the demo's partner network on this computer and lists it, until the returned function is called. */
export async function openNeighbours(product: Product): Promise<() => Promise<void>> {
  const network = new IrcNetwork();
  const answers = new Set<Timer>();
  // The clock gets a new array at each request, so timers can leave the set while it goes through
  // them.
  product.clock.timers(() => [...answers]);
  const later = (act: () => void) => {
    // Deleting comes first and reports whether the timer was still there, so the act happens at
    // most once.
    const timer = { at: product.clock.now() + THINKING_MS, run: () => answers.delete(timer) && act() };
    answers.add(timer);
  };
  const voices = new Map([...RESIDENTS].map((nick) => [nick, moveIn(network, nick, later)]));
  for (const { name, topic, people } of CHANNELS) {
    // The operator is first in the list and so joins first, before setting the topic below.
    for (const nick of people) voices.get(nick)!(`JOIN ${name}`);
    voices.get(people[0]!)!(`TOPIC ${name} :${topic}`);
  }

  const { port, stop } = await listenIrc(network);
  networksOf(product).set('vizinha', {
    id: 'vizinha',
    nome: 'Vizinha',
    host: '127.0.0.1',
    porta: port,
    tls: false,
    canais: CHANNELS.map(({ name }) => name),
    permitePv: true,
    bloquearJanelaAoConectar: false,
    bloquearJanelaAoEntrar: false,
    contagens: Object.fromEntries(CHANNELS.map(({ name, people }) => [name, people.length])),
  });
  return stop;
}
