import { Hono } from 'hono';
import { path } from '../../../src/api/operation';
import { MINUTE } from '../../../src/base/calendar';
import { list, record, text } from '../../../src/base/json';
import { keptWith } from '../../../src/base/keptWith';
import { asChanserv, channelNamed, channelState, peopleIn } from '../channels/channelRooms';
import type { Account, Product } from '../product';
import type { Env } from '../request';
import { audit, requireStaff } from './staff';

const EVENTS = 200;
const FILTER = JSON.stringify({ types: ['m.room.message', 'm.room.member', 'm.room.topic'] });
/** After a longer pause, watching goes into the audit log again. */
const PAUSE_MS = 10 * MINUTE;

/** Channel to the time at which this member of the staff last watched it. */
const lastLooksOf = keptWith((_: Account) => new Map<string, number>());

/** Shows the staff a channel through the channel service, which is in every one already. */
export const watch = (product: Product): Hono<Env> =>
  new Hono<Env>().get('/v1/oper/rooms/:room/watch', async (c) => {
    const by = c.var.me.userId;
    requireStaff(product, by, 'invisivel');
    const { roomId, name } = channelNamed(product, c.req.param('room'));
    // A poll needs no entry of its own in the audit log, but only if it continues watching that has one.
    const [looks, now] = [lastLooksOf(c.var.me), product.clock.now()];
    const goesOn = c.req.query('poll') && now - (looks.get(roomId) ?? 0) < PAUSE_MS;
    if (!goesOn) audit(product, by, 'assistir-invisivel', `#${name}`, roomId);
    looks.set(roomId, now);
    const [{ chunk }, members, { alias }, { topic }] = await Promise.all([
      asChanserv(product, 'GET', path`/rooms/${roomId}/messages?dir=b&limit=${EVENTS}&filter=${FILTER}`),
      peopleIn(product, roomId),
      channelState(product, roomId, 'm.room.canonical_alias'),
      channelState(product, roomId, 'm.room.topic'),
    ]);
    const events = list(chunk)
      .map(record)
      .map(({ event_id, type, sender, state_key, origin_server_ts, content, unsigned }) => ({
        event_id,
        type,
        sender,
        state_key,
        origin_server_ts,
        content,
        unsigned,
      }));
    return c.json({ room_id: roomId, room: { canonical_alias: text(alias), topic: text(topic) }, members, events });
  });
