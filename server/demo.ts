import { path } from '../src/api/operation';
import { record, text } from '../src/base/json';
import { friendsWriteBack } from './demo/friends';
import { PICTURES, type Picture, paint } from './demo/pictures';
import { makeChannel, makeTalk, nicksIn } from './demo/rooms';
import { CHANNELS, TALKS } from './demo/talks';
import { randomId, roomOf } from './homeserver/events';
import type { Account } from './homeserver/homeserver';
import { closeDevice, createAccount, openDevice } from './homeserver/identity';
import { befriend } from './product/people';
import type { RunningServers } from './start';

/** Whom a newcomer signs in as. */
export const DEMO_ACCOUNTS = [
  { nick: 'marina', password: 'cafe-com-leite' },
  { nick: 'rafael', password: 'pao-de-queijo' },
];

/** Friends of both; they take everybody as a friend and answer whoever writes to them. */
const FRIENDS = ['duda', 'caio'];

const MINUTE = 60_000;
const DAY = 1440 * MINUTE;

async function upload(url: string, token: string, name: Picture): Promise<string> {
  const answer = await fetch(`${url}/_matrix/media/v3/upload?filename=${name}.png`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, 'content-type': 'image/png' },
    body: new Uint8Array(paint(name)),
  });
  return text(record(await answer.json()).content_uri);
}

/** Fills new servers with what a newcomer should find; the friends answer until the returned function is called. */
export async function fillDemo({ hs, product, url }: Pick<RunningServers, 'hs' | 'product' | 'url'>) {
  const now = Date.now();
  const nicks = new Set([...CHANNELS, ...TALKS].flatMap(({ talk }) => nicksIn(talk)));
  const passwords = new Map(DEMO_ACCOUNTS.map(({ nick, password }) => [nick, password]));
  const people = new Map([...nicks].map((nick) => [nick, createAccount(hs, nick, passwords.get(nick) ?? randomId())]));
  const visitors = DEMO_ACCOUNTS.map(({ nick }) => people.get(nick)!);
  const session = (account: Account) => ({ account, device: openDevice(hs, account) });

  const sessions = visitors.map(session);
  const token = sessions[0]!.device.accessToken;
  const pictures = new Map(
    await Promise.all(PICTURES.map(async (name) => [name, await upload(url, token, name)] as const)),
  );
  const demo = { hs, product, people, pictures };
  const rooms = [
    ...(await Promise.all(
      CHANNELS.map((channel, index) => makeChannel(demo, channel, visitors, now - (4 + index * 23) * MINUTE)),
    )),
    ...TALKS.map((talk, index) => makeTalk(demo, talk, now - (9 + index * 71) * MINUTE)),
  ];

  product.featured = rooms.slice(0, 3).map(({ roomId }) => roomId);

  // Every third room has something new.
  for (const { account, device } of sessions) {
    for (const [index, { roomId, told }] of rooms.entries()) {
      const read = told.at(index % 3 === 0 ? -3 : -1)!;
      if (roomOf(hs, roomId).members.has(account.userId))
        await product.matrix(device.accessToken, 'POST', path`/rooms/${roomId}/receipt/m.read/${read.event_id}`, {});
    }
    closeDevice(hs, account, device);
  }

  const known = (nick: string) => product.account(people.get(nick)!.userId);
  for (const nick of nicks) known(nick).birthday = { nascimento: '1996-05-14', visibilidade: 'ninguem' };
  known('duda').birthday = {
    nascimento: `1994-${new Date(now + 3 * DAY).toISOString().slice(5, 10)}`,
    visibilidade: 'amigos',
  };
  befriend(known('marina'), known('rafael'), now - 90 * DAY);
  for (const { nick } of DEMO_ACCOUNTS) {
    for (const friend of FRIENDS) befriend(known(nick), known(friend), now - 60 * DAY);
    known(nick).requests.set(known('nina').userId, now - 300 * MINUTE);
  }

  const welcoming = setInterval(() => {
    for (const friend of FRIENDS.map(known))
      for (const user of friend.requests.keys()) befriend(friend, product.account(user));
  }, 1000).unref();
  const silence = friendsWriteBack(
    FRIENDS.map((nick) => {
      const { account, device } = session(people.get(nick)!);
      return { baseUrl: url, userId: account.userId, accessToken: device.accessToken, deviceId: device.id };
    }),
  );
  return async () => {
    clearInterval(welcoming);
    await silence();
  };
}
