import { Hono } from 'hono';
import { type BirthDate, parseBirthDate } from '../../../src/account/age';
import { birthdayDayMonth } from '../../../src/account/birthday';
import type { FriendBirthday } from '../../../src/api/account';
import { DAY } from '../../../src/base/calendar';
import { localpart } from '../../../src/text/nick';
import { dayOf } from '../family/usage';
import { tell } from '../notify/pushes';
import type { Account, Product } from '../product';
import type { Env } from '../request';
import { isBlockBetween } from './people';

/** Null for somebody who doesn't let their friends know. */
const shownBirth = ({ birthday: { nascimento, visibilidade } }: Account): BirthDate | null =>
  visibilidade === 'amigos' ? parseBirthDate(nascimento) : null;

/** Whole days from today in São Paulo to the next birthday; one on 29 February falls on 1 March in other years. */
function daysToBirthday({ month, day }: BirthDate, now: number): number {
  const today = Date.parse(dayOf(now));
  const year = new Date(today).getUTCFullYear();
  const inYear = (of: number) => Date.UTC(of, month - 1, day);
  const next = inYear(year) < today ? inYear(year + 1) : inYear(year);
  return (next - today) / DAY;
}

function tellFriends(product: Product, now: number): void {
  for (const account of product.accounts.values()) {
    const born = shownBirth(account);
    if (!born || daysToBirthday(born, now)) continue;
    const { userId } = account;
    const notice = {
      id: `aniversario-${userId}-${dayOf(now)}`,
      app_id: 'aniversario',
      title: `Aniversário de ${localpart(userId)}`,
      body: birthdayDayMonth(born.day, born.month),
      at: now,
    };
    for (const user of account.friends.keys()) {
      const friend = product.account(user);
      if (!isBlockBetween(account, friend)) tell(product, friend, notice);
    }
  }
}

/** In São Paulo, which has no DST. */
const nineOClock = (now: number): number => Date.parse(`${dayOf(now)}T09:00-03:00`);

/** Friends' birthdays: the next ones, and a notice on the day itself. */
export function birthdays(product: Product): Hono<Env> {
  // Also when the servers start later that day: whoever was told has the notice.
  let next = nineOClock(product.clock.now());
  const run = () => {
    const now = product.clock.now();
    tellFriends(product, now);
    next = nineOClock(now) + DAY;
  };
  product.clock.timers(() => [{ at: next, run }]);

  return new Hono<Env>().get('/v1/me/aniversarios', (c) => {
    const now = product.clock.now();
    const coming = [...c.var.me.friends.keys()].flatMap((user): FriendBirthday[] => {
      const born = shownBirth(product.account(user));
      return born ? [{ user, dia: born.day, mes: born.month, em_dias: daysToBirthday(born, now) }] : [];
    });
    return c.json(coming.toSorted((a, b) => a.em_dias - b.em_dias));
  });
}
