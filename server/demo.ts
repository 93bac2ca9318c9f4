/*
 * Fills new servers with a demo. It creates an account for each nick in the talks, uploads the
 * pictures, makes the rooms with times in the past and marks what was read; then the areas add
 * their own data. The order matters, since the areas find accounts and picture addresses in the
 * shared `demo` object, and channels in `product`.
 */
import { path } from '../src/api/operation';
import { MINUTE } from '../src/base/calendar';
import { record, text } from '../src/base/json';
import { demoApps } from './demo/apps';
import { demoChannels } from './demo/channels';
import { demoCommunity } from './demo/community';
import { demoInbox } from './demo/inbox';
import { demoLinks } from './demo/links';
import { DEMO_ACCOUNTS, demoPeople } from './demo/people';
import { DEMO_FILES, type DemoFile } from './demo/pictures';
import { demoPosts } from './demo/posts';
import { demoProfiles } from './demo/profiles';
import { type Demo, makeChannel, makeTalk, nicksIn } from './demo/rooms';
import { demoSafety } from './demo/safety';
import { demoSearch } from './demo/search';
import { CHANNELS, TALKS } from './demo/talks';
import { randomId, roomOf } from './homeserver/events';
import type { Account } from './homeserver/homeserver';
import { closeDevice, createAccount, openDevice } from './homeserver/identity';
import type { RunningServers } from './start';

/** What each area seeds once the people, channels and talks exist. */
const AREAS: ((demo: Demo) => unknown)[] = [
  demoCommunity,
  demoPeople,
  demoProfiles,
  demoApps,
  demoChannels,
  demoSafety,
  demoSearch,
  demoLinks,
  demoInbox,
  demoPosts,
];

/**
 * Goes over HTTP, so the servers must be listening at `url` by now. The file's extension is the
 * second half of its media type: `image/png` gives `.png`.
 */
async function upload(url: string, token: string, { name, type, make }: DemoFile): Promise<string> {
  const answer = await fetch(`${url}/_matrix/media/v3/upload?filename=${name}.${type.split('/')[1]}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, 'content-type': type },
    body: new Uint8Array(make()),
  });
  return text(record(await answer.json()).content_uri);
}

/** Seeds new servers with the demo's data. */
export async function fillDemo({ hs, product, url }: Pick<RunningServers, 'hs' | 'product' | 'url'>) {
  const now = hs.clock.now();
  const nicks = new Set([...CHANNELS, ...TALKS].flatMap(({ talk }) => nicksIn(talk)));
  const passwords = new Map(DEMO_ACCOUNTS.map(({ nick, password }) => [nick, password]));
  // Only the accounts in `DEMO_ACCOUNTS` have a password that is known beforehand; the others get
  // a random one.
  const people = new Map([...nicks].map((nick) => [nick, createAccount(hs, nick, passwords.get(nick) ?? randomId())]));
  // Each of these accounts has to occur in a talk, since `people` holds only the nicks found
  // there.
  const visitors = DEMO_ACCOUNTS.map(({ nick }) => people.get(nick)!);
  const session = (account: Account) => ({ account, device: openDevice(hs, account) });

  const sessions = visitors.map(session);
  const token = sessions[0]!.device.accessToken;
  const pictures = new Map(
    await Promise.all(DEMO_FILES.map(async (file) => [file.name, await upload(url, token, file)] as const)),
  );
  const demo = { hs, product, people, pictures };
  const rooms = [
    ...(await Promise.all(
      CHANNELS.map((channel, index) => makeChannel(demo, channel, visitors, now - (4 + index * 23) * MINUTE)),
    )),
    ...TALKS.map((talk, index) => makeTalk(demo, talk, now - (9 + index * 71) * MINUTE)),
  ];

  // The channels come first in `rooms`, so these are taken from the start of `CHANNELS`.
  product.featured = rooms.slice(0, 3).map(({ roomId }) => roomId);

  // Every third room has unread messages.
  for (const { account, device } of sessions) {
    for (const [index, { roomId, told }] of rooms.entries()) {
      // In rooms 0, 3, 6 and so on the receipt goes to the third line from the end, which leaves
      // two unread. Elsewhere it goes to the last one. A talk therefore needs at least three
      // lines.
      const read = told.at(index % 3 === 0 ? -3 : -1)!;
      if (roomOf(hs, roomId).members.has(account.userId))
        await product.matrix(device.accessToken, 'POST', path`/rooms/${roomId}/receipt/m.read/${read.event_id}`, {});
    }
    // The devices were opened just for the upload and the receipts.
    closeDevice(hs, account, device);
  }

  for (const fill of AREAS) await fill(demo);
}
