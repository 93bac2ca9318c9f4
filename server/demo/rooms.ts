/*
 * Turns written talks into rooms with a backdated history. makeChannel and makeTalk each create a
 * room and bring its people in, then hand the text to tell, which sends it line by line at the
 * times from timesOf. They share the Demo object, whose people map ties a nick in the text to an
 * account. Room setup has to be finished before tell runs, since tell moves the events already in
 * the timeline to two days before the first line.
 */
import { DAY, HOUR } from '../../src/base/calendar';
import { type Json, record } from '../../src/base/json';
import { CHANNEL_EVENT } from '../../src/session/eventTypes';
import { withWriteColor } from '../../src/text/format';
import { CHANNEL_MODES } from '../../src/text/modeTable';
import { setAccountData } from '../homeserver/accountData';
import { roomOf, sendEvent } from '../homeserver/events';
import type { Account, Homeserver, StoredEvent } from '../homeserver/homeserver';
import { changeMembership, createRoom } from '../homeserver/rooms';
import { createChannel, registerChannel } from '../product/channels/channelRooms';
import type { Product } from '../product/product';
import { HEIGHT, WIDTH } from './pictures';
import type { DemoChannel, DemoTalk } from './talks';

/** Who writes in a colour of the IRC palette. */
const WRITE_COLORS = new Map([
  ['nina', 6],
  ['gabi', 13],
  ['vitor', 3],
]);

/** One line of a talk: nick, then "^2", "*" or a picture's name, the text, and the reactions. */
const LINE = /^(\w+)(?: (?:\^(\d+)|(\*)|(\w+)))?: (.*?)(?: \[([^\]]+)\])?$/;

/**
 * Without a match the result is null, and new Set(null) is simply empty. Nicks keep the order in
 * which they first speak.
 */
export const nicksIn = (talk: string): string[] => [...new Set(talk.match(/^\w+/gm))];

export interface Demo {
  hs: Homeserver;
  product: Product;
  /** By nick. */
  people: Map<string, Account>;
  /** Picture name to its `mxc://` address. */
  pictures: Map<string, string>;
}

export interface Told {
  roomId: string;
  told: StoredEvent[];
}

/** A time stamp for each line, the last one `end`; a blank line stands for most of a day. */
function timesOf(lines: string[], end: number): number[] {
  // Short pauses run from 20 to 179 seconds and depend on the index alone, so a talk has the same
  // rhythm at each start: index 1 gives 7919 % 160 = 79, thus 99 seconds.
  const pauses = lines.map((line, index) => (line ? 20_000 + ((index * 7919) % 160) * 1000 : 14 * HOUR));
  let at = end - pauses.reduce((sum, pause) => sum + pause, 0);
  return pauses.map((pause) => (at += pause));
}

/** Sends a talk to a room that its people are in, backdated so that it ends at `end`. */
function tell({ hs, people, pictures }: Demo, roomId: string, talk: string, end: number): StoredEvent[] {
  const lines = talk.trim().split('\n');
  const times = timesOf(lines, end);
  const room = roomOf(hs, roomId);
  for (const event of room.timeline) event.origin_server_ts = times[0]! - 2 * DAY;

  const told: StoredEvent[] = [];
  lines.forEach((line, index) => {
    // A blank line doesn't match, so no account is found and nothing is sent. Its slot in `times`
    // is still used up, and that makes the pause.
    const [, nick = '', back, emote, picture, said = '', reactions = ''] = LINE.exec(line) ?? [];
    const account = people.get(nick);
    if (!account) return;
    const send = (content: Json, type = 'm.room.message', by = account) =>
      sendEvent(hs, { account: by, roomId, type, content, ts: times[index] });

    const info = { w: WIDTH, h: HEIGHT, mimetype: 'image/png' };
    const shown = picture && send({ msgtype: 'm.image', body: `${picture}.png`, url: pictures.get(picture), info });
    const message = send({
      msgtype: emote ? 'm.emote' : 'm.text',
      body: withWriteColor(said, WRITE_COLORS.get(nick) ?? null),
      ...(back && { 'm.relates_to': { 'm.in_reply_to': { event_id: told.at(-Number(back))?.event_id } } }),
    });
    // Answers count back in this list, so ^1 is the message before; blank lines, pictures and
    // reactions don't count.
    told.push(message);

    // Reactions come from the first members in the order of `people`, so a count is cut to the
    // number of others: 9 with six others gives 6. A sign without a number counts once.
    const others = [...people.values()].filter((one) => one !== account && room.members.has(one.userId));
    for (const [, key, count] of reactions.matchAll(/([^\s\d]+)(\d*)/g)) {
      const relation = { rel_type: 'm.annotation', event_id: (shown || message).event_id, key };
      for (const fan of others.slice(0, Number(count || 1))) send({ 'm.relates_to': relation }, 'm.reaction', fan);
    }
  });
  return told;
}

