import { Hono } from 'hono';
import { path } from '../../../src/api/operation';
import { list, number, record, text, texts } from '../../../src/base/json';
import { welcomeModeOf, welcomePreview } from '../../../src/channels/welcome';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { localpart } from '../../../src/text/nick';
import { saved } from '../../saved';
import type { Channel, Product } from '../product';
import { body, type Env, levelIn } from '../request';
import { asChanserv, channelOf, channelState } from './channelRooms';

/** User id to the join event that they were last greeted for. */
const greetedOf = saved('greeted', (_: Channel) => new Map<string, string>());

/** The id of somebody's join event; empty once a change of name or avatar has replaced it. */
async function joinOf(product: Product, room: string, userId: string): Promise<string> {
  const { chunk } = await asChanserv(product, 'GET', path`/rooms/${room}/members?membership=join`);
  const id = text(record(list(chunk).find((member) => record(member).state_key === userId)).event_id);
  // Not every homeserver sends `prev_content` in the list of members.
  const { event } = await asChanserv(product, 'GET', path`/rooms/${room}/context/${id}?limit=0`);
  return record(record(record(event).unsigned).prev_content).membership === 'join' ? '' : id;
}

/** What people get on joining a channel: its rules and its greeting. */
export function channelEntry(product: Product): Hono<Env> {
  const find = (room: string) => channelOf(product, room);
  const rulesOf = async (room: string) => record((await channelState(product, room, CHANNEL_EVENT)).rules);

  return new Hono<Env>()
    .get('/v1/channels/:room/rules/preview', async (c) => {
      const { items, version, welcome, show_on_join } = await rulesOf(c.req.param('room'));
      return c.json({ items, version, welcome, show_on_join });
    })
    .get('/v1/channels/:room/rules/accepted', (c) =>
      c.json({ version: product.channels.get(c.req.param('room'))?.accepted.get(c.var.me.userId) ?? 0 }),
    )
    .post('/v1/channels/:room/rules/accept', async (c) => {
      const version = number((await body(c)).version);
      find(c.req.param('room')).accepted.set(c.var.me.userId, version);
      return c.json({ version });
    })
    .post('/v1/channels/:room/greet', async (c) => {
      const room = c.req.param('room');
      await levelIn(product, c, room);
      const { welcome_mode, welcome, welcome_messages } = await rulesOf(room);
      const nick = localpart(c.var.me.userId);
      const greeting = welcomePreview(welcomeModeOf(welcome_mode), text(welcome), texts(welcome_messages), nick);
      if (!greeting) return c.json({});
      // Deduplicated by the join event, since each of the person's devices asks for the greeting.
      const join = await joinOf(product, room, c.var.me.userId);
      const greeted = greetedOf(find(room));
      if (!join || greeted.get(c.var.me.userId) === join) return c.json({});
      greeted.set(c.var.me.userId, join);
      const message = { msgtype: 'm.text', body: greeting };
      await asChanserv(product, 'PUT', path`/rooms/${room}/send/m.room.message/${crypto.randomUUID()}`, message);
      return c.json({});
    });
}
