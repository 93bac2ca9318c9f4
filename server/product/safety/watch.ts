import { Hono } from 'hono';
import { path } from '../../../src/api/operation';
import { list, record, text } from '../../../src/base/json';
import { asChanserv, channelNamed, channelState, peopleIn } from '../channelRooms';
import type { Product } from '../product';
import type { Env } from '../request';
import { audit, requireStaff, staffAuditOf } from './staff';

const EVENTS = 200;
const FILTER = JSON.stringify({ types: ['m.room.message', 'm.room.member', 'm.room.topic'] });
const WATCHED = 'assistir-invisivel';

/** Shows the staff a channel through the channel service, which is in every one already. */
export const watch = (product: Product): Hono<Env> =>
  new Hono<Env>().get('/v1/oper/rooms/:room/watch', async (c) => {
    const by = c.var.me.userId;
    requireStaff(product, by, 'invisivel');
    const { roomId, name } = channelNamed(product, c.req.param('room'));
    // A poll goes on with a look that is on record; it is no way around the record.
    const goesOn =
      c.req.query('poll') &&
      staffAuditOf(product).findLast(
        ({ actor, action, detail }) => actor === by && action === WATCHED && detail === roomId,
      );
    if (!goesOn) audit(product, by, WATCHED, `#${name}`, roomId);
    const [{ chunk }, members, { alias }, { topic }] = await Promise.all([
      asChanserv(product, 'GET', path`/rooms/${roomId}/messages?dir=b&limit=${EVENTS}&filter=${FILTER}`),
      peopleIn(product, roomId),
      channelState(product, roomId, 'm.room.canonical_alias'),
      channelState(product, roomId, 'm.room.topic'),
    ]);
    const events = list(chunk)
      .map(record)
      .map(({ event_id, type, sender, state_key, origin_server_ts, content }) => ({
        event_id,
        type,
        sender,
        state_key,
        origin_server_ts,
        content,
      }));
    return c.json({ room_id: roomId, room: { canonical_alias: text(alias), topic: text(topic) }, members, events });
  });
