import type { NewChannel } from '../src/api/channels';
import { ProductApi } from '../src/api/ProductApi';
import { type Json, record } from '../src/base/json';
import type { Credentials } from '../src/session/records';
import type { Clock } from './clock';
import { startHomeserver } from './homeserver/testing';
import type { MediaServer } from './media/server';
import type { Product } from './product/product';
import { LOCAL_SERVICE_PASSWORD } from './product/services';
import { startProduct, startServers } from './start';

export interface TestHomeserver {
  url: string;
  stop(): Promise<void>;
}

/** The homeserver that tests talk to: the one that HOMESERVER names, else a new one in this process. */
export async function homeserver(): Promise<TestHomeserver> {
  const given = process.env.HOMESERVER;
  return given ? { url: given, stop: async () => {} } : startHomeserver();
}

export interface TestServers extends TestHomeserver {
  /** The address of the product API. */
  api: string;
  /** What the product API keeps. */
  product: Product;
  media: MediaServer;
  /** The clock of both servers; beside an external homeserver, of the product API alone. */
  clock: Clock;
  /** What would have gone out by e-mail or SMS. */
  sent: string[];
}

/** The homeserver of `homeserver()` with the product API beside it. */
export async function servers(): Promise<TestServers> {
  const sent: string[] = [];
  const log = (line: string) => void sent.push(line);
  const given = process.env.HOMESERVER;
  if (!given) {
    const running = await startServers({ log });
    return { ...running, api: running.url, sent };
  }
  const running = await startProduct({ homeserver: given, servicePassword: LOCAL_SERVICE_PASSWORD, log });
  return { ...running, url: given, api: running.url, sent };
}

/** Requests `path`, which begins after "/_matrix/client/v3", as that person; returns the response, errors included. */
export async function ask(
  { baseUrl, accessToken }: Person,
  method: string,
  path: string,
  body?: object,
): Promise<Json> {
  const answer = await fetch(`${baseUrl}/_matrix/client/v3${path}`, {
    method,
    headers: { authorization: `Bearer ${accessToken}` },
    body: body && JSON.stringify(body),
  });
  return record(await answer.json());
}

/** The product API as that person's app calls it. */
export const productApi = (
  { api }: Pick<TestServers, 'api'>,
  { accessToken }: Pick<Person, 'accessToken'>,
): ProductApi => new ProductApi(api, () => accessToken);

/** Creates a channel and joins it: as its operator, or, when it is `registered`, as its founder. */
export async function channel(
  servers: Pick<TestServers, 'api' | 'url'>,
  person: Person,
  { registered = false, ...fields }: Partial<NewChannel> & { registered?: boolean } = {},
): Promise<{ roomId: string; name: string }> {
  const api = productApi(servers, person);
  const name = fields.alias ?? `canal-${unique()}`;
  const { room_id: roomId = '' } = await api.createChannel({
    alias: name,
    topic: '',
    entry_mode: 'open',
    min_age: 13,
    listed: true,
    ...fields,
  });
  const joined = await fetch(`${servers.url}/_matrix/client/v3/join/${encodeURIComponent(roomId)}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${person.accessToken}` },
    body: '{}',
  });
  if (!joined.ok) throw new Error(`${person.userId} can't join ${name}: ${await joined.text()}`);
  if (registered) await api.registerChannel(roomId);
  return { roomId, name };
}

export type Person = Credentials & { password: string };

let count = 0;

const unique = () => {
  count += 1;
  return `${Date.now().toString(36)}${process.pid.toString(36)}${count.toString(36)}`;
};

/** Registers a new account with a unique name that begins with `name`. */
export async function person({ url }: Pick<TestHomeserver, 'url'>, name = 'ana'): Promise<Person> {
  const password = 'segredo de teste';
  const username = `${name}-${unique()}`;
  const answer = await fetch(`${url}/_matrix/client/v3/register`, {
    method: 'POST',
    body: JSON.stringify({ username, password, auth: { type: 'm.login.dummy' } }),
  });
  const { user_id, access_token, device_id, error } = (await answer.json()) as Record<string, string>;
  if (!user_id || !access_token || !device_id) throw new Error(`no account for ${username}: ${error}`);
  return { baseUrl: url, userId: user_id, accessToken: access_token, deviceId: device_id, password };
}

/** Signs the same person in on one more device. */
export async function otherDevice(who: Person): Promise<Person> {
  const answer = await fetch(`${who.baseUrl}/_matrix/client/v3/login`, {
    method: 'POST',
    body: JSON.stringify({
      type: 'm.login.password',
      identifier: { type: 'm.id.user', user: who.userId },
      password: who.password,
    }),
  });
  const { access_token: accessToken, device_id: deviceId } = (await answer.json()) as Record<string, string>;
  return { ...who, accessToken: accessToken!, deviceId: deviceId! };
}
