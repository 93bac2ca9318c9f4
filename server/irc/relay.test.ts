import { once } from 'node:events';
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest';
import { WebSocket } from 'ws';
import { networksOf } from '../product/partners/partnerNetworks';
import { type RunningServers, startServers } from '../start';
import { person, productApi } from '../testing';
import { IrcNetwork } from './network';
import { listenIrc } from './server';
import { certificate, testNetwork } from './testing';

const [right, ofAnother, unknown] = [certificate(), certificate('DNS:outra.test'), certificate()];
let servers: RunningServers;

beforeAll(async () => {
  servers = await startServers({ relay: { ca: right.cert + ofAnother.cert } });
});
afterAll(() => servers.stop());

async function aged(years: number) {
  const who = await person(servers);
  const birth = new Date(Date.now() - (years + 0.5) * 365.25 * 86_400_000).toISOString().slice(0, 10);
  await productApi({ api: servers.url }, who).declareAge(birth);
  return who;
}

/**
 * Sends the first frame, and an early NICK without waiting for the answer. Returns the relay's answer, and the lines
 * that reached the network.
 */
async function knock(frame: object, tls = right, ativo = true) {
  const heard: string[] = [];
  const network = new IrcNetwork();
  vi.spyOn(network, 'connect').mockReturnValue({ say: (line) => heard.push(line), drop() {} });
  const { port, stop } = await listenIrc(network, 0, tls);
  onTestFinished(stop);
  networksOf(servers.product).set('teste', testNetwork(port, { ativo }));
  const socket = new WebSocket(`${servers.url.replace('http', 'ws')}/v1/irc/relay`);
  await once(socket, 'open');
  socket.send(JSON.stringify({ host: '127.0.0.1', porta: port, ...frame }));
  socket.send('NICK cedo\r\n');
  const [answer] = await once(socket, 'message');
  socket.send('QUIT\r\n');
  socket.close();
  return { answer: JSON.parse(answer), heard };
}

it('carries the last bytes of a browser that hangs up', async () => {
  const { answer, heard } = await knock({ token: (await aged(30)).accessToken, rede: 'teste' });
  expect(answer).toEqual({ aberto: true });
  await expect.poll(() => heard, { timeout: 30_000 }).toEqual(['QUIT']);
});

it.each([
  { who: 'no token', frame: { token: undefined }, refusal: /entre na sua conta/ },
  { who: 'a made-up token', frame: { token: 'x' }, refusal: /entre na sua conta/ },
  { who: 'a child', age: 11, refusal: /menores de 13/ },
  { who: 'a teenager without a guardian', age: 15, refusal: /responsável vinculado/ },
  { who: 'a host in place of a listed network', frame: { rede: 'outra' }, refusal: /não é parceira/ },
  { who: 'a network that is off', ativo: false, refusal: /não é parceira/ },
  { who: "another host's certificate", tls: ofAnother, refusal: /does not match/ },
  { who: 'a certificate that nobody vouches for', tls: unknown, refusal: /certificate/ },
])('refuses $who, and sends nothing', async ({ frame, age = 30, tls, ativo, refusal }) => {
  const { answer, heard } = await knock({ token: (await aged(age)).accessToken, rede: 'teste', ...frame }, tls, ativo);
  expect([answer, heard]).toEqual([{ erro: expect.stringMatching(refusal) }, []]);
});

it('is not there unless it is asked for', async () => {
  const plain = await startServers();
  onTestFinished(plain.stop);
  await expect(once(new WebSocket(`${plain.url.replace('http', 'ws')}/v1/irc/relay`), 'open')).rejects.toThrow('404');
});

it('counts people in listed channels only', async () => {
  networksOf(servers.product).set('teste', testNetwork(1));
  const api = productApi({ api: servers.url }, await aged(30));
  await api.ircPessoas('teste', '#Sala', 7);
  await api.ircPessoas('teste', '#sala', 0);
  await expect(api.ircPessoas('teste', '#fora', 1)).rejects.toThrow('não está autorizado');
  await expect(api.ircPessoas('teste', '#sala', -1)).rejects.toThrow('inválido');
  expect((await api.ircRedesParceiras())[0]!.contagens).toEqual({ '#sala': 7 });
});
