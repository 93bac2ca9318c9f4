import { isDeepStrictEqual } from 'node:util';
import type { Context } from 'hono';
import { path } from '../../../src/api/operation';
import { type Json, number, record, text } from '../../../src/base/json';
import { keptWith } from '../../../src/base/keptWith';
import { queue } from '../../../src/base/promises';
import { CHANNEL_EVENT, GLOBAL_EVENT } from '../../../src/session/eventTypes';
import { OPERATOR, OWNER_POWER } from '../../../src/text/levels';
import { applyPowerModes, MODES_EVENT } from '../../../src/text/modesState';
import type { ModeChange } from '../../../src/text/modeTable';
import { normalizeChannel } from '../../../src/text/nick';
import { MatrixRefusal } from '../matrix';
import { type Account, blankChannel, type Channel, type Product } from '../product';
import { type Env, isNo, levelIn, Refusal } from '../request';
import { isService } from '../services';

/** Above every founder, so that the network keeps hold of its channels. */
const NETWORK = 200;

/** Power levels for the state events that plain operators may not write. */
const EVENT_LEVELS = {
  'm.room.power_levels': OWNER_POWER,
  'm.room.history_visibility': 100,
  'm.room.encryption': 100,
  'm.room.server_acl': NETWORK,
  'm.room.tombstone': NETWORK,
  [GLOBAL_EVENT]: NETWORK,
};

export type ChannelFields = Pick<Channel, 'name' | 'topic' | 'entryMode' | 'minAge' | 'listed'>;

export function channelOf({ channels }: Product, room: string): Channel {
  const channel = channels.get(room);
  if (!channel) throw new Refusal(404, 'canal desconhecido');
  return channel;
}

/** The channel that a room id or a typed name means. */
export function channelNamed(product: Product, typed: string): Channel {
  const name = normalizeChannel(typed);
  return [...product.channels.values()].find((channel) => channel.name === name) ?? channelOf(product, typed.trim());
}

/** The channel that the address names, for its operators only. */
export async function staffChannel(product: Product, c: Context<Env>): Promise<Channel> {
  const channel = channelOf(product, c.req.param('room') ?? '');
  await levelIn(product, c, channel.roomId, OPERATOR);
  return channel;
}

/** Asks the homeserver as the network's channel service. */
export const asChanserv = ({ matrix, services }: Product, method: string, address: string, content?: Json) =>
  matrix(services.chanserv.token, method, address, content);

/** Reads a refusal as an empty record. */
export const nothingIfRefused = (error: unknown): Json => {
  if (isNo(error)) return {};
  throw error;
};

/** One state event of the room as the channel service sees it; empty where there is none, or the service is not in. */
export const channelState = (product: Product, room: string, type: string, key = ''): Promise<Json> =>
  asChanserv(product, 'GET', path`/rooms/${room}/state/${type}/${key}`).catch(nothingIfRefused);

/** Who is in a channel, without the network's own accounts. */
export async function peopleIn(product: Product, room: string): Promise<string[]> {
  const { joined } = await asChanserv(product, 'GET', path`/rooms/${room}/joined_members`);
  return Object.keys(record(joined)).filter((id) => !isService(product, id));
}

/**
 * Refreshes the product's copy of the channel from the room's state, which clients change directly. What can't be read
 * counts as closed.
 */
export async function refreshed(product: Product, channel: Channel): Promise<Channel> {
  const state = (type: string) => channelState(product, channel.roomId, type);
  const [{ topic }, settings, modes, { join_rule }, encryption, { visibility }] = await Promise.all([
    state('m.room.topic'),
    state(CHANNEL_EVENT),
    state(MODES_EVENT),
    state('m.room.join_rules'),
    state('m.room.encryption'),
    asChanserv(product, 'GET', path`/directory/list/room/${channel.roomId}`).catch(nothingIfRefused),
  ]);
  return Object.assign(channel, {
    topic: text(topic),
    minAge: number(settings.min_age),
    officialLanguage: text(settings.language).slice(0, 2),
    entryMode: join_rule === 'public' && !modes.invite_only ? 'open' : 'invite',
    hasKey: !!modes.key,
    encrypted: 'algorithm' in encryption,
    listed: visibility === 'public',
  } satisfies Partial<Channel>);
}

