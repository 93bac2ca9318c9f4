/*
 * Drives the partner-network service end to end, against a product server with a relay, an IRC
 * server and plain IRC clients that listen in, with the device's store replaced by a map. `ana`
 * prepares an account with accepted rules; a test then switches the area on and checks the chat
 * session, the channels saved on the account, or what another client hears. The servers are shared
 * between tests, while the store and the relay address are reset before each one. A test that
 * stops the IRC server must therefore bring it back on the same port.
 */
import { afterAll, beforeAll, beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import type { IrcServer } from '../../../server/irc/server';
import { certificate, findInspircd, plainClient, startIrc, testNetwork } from '../../../server/irc/testing';
import { familiesOf } from '../../../server/product/family/family';
import { link } from '../../../server/product/family/links';
import { networksOf } from '../../../server/product/partners/partnerNetworks';
import { impose } from '../../../server/product/safety/sanctions';
import { type RunningServers, startServers } from '../../../server/start';
import { person, productApi } from '../../../server/testing';
import { familyLockOf } from '../../safety/services/familyApi';
import { ChatSession } from '../../session/ChatSession';
import { localpart } from '../../text/nick';
import { ServicoOutrasRedes } from './ServicoOutrasRedes';

/**
 * The middle part is the id under which the network is registered in `beforeAll`; the two must
 * match.
 */
const SALA = 'irc:teste:#sala';
const OUTRA = 'irc:teste:#outra';
const tls = certificate();
const device = new Map<string, string>();
let servers: RunningServers;
let irc: IrcServer;

// Vitest hoists this call above the imports, so the factory may touch `device` only inside the
// functions, which run after the map exists.
vi.mock('../../platform/secureStore', () => ({
  secureStore: {
    get: async (key: string) => device.get(key) ?? null,
    set: async (key: string, value: string) => void device.set(key, value),
    remove: async (key: string) => void device.delete(key),
  },
}));

beforeAll(async () => {
  [servers, irc] = await Promise.all([startServers({ relay: { ca: tls.cert } }), startIrc(tls)]);
  // Registered after the start, because the port is known only then.
  networksOf(servers.product).set('teste', testNetwork(irc.port));
}, 180_000);
afterAll(() => Promise.all([servers.stop(), irc.stop()]));
beforeEach(() => {
  device.clear();
  vi.stubEnv('EXPO_PUBLIC_IRC_RELAY', servers.url);
});

const soon = <T>(read: () => T) => expect.poll(read, { timeout: 30_000 });

/** Somebody whose rules are accepted, on a device where the area is still off. */
async function ana(channels: string[] = [], born = 1990) {
  const who = await person(servers);
  const api = productApi({ api: servers.url }, who);
  await api.declareAge(`${born}-01-01`);
  // Stored before the service starts, so a test begins with channels that a careless save could
  // overwrite.
  await api.ircParceirosSalvar({ ligada: false, canais: { teste: channels } });
  const [session, service] = [new ChatSession(who), new ServicoOutrasRedes()];
  onTestFinished(() => service.encerra());
  await service.inicia(session, api);
  // `ligar` refuses until the rules are accepted, and `inicia` resets the state for a new session,
  // so this comes second.
  await service.aceitaRegras();
  // Reads through an API object of its own, so a spy on `api` cannot change the answer.
  const saved = async () => (await productApi({ api: servers.url }, who).ircParceirosPrefs()).canais.teste;
  return { api, session, service, saved, nick: localpart(who.userId) };
}

async function other(nick: string, channel: string) {
  const client = await plainClient(irc.port, nick, channel);
  onTestFinished(client.end);
  return client;
}

it('has no such area in a browser without a relay', async () => {
  vi.stubEnv('EXPO_PUBLIC_IRC_RELAY', '');
  const { service } = await ana();
  expect([service.estado.disponivel, await service.ligar()]).toEqual([false, 'Indisponível neste aparelho.']);
});

it("saves nothing over the account's channels until they were read", async () => {
  const { api, service, session, saved } = await ana(['#sala']);
  const read = vi.spyOn(api, 'ircParceirosPrefs').mockRejectedValue(new Error('fora do ar'));
  await service.ligar();
  // One read is made while connecting, the other by the save that follows; when that one fails
  // too, the save ends before it writes.
  await soon(() => read.mock.calls.length).toBe(2);
  read.mockRestore();
  // Opening a channel triggers a new save, which now reads `#sala` from the account and merges it
  // with `#outra`.
  service.estado.provedor!.abrirCanal('teste', '#outra');
  await soon(saved).toEqual(['#outra', '#sala']);
  await soon(() => session.room(SALA)).toBeDefined();
});

it('keeps them also when the networks could not be loaded', async () => {
  const { api, service, saved } = await ana(['#sala']);
  vi.spyOn(api, 'ircRedesParceiras').mockRejectedValue(new Error('fora do ar'));
  expect(await service.ligar()).toMatch(/^Não foi possível carregar/);
  // With no provider, the save writes back the channels it has just read, together with the new
  // switch.
  await soon(async () => (await api.ircParceirosPrefs()).ligada).toBe(true);
  expect(await saved()).toEqual(['#sala']);
});

// The two failures recover differently: without an age the account is blocked and `reavalia`
// starts over, without networks it only connects again.
it.each(['myAge', 'ircRedesParceiras'] as const)('makes up for a start at which %s failed', async (asked) => {
  const { api, service, session } = await ana();
  await service.ligar();
  vi.spyOn(api, asked).mockRejectedValueOnce(new Error('fora do ar'));
  await service.inicia(session, api);
  expect(session.externas).toBeNull();
  await service.reavalia();
  expect(session.externas).not.toBeNull();
});

it('takes a teenager off the networks when the link with the guardian has ended', async () => {
  const { product } = servers;
  // Born on 1 January, so the age is 15 all year: in 2030 the birth date is 2015-01-01.
  const { service, session, nick } = await ana(['#sala'], new Date().getFullYear() - 15);
  const mother = await ana();
  link(product, product.account(mother.session.userId), product.account(session.userId));
  const zed = await other('zed', '#sala');
  // The first start came before the link and was refused; `ligar` would return that refusal until
  // access is asked again.
  await service.reavalia();
  await service.ligar();
  await zed.hears(new RegExp(`^:${nick}!.* JOIN`));
  familiesOf(product).delete(session.userId);
  // The message gives the supervision something to upload. The upload is refused, access is asked
  // again, and the restart closes the connection.
  zed.send('PRIVMSG #sala :oi');
  await zed.hears(new RegExp(`^:${nick}!.* QUIT`));
  await soon(() => service.estado).toMatchObject({ ligado: false, supervisionada: false, provedor: null });
});

it('sends nothing of somebody silenced or resting, also while the product API is away', async () => {
  const { product } = servers;
  const { api, service, session, nick } = await ana(['#sala']);
  const eva = await other('eva', '#sala');
  await service.ligar();
  await eva.hears(new RegExp(`^:${nick}!.* JOIN`));
  // Imposed after joining, so the refusal has to come from the check at sending, not from the
  // start.
  const silence = impose(product, product.account(session.userId), 'silenciar', 'x');
  const refused = { error: expect.stringMatching(/^Você está silenciado pela equipe/) };
  for (const line of ['oi', '/me acena', '/msg eva oi', '/topic oi', '/part oi', '/topic\noi'])
    expect(await session.submit(SALA, line), line).toEqual(refused);
  // The notices cannot be read this once, yet the user must still see the silence as the reason.
  vi.spyOn(api, 'myNotices').mockRejectedValueOnce(new Error('fetch failed'));
  expect(await session.submit(SALA, 'oi')).toEqual(refused);
  expect(await session.submit(SALA, '/names')).toEqual({});
  silence.lifted = true;
  // The silence is lifted first, so this refusal can come only from the family's lock.
  familyLockOf(session).set({ reason: 'rest' });
  expect(await session.submit(SALA, 'oi')).toEqual({ error: 'Horário de descanso.' });
  familyLockOf(session).set(undefined);
  await Promise.all(['um', 'dois'].map((line) => session.submit(SALA, line)));
  await eva.hears(/PRIVMSG #sala :?dois/);
  // Also shows that the refused lines left no text in the timeline, and that two messages sent at
  // once keep their order.
  expect(session.timeline(SALA).flatMap(({ kind, body }) => (kind === 'text' ? body : []))).toEqual(['um', 'dois']);
});

it('ends with one provider at most, for the newest account, whatever overlaps', async () => {
  const [first, second] = [await ana(), await ana()];
  const { service } = first;
  await Promise.all([service.ligar(), service.desligar()]);
  expect([service.estado.ligado, service.estado.provedor]).toEqual([false, null]);
  await service.ligar();
  // `inicia` reads the switch after its request to the server, so it finds the "off" stored
  // meanwhile.
  await Promise.all([service.inicia(first.session, first.api), service.desligar()]);
  expect(service.estado.ligado).toBe(false);
  // Spied on from here, so the earlier removals of rooms are not counted. The second `ligar` finds
  // a provider in place and stops.
  const handed = vi.spyOn(first.session, 'setSalasExternas');
  await Promise.all([service.ligar(), service.ligar()]);
  expect(handed).toHaveBeenCalledOnce();
  // Each start replaces the account object, so the first one gives up after its next `await` and
  // only the last hands over rooms.
  await Promise.all([
    service.inicia(first.session, first.api),
    service.encerra(),
    service.inicia(second.session, second.api),
  ]);
  expect([first.session.externas, !!second.session.externas]).toEqual([null, true]);
  expect(second.session.externas).toBe(service.estado.provedor);
});

it('comes back by itself after the network died', async () => {
  const { service, session, nick } = await ana(['#sala']);
  await service.ligar();
  await soon(() => session.members(SALA).length).toBe(1);
  await irc.stop();
  await soon(() => session.submit(SALA, '/names')).toEqual({ error: 'Ainda não conectado.' });
  // The same port, because the network stays registered with it; reassigned so that `afterAll`
  // stops the server that is running.
  irc = await startIrc(tls, irc.port);
  const bia = await other('bia', '#sala');
  // Seeing bia proves that the channel was joined again, so the message below can reach her.
  await soon(() => session.members(SALA).map(({ name }) => name)).toContain('bia');
  await session.submit(SALA, 'voltei');
  await bia.hears(new RegExp(`^:${nick}!.* :voltei$`));
});

// Needs a real IRC server: our own knows no KICK.
it.runIf(findInspircd())('shows a kick, and the refusal of a message after it', async () => {
  // Eva joins first: whoever opens a channel becomes its operator, which KICK requires.
  const eva = await other('eva', '#outra');
  const { service, session, nick } = await ana(['#outra']);
  await service.ligar();
  await soon(() => session.members(OUTRA).length).toBe(2);
  eva.send(`KICK #outra ${nick}`);
  const bodies = () => session.timeline(OUTRA).map(({ body }) => body);
  await soon(() => bodies().at(-1)).toBe('foi tirado do canal por eva.');
  // The message is shown first, and the network's refusal follows as a line of its own.
  await session.submit(OUTRA, 'ainda aqui?');
  await soon(() => bodies().slice(-2)).toEqual(['ainda aqui?', expect.stringMatching(/^Você não está mais em #outra/)]);
});
