import { DAY, HOUR } from '../../src/base/calendar';
import { closeDevice, findAccount, openDevice } from '../homeserver/identity';
import { befriend } from '../product/people/people';
import type { RunningServers } from '../start';
import { friendsWriteBack } from './friends';
import type { Demo } from './rooms';

/** The accounts that a newcomer can sign in with. */
export const DEMO_ACCOUNTS = [
  { nick: 'marina', password: 'cafe-com-leite' },
  { nick: 'rafael', password: 'pao-de-queijo' },
];

/** Friends of both; they accept every friend request and answer whoever writes to them. */
const FRIENDS = ['duda', 'caio'];

/** Birthdays and friendships. */
export function demoPeople({ product, people }: Demo): void {
  const now = product.clock.now();
  const known = (nick: string) => product.account(product.userId(nick));
  for (const nick of people.keys()) known(nick).birthday = { nascimento: '1996-05-14', visibilidade: 'ninguem' };
  known('duda').birthday = {
    nascimento: `1994-${new Date(now + 3 * DAY).toISOString().slice(5, 10)}`,
    visibilidade: 'amigos',
  };
  befriend(known('marina'), known('rafael'), now - 90 * DAY);
  for (const { nick } of DEMO_ACCOUNTS) {
    for (const friend of FRIENDS) befriend(known(nick), known(friend), now - 60 * DAY);
    known(nick).requests.set(known('nina').userId, now - 5 * HOUR);
  }
}

/** The friends answer until the returned function is called. */
export function wakeFriends({ hs, product, url }: Pick<RunningServers, 'hs' | 'product' | 'url'>) {
  const friends = FRIENDS.flatMap((nick) => findAccount(hs, nick) ?? []);
  product.clock.timers(() =>
    friends.flatMap(({ userId }) =>
      Array.from(product.account(userId).requests, ([user, at]) => ({
        at: at + 1000,
        run: () => befriend(product.account(userId), product.account(user), product.clock.now()),
      })),
    ),
  );
  return friendsWriteBack(
    friends.map((account) => {
      // A device of an earlier run is useless: its encryption keys were in memory only.
      for (const device of [...account.devices.values()]) closeDevice(hs, account, device);
      const { accessToken, id } = openDevice(hs, account);
      return { baseUrl: url, userId: account.userId, accessToken, deviceId: id };
    }),
  );
}