/** Refuses an encrypted channel to a feature that reads or writes plain text; `what` names it. */
export async function refuseEncrypted(product: Product, channel: Channel, what: string): Promise<void> {
  if ((await refreshed(product, channel)).encrypted) throw new Refusal(403, `canal cifrado não aceita ${what}`);
}

export const setChannelState = (product: Product, room: string, type: string, content: Json) =>
  asChanserv(product, 'PUT', path`/rooms/${room}/state/${type}/`, content);

const turnsOf = keptWith((_: Channel) => queue());

/** A mutex for read-modify-write on a channel's state: changes that go through it don't overwrite each other. */
export const inTurn = <T>(channel: Channel, change: () => Promise<T>): Promise<T> => turnsOf(channel)(change);

/** `modes` are +m and -t, which nobody could set afterwards until the channel has a founder. */
const firstLevels = ({ services }: Product, { userId }: Account, modes: ModeChange[]) =>
  applyPowerModes(
    { users: { [services.chanserv.userId]: NETWORK, [userId]: OPERATOR }, events: EVENT_LEVELS },
    modes,
    (id) => id,
  );

/** Makes the channel's room. Whoever asks becomes its operator; it has no founder until somebody registers it. */
export async function createChannel(
  product: Product,
  operator: Account,
  fields: ChannelFields,
  modes: ModeChange[] = [],
): Promise<Channel> {
  const { name, topic, entryMode, minAge, listed } = fields;
  const invited = entryMode === 'invite';
  const created = await asChanserv(product, 'POST', '/createRoom', {
    room_version: '11',
    preset: invited ? 'private_chat' : 'public_chat',
    visibility: listed ? 'public' : 'private',
    room_alias_name: name,
    topic,
    invite: invited ? [operator.userId] : [],
    initial_state: [{ type: CHANNEL_EVENT, state_key: '', content: { registered: false, min_age: minAge } }],
    power_level_content_override: firstLevels(product, operator, modes),
  }).catch((error) => {
    if (error instanceof MatrixRefusal && error.errcode === 'M_ROOM_IN_USE')
      throw new Refusal(409, 'Já existe um canal com esse nome.');
    throw error;
  });
  const now = product.clock.now();
  const channel: Channel = {
    ...blankChannel(),
    ...fields,
    roomId: text(created.room_id),
    createdAt: now,
    lastActiveAt: now,
  };
  product.channels.set(channel.roomId, channel);
  return channel;
}

/** Makes creation idempotent: finds the same channel of the same person, who never joined as the response was lost. */
export async function leftEmpty(product: Product, operator: Account, fields: ChannelFields, modes: ModeChange[]) {
  const isSame = (channel: Channel) =>
    Object.entries(fields).every(([field, value]) => channel[field as keyof ChannelFields] === value);
  const channel = product.channels.values().find(isSame);
  if (!channel) return;
  const levels = await channelState(product, channel.roomId, 'm.room.power_levels');
  const { membership = 'invite' } = await channelState(product, channel.roomId, 'm.room.member', operator.userId);
  const first = firstLevels(product, operator, modes);
  // Some homeservers add the levels of further events by themselves.
  const events = { ...record(levels.events), ...first.events };
  const isUntouched = isDeepStrictEqual(levels, { ...levels, ...first, events });
  return isUntouched && membership === 'invite' ? channel : undefined;
}

/** Makes the account the channel's founder; from then on its operators hand out roles below their own. */
export async function registerChannel(product: Product, founder: Account, { roomId }: Channel): Promise<void> {
  const [settings, levels] = await Promise.all(
    [CHANNEL_EVENT, 'm.room.power_levels'].map((type) => channelState(product, roomId, type)),
  );
  // Operators can forge the record, but not a founder's level. The founder may retry a registration that was cut short.
  const hasFounder = Object.entries(record(levels?.users)).some(
    ([userId, level]) => number(level) >= OWNER_POWER && userId !== founder.userId && !isService(product, userId),
  );
  if (settings?.registered || settings?.system || hasFounder) throw new Refusal(409, 'este canal já é registrado');
  await setChannelState(product, roomId, 'm.room.power_levels', {
    ...levels,
    users: { ...record(levels?.users), [founder.userId]: OWNER_POWER },
    events: { ...record(levels?.events), 'm.room.power_levels': OPERATOR },
  });
  await setChannelState(product, roomId, CHANNEL_EVENT, {
    ...settings,
    registered: true,
    registered_at: product.clock.now(),
    owner: founder.userId,
  });
}
