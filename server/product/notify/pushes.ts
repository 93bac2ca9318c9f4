import { Hono } from 'hono';
import type { PushDevice } from '../../../src/api/inbox';
import { path } from '../../../src/api/operation';
import { ignore } from '../../../src/base/ignore';
import { type Json, list, number, record, text } from '../../../src/base/json';
import { shorten } from '../../../src/base/strings';
import type { InboxNotice } from '../../../src/notify/inboxItems';
import { PUSH_PRODUCT_TYPES } from '../../../src/notify/push';
import { nickOf } from '../../../src/text/nick';
import type { Account, Product } from '../product';
import { body, type Env, Refusal } from '../request';

/** The push gateway, to which homeservers post notifications; the Matrix standard fixes the path. */
export const PUSH_GATEWAY = '/_matrix/push/v1/notify';

const deviceOf = ({ app_id, pushkey }: Json): PushDevice => ({ app_id: text(app_id), pushkey: text(pushkey) });

const isSame = (one: PushDevice, other: PushDevice) => one.pushkey === other.pushkey && one.app_id === other.app_id;

function forget(account: Account, device: PushDevice): void {
  account.pushDevices = account.pushDevices.filter((one) => !isSame(one, device));
}

/** Sends a push; false when the push service says that the push key is no longer valid. */
async function deliver(product: Product, owner: Account, device: PushDevice, data: Json): Promise<boolean> {
  const isGone = (await product.push(device, data)) === 'gone';
  if (isGone) forget(owner, device);
  return !isGone;
}

function pushTo(product: Product, account: Account, data: Json): void {
  for (const device of account.pushDevices) ignore(deliver(product, account, device, data));
}

/** Puts a notice into somebody's inbox, unless it is there already, and tells their phones. */
export function tell(product: Product, account: Account, notice: InboxNotice): void {
  if (account.notices.some(({ id }) => id === notice.id)) return;
  account.notices.unshift(notice);
  const { id, app_name, title, body: said = '', room_id, event_id } = notice;
  // Push services take a few kilobytes at most.
  const words = { title: shorten(app_name ? `${app_name}: ${title}` : title, 120), body: shorten(said, 240) };
  pushTo(product, account, { type: PUSH_PRODUCT_TYPES.app, content: { notice_id: id, ...words, room_id, event_id } });
}

/** Takes a notice out of all inboxes, once what it asks for was done. */
export function takeBack(product: Product, noticeId: string): void {
  for (const account of product.accounts.values())
    account.notices = account.notices.filter(({ id }) => id !== noticeId);
}

export async function pushFriendRequest(product: Product, from: string, to: Account): Promise<void> {
  if (!to.pushDevices.length) return;
  const asking = product.matrix(product.services.chanserv.token, 'GET', path`/profile/${from}`);
  const name = nickOf(from, text(record(await asking.catch(() => null)).displayname));
  pushTo(product, to, { type: PUSH_PRODUCT_TYPES.friend, sender: from, content: { user_id: from, name } });
}

/** Anybody who knows a push key can post here, so only ids are passed on: the phone asks its homeserver for more. */
export function pushGateway(product: Product): Hono {
  return new Hono().post(PUSH_GATEWAY, async (c) => {
    const { event_id, room_id, counts, devices } = record((await body(c)).notification);
    const data = { event_id: text(event_id), room_id: text(room_id), unread: number(record(counts).unread) };
    const rejected: string[] = [];
    for (const device of list(devices).map(record).map(deviceOf)) {
      const owner = [...product.accounts.values()].find(({ pushDevices }) =>
        pushDevices.some((one) => isSame(one, device)),
      );
      if (!owner || !(await deliver(product, owner, device, data))) rejected.push(device.pushkey);
    }
    return c.json({ rejected });
  });
}

/** Registers and removes the phones that get push messages. */
export function pushDevices(product: Product): Hono<Env> {
  return new Hono<Env>()
    .get('/v1/push/config', (c) => c.json({ gateway_url: new URL(PUSH_GATEWAY, c.req.url).href }))
    .on(['PUT', 'DELETE'], '/v1/push/devices', async (c) => {
      const { me } = c.var;
      const device = deviceOf(await body(c));
      if (!device.app_id || !device.pushkey) throw new Refusal(400, 'diga qual aparelho');
      const isTaken = c.req.method === 'PUT';
      // A key belongs to whoever registered it last.
      for (const account of isTaken ? product.accounts.values() : [me]) forget(account, device);
      if (isTaken) me.pushDevices.push(device);
      return c.json({});
    });
}
