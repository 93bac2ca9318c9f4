import { connect, isIP, type Socket } from 'node:net';
import { connect as connectTls } from 'node:tls';
import { type WebSocket, WebSocketServer } from 'ws';
import { parseJson, record, text } from '../../src/base/json';
import { acessoIrcExterno } from '../../src/irc/access';
import { normalizaHost } from '../../src/irc/codec';
import type { PartnerNetwork } from '../../src/irc/partnerNetwork';
import type { Upgrade } from '../listen';
import { ageOf } from '../product/account/age';
import { supervised } from '../product/family/family';
import { listedNetwork } from '../product/partners/partnerNetworks';
import type { Product } from '../product/product';
import { Refusal } from '../product/request';

export interface RelayOptions {
  /** The certificates to trust, in place of the system's. */
  ca?: string;
}

/** Timeout for the first frame and the connection to the network together. */
const OPENING_MS = 20_000;
/** Grace period for a network to close its connection after the browser has. */
const GOODBYE_MS = 5000;
const FRAME_MAX = 16_384;

/** Authorizes the first frame: returns the network that it names, if its sender may connect there. */
async function admit(product: Product, frame: string): Promise<PartnerNetwork> {
  const { token, rede } = record(parseJson(frame));
  const owner = text(token) && (await product.matrix(text(token), 'GET', '/account/whoami').catch(() => null));
  if (!owner) throw new Refusal(401, 'entre na sua conta');
  const me = product.account(text(owner.user_id));
  const policy = { menoresHabilitado: true, vinculado: !!supervised(product, me.userId) };
  const { ok, motivo } = acessoIrcExterno(ageOf(me, product.clock.now()).band, policy);
  if (!ok) throw new Refusal(403, motivo);
  return listedNetwork(product, text(rede));
}

function dial({ porta: port, tls, ...network }: PartnerNetwork, { ca }: RelayOptions, onOpen: () => void): Socket {
  const host = normalizaHost(network.host);
  if (!tls) return connect({ host, port }, onOpen);
  return connectTls({ host, port, ca, servername: isIP(host) ? undefined : host }, onOpen);
}

function carry(product: Product, options: RelayOptions, browser: WebSocket): void {
  const refuse = (erro: string) => {
    browser.send(JSON.stringify({ erro }));
    browser.close();
  };
  const late = setTimeout(refuse, OPENING_MS, 'a rede não respondeu');
  browser.on('error', () => browser.terminate()).on('close', () => clearTimeout(late));
  browser.once('message', async (first) => {
    const listed = await admit(product, String(first)).catch((error: Error) => refuse(error.message));
    if (!listed || browser.readyState !== browser.OPEN) return;
    const network = dial(listed, options, () => {
      clearTimeout(late);
      browser.send(JSON.stringify({ aberto: true }));
      browser.on('message', (bytes: Buffer) => {
        if (network.writable && !network.write(bytes)) browser.pause();
      });
    });
    // Back-pressure: each side is paused while the other can't keep up, so that no buffer grows here.
    network.on('drain', () => browser.resume());
    network.on('data', (bytes) => {
      network.pause();
      browser.send(bytes, () => network.resume());
    });
    network.on('error', ({ message }) => refuse(message));
    network.on('close', () => {
      browser.resume();
      browser.close();
    });
    browser.on('close', () => {
      network.end();
      setTimeout(() => network.destroy(), GOODBYE_MS).unref();
    });
  });
}

/**
 * A WebSocket-to-TCP proxy: carries a browser's bytes to a partner network and back, without reading them. The first
 * frame is `{ token, rede }`, which names a listed network, never a host. The relay answers `{ aberto }` or `{ erro }`.
 */
export function ircRelay(product: Product, options: RelayOptions): Record<string, Upgrade> {
  const sockets = new WebSocketServer({ noServer: true, maxPayload: FRAME_MAX });
  return {
    '/v1/irc/relay': (...request) => sockets.handleUpgrade(...request, (browser) => carry(product, options, browser)),
  };
}