/** Makes a channel with its roles and its talk; `visitors` are in every one. */
export async function makeChannel(
  demo: Demo,
  { name, topic, staff, rules, system, entryMode, talk }: DemoChannel,
  visitors: Account[],
  end: number,
): Promise<Told> {
  const { hs, product, people } = demo;
  const roles = staff.split(' ').map((entry) => {
    const role = CHANNEL_MODES.find(({ symbol }) => symbol === entry[0]);
    return { nick: entry.slice(1), level: role?.power ?? 0, founder: entry.startsWith('~') };
  });
  const founder = roles.find((role) => role.founder);
  const operator = people.get(roles[0]!.nick)!;
  const channel = await createChannel(product, product.account(operator.userId), {
    name,
    topic,
    entryMode: entryMode ?? 'open',
    minAge: 13,
    listed: !entryMode,
  });
  const { roomId } = channel;
  const room = roomOf(hs, roomId);
  // Staff, speakers and visitors may overlap, and the Set lets each account join once. A nick
  // without an account makes the loop below throw, although tell would only skip its line.
  const present = [...roles.map(({ nick }) => nick), ...nicksIn(talk)].map((nick) => people.get(nick)!);
  const members = new Set([...present, ...visitors]);
  for (const { userId } of members) {
    if (entryMode) changeMembership(hs, room, product.services.chanserv.userId, userId, 'invite');
    changeMembership(hs, room, userId, userId, 'join');
  }
  if (founder) await registerChannel(product, product.account(operator.userId), channel);

  const service = hs.accounts.get(product.services.chanserv.userId)!;
  // A new state event replaces the old content as a whole, so the former fields are spread in
  // first and only the changed ones go over them.
  const rewrite = (type: string, change: (content: Json) => object) => {
    const before = room.state.get(`${type}\n`)?.content ?? {};
    sendEvent(hs, { account: service, roomId, type, stateKey: '', content: { ...before, ...change(before) } });
  };
  const levels = Object.fromEntries(roles.map(({ nick, level }) => [people.get(nick)!.userId, level]));
  rewrite('m.room.power_levels', ({ users }) => ({ users: { ...record(users), ...levels } }));
  if (system) rewrite(CHANNEL_EVENT, () => ({ system, founder_system: true, registered: true }));
  if (rules)
    rewrite(CHANNEL_EVENT, () => ({ rules: { items: rules, version: 1, welcome: `Boas-vindas ao #${name}!` } }));

  // Comes after all the setup events so that they are backdated too; createdAt then takes the
  // shifted stamp of the first one.
  const told = tell(demo, roomId, talk, end);
  Object.assign(channel, {
    createdAt: room.timeline[0]!.origin_server_ts,
    lastActiveAt: end,
    online: Math.ceil(members.size / 2),
    peakOnline: members.size,
  });
  return { roomId, told };
}

/** A conversation outside of channels; one of two people stands in the list of both. */
export function makeTalk(demo: Demo, { people: nicks, name, talk }: DemoTalk, end: number): Told {
  const { hs, people } = demo;
  const [me, ...others] = nicks.map((nick) => people.get(nick)!) as [Account, ...Account[]];
  const invite = others.map(({ userId }) => userId);
  const room = createRoom(hs, me, { preset: 'trusted_private_chat', is_direct: !name, name, invite });
  for (const { userId } of others) changeMembership(hs, room, userId, userId, 'join');
  for (const account of name ? [] : [me, ...others]) {
    // Each side files the room under the other's id. A room already listed for that partner is
    // replaced, not added to.
    const partner = account === me ? others[0]! : me;
    const direct = account.accountData.get('m.direct')?.content ?? {};
    setAccountData(hs, account, 'm.direct', { ...direct, [partner.userId]: [room.id] });
  }
  return { roomId: room.id, told: tell(demo, room.id, talk, end) };
}
