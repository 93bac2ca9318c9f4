/*
 * Answers the routes that create, register, find and describe channels, reading from and writing
 * to the shared `product.channels` map. The searching, news and discovery routes pass channels
 * through `refreshed` before using their fields, while covers and featured answer from what is
 * already held. Creation runs its checks first, then tries `leftEmpty` before `createChannel`.
 * Online reports are stored on the channel and later served by discovery, which drops the count
 * once the report is too old. The last two routes keep the caller's own forum marks on `me`.
 */
import { Hono } from 'hono';
import type { ChannelListing } from '../../../src/api/channels';
import { DAY } from '../../../src/base/calendar';
import { number, oneOf, shortText, text } from '../../../src/base/json';
import { finds } from '../../../src/base/strings';
import { ONLINE_REPORT_EVERY_MS } from '../../../src/channels/discovery';
import { MIN_AGE_CHOICES } from '../../../src/channels/settings';
import type { ModeChange } from '../../../src/text/modeTable';
import { normalizeChannel } from '../../../src/text/nick';
import { voiceCounts } from '../calls/calls';
import { founding, HELP_CHANNEL, refuseHeld } from '../family/gate';
import type { Channel, Product } from '../product';
import { body, type Env, levelIn, Refusal } from '../request';
import { requireStaff } from '../safety/staff';
import { notAdmitted } from './admission';
import { placeOf } from './cep';
import {
  type ChannelFields,
  channelOf,
  createChannel,
  inTurn,
  leftEmpty,
  peopleIn,
  refreshed,
  registerChannel,
  staffChannel,
} from './channelRooms';

const NEW_FOR_MS = 14 * DAY;
/** A count of people online is stale after this time: an app that has the channel open reports it more often. */
const ONLINE_FOR_MS = 2 * ONLINE_REPORT_EVERY_MS;

const listing = ({ roomId, name, topic, entryMode, minAge, listed }: Channel): ChannelListing => ({
  room_id: roomId,
  alias: name,
  topic,
  entry_mode: entryMode,
  min_age: minAge,
  listed,
  status: 'ready',
});

