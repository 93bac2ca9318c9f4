import { FamilyApi } from '../../../src/api/family';
import { path } from '../../../src/api/operation';
import { DAY, HOUR } from '../../../src/base/calendar';
import type { StaffRole } from '../../../src/safety/staffRoles';
import { type RunningServers, startServers } from '../../start';
import { ask, person, productApi } from '../../testing';
import { staffOf } from './staff';

/** `api` is the address of the product API where it isn't the homeserver's. */
type Servers = Pick<RunningServers, 'url' | 'product'> & { api?: string };

export type Somebody = Awaited<ReturnType<typeof somebody>>;

/** A new account of that age, with its clients. `tries` gives the homeserver's refusal, or "ok". */
export async function somebody(
  { url, product, api: address = url }: Servers,
  name: string,
  age = 35,
  role?: StaffRole,
) {
  const who = await person({ url }, name);
  const api = productApi({ api: address }, who);
  await api.declareAge(`${new Date(product.clock.now()).getFullYear() - age}-01-01`);
  if (role) staffOf(product).set(who.userId, role);
  const tries = async (method: string, address: string, body: object = {}) =>
    String((await ask(who, method, address, body)).error ?? 'ok');
  return {
    ...who,
    api,
    family: new FamilyApi(address, () => who.accessToken),
    tries,
    joins: (room: string) => tries('POST', path`/join/${room}`),
    invites: (room: string, user_id: string) => tries('POST', path`/rooms/${room}/invite`, { user_id }),
    says: (room: string, type = 'm.room.message') =>
      tries('PUT', path`/rooms/${room}/send/${type}/${crypto.randomUUID()}`, { msgtype: 'm.text', body: 'oi' }),
  };
}

/** The words with which the product API refuses the work, or "ok". */
export const refusal = (work: Promise<unknown>) =>
  work.then(
    () => 'ok',
    ({ message }) => message,
  );

export async function linkUp(guardian: Somebody, dependent: Somebody): Promise<void> {
  const { code } = await guardian.family.createInvite();
  await dependent.family.redeem(code);
  await guardian.family.confirm(code);
}

/** A guardian and a linked account of 15. */
export async function linked(servers: Servers): Promise<[guardian: Somebody, dependent: Somebody]> {
  const pair = await Promise.all([somebody(servers, 'mae'), somebody(servers, 'teo', 15)]);
  await linkUp(...pair);
  return pair;
}

/** Servers at noon in São Paulo, with a guardian, her son of 15 and a stranger. */
export async function familyAtNoon() {
  const running = await startServers();
  const net = { ...running, api: running.url };
  await net.clock.advance(DAY - ((net.clock.now() - 15 * HOUR) % DAY));
  const [[mother, teo], rui] = await Promise.all([linked(net), somebody(net, 'rui')]);
  return { net, mother, teo, rui };
}

/** A room outside of channels that these people are in. */
export async function talkOf(first: Somebody, ...others: Somebody[]): Promise<string> {
  const { room_id } = await ask(first, 'POST', '/createRoom', { invite: others.map(({ userId }) => userId) });
  for (const other of others) await other.joins(String(room_id));
  return String(room_id);
}