/** Creating and finding channels, and what the product knows of them beside their rooms. */
export function channels(product: Product): Hono<Env> {
  const find = (room: string) => channelOf(product, room);
  // Takes a comma-separated list of room ids. Unknown ids vanish because `flatMap` flattens the
  // empty array, while an id given twice stays twice until `Object.fromEntries` merges it.
  const asked = (rooms = '') => rooms.split(',').flatMap((room) => product.channels.get(room) ?? []);
  // One refresh that rejects makes the whole list reject, since they run under a single
  // `Promise.all`.
  const current = (found: Channel[]) => Promise.all(found.map((channel) => refreshed(product, channel)));
  // The filter comes after the refresh, so it judges `listed` as it stands afterwards.
  const listed = async () => (await current([...product.channels.values()])).filter((channel) => channel.listed);

  return new Hono<Env>()
    .get('/v1/channels', async (c) => {
      const found = (await listed()).filter(({ name, topic }) => finds(c.req.query('q') ?? '', name, topic));
      return c.json({ channels: found.map(listing) });
    })
    .post('/v1/channels', async (c) => {
      const { me } = c.var;
      const fields = await body(c);
      const name = normalizeChannel(text(fields.alias));
      if (!name) throw new Refusal(400, 'Nome: 3 a 40 letras minúsculas, números ou hífen.');
      if (name === HELP_CHANNEL) requireStaff(product, me.userId, 'canais');
      const minAge = number(fields.min_age, 13);
      // Only an exact match with an offered choice passes; a number between two choices is
      // refused, not rounded.
      if (!MIN_AGE_CHOICES.some(({ v }) => v === minAge)) throw new Refusal(400, 'idade mínima inválida');
      // The founder is tested against the age limit of a channel that does not exist yet, so
      // nobody founds one they could not enter.
      const tooYoung = notAdmitted(product, me.userId, { min_age: minAge });
      if (tooYoung) throw new Refusal(403, `${tooYoung}: você não poderia entrar nele`);
      refuseHeld(founding(product, me.userId));
      // Only a literal `false` unlists the channel: a missing field or the string "false" leaves
      // it listed.
      const wanted: ChannelFields = {
        name,
        topic: shortText(fields.topic, 500),
        entryMode: oneOf(['invite'], fields.entry_mode, 'open'),
        minAge,
        listed: fields.listed !== false,
      };
      // Only a literal `true` adds a change. With both options set the list is +m, -t; with
      // neither it is empty.
      const modes: ModeChange[] = [];
      if (fields.moderated === true) modes.push({ sign: '+', mode: 'm' });
      if (fields.open_topic === true) modes.push({ sign: '-', mode: 't' });
      // `createChannel` runs only when `leftEmpty` yields nothing, and both get the same fields
      // and modes.
      const { roomId } =
        (await leftEmpty(product, me, wanted, modes)) ?? (await createChannel(product, me, wanted, modes));
      return c.json({ room_id: roomId });
    })
    .post('/v1/channels/:room/register', async (c) => {
      const channel = await staffChannel(product, c);
      await inTurn(channel, () => registerChannel(product, c.var.me, channel));
      return c.json({ registered: true });
    })

    .get('/v1/channels/discovery', async (c) => {
      const inVoice = await voiceCounts(product);
      // `online` counts only while the last report is younger than `ONLINE_FOR_MS`; after that it
      // is undefined and so absent from the JSON, while `peak_online` remains. An empty
      // `officialLanguage` falls through to `language`.
      const records = (await current(asked(c.req.query('rooms')))).map((channel) => [
        channel.roomId,
        {
          city: channel.city,
          state: channel.state,
          language: channel.officialLanguage || channel.language,
          created_at: channel.createdAt,
          last_active_at: channel.lastActiveAt,
          peak_online: channel.peakOnline,
          online: channel.lastActiveAt > product.clock.now() - ONLINE_FOR_MS ? channel.online : undefined,
          in_voice: inVoice(channel.roomId),
          has_key: channel.hasKey,
          min_age: channel.minAge,
          featured: product.featured.includes(channel.roomId),
        },
      ]);
      return c.json({ channels: Object.fromEntries(records) });
    })
    .get('/v1/channels/news', async (c) => {
      // The bound is strict: a channel made exactly 14 days ago is no longer news.
      const made = (await listed()).filter(({ createdAt }) => createdAt > product.clock.now() - NEW_FOR_MS);
      return c.json({ rooms: made.toSorted((a, b) => b.createdAt - a.createdAt).map(({ roomId }) => roomId) });
    })
    .get('/v1/channels/featured', (c) => c.json({ rooms: product.featured }))
    .get('/v1/channels/covers', (c) => {
      // An empty cover counts as none, so such a channel is left out of the answer.
      const covers = asked(c.req.query('rooms')).filter(({ cover }) => cover);
      return c.json({ covers: Object.fromEntries(covers.map(({ roomId, cover }) => [roomId, cover])) });
    })
    .put('/v1/channels/:room/cover', async (c) => {
      const channel = await staffChannel(product, c);
      channel.cover = text((await body(c)).mxc);
      return c.json({});
    })
    .put('/v1/channels/:room/location', async (c) => {
      const channel = await staffChannel(product, c);
      const { cep, language } = await body(c);
      channel.language = shortText(language, 2);
      // Without a `cep` both fields are cleared, so a channel does not keep its former place.
      Object.assign(channel, cep ? placeOf(text(cep)) : { city: '', state: '' });
      return c.json({});
    })
    .get('/v1/cep/:cep', (c) => c.json(placeOf(c.req.param('cep'))))
    .put('/v1/channels/:room/access', async (c) => {
      await refreshed(product, await staffChannel(product, c));
      return c.json({});
    })
    .post('/v1/channels/:room/online', async (c) => {
      const channel = find(c.req.param('room'));
      await levelIn(product, c, channel.roomId);
      // Fractions are cut and negatives raised to zero: 7.9 becomes 7 and -3 becomes 0.
      const told = Math.max(0, Math.floor(number((await body(c)).online)));
      // A report cannot exceed the people in the room: 50 told with 12 present stores 12. The
      // newest report replaces the last one; they are not added up.
      channel.online = Math.min(told, (await peopleIn(product, channel.roomId)).length);
      // Uses the capped count, so an inflated report cannot raise the peak beyond the room's size.
      channel.peakOnline = Math.max(channel.peakOnline, channel.online);
      channel.lastActiveAt = product.clock.now();
      return c.json({});
    })

    .get('/v1/me/forum-visto', (c) =>
      c.json({ items: c.var.me.forumSeen.filter(({ room }) => room === c.req.query('room')) }),
    )
    .put('/v1/me/forum-visto', async (c) => {
      const { me } = c.var;
      const request = await body(c);
      const mark = { room: text(request.room), topic: text(request.topic) || undefined, at: number(request.at) };
      // A mark replaces the earlier one for the same room and topic and moves to the end. A mark
      // without a topic has `undefined` there, so it replaces only the other topicless mark of
      // that room.
      me.forumSeen = [...me.forumSeen.filter(({ room, topic }) => room !== mark.room || topic !== mark.topic), mark];
      return c.json(mark);
    });
}
