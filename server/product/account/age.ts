import { Hono } from 'hono';
import { type AgeInfo, ageOn, bandFor, birthDateError, parseBirthDate } from '../../../src/account/age';
import type { FriendBirthday } from '../../../src/api/account';
import { DAY } from '../../../src/base/calendar';
import { oneOf, text } from '../../../src/base/json';
import type { Account, Product } from '../product';
import { body, type Env, Refusal } from '../request';

export const ageOf = ({ birthday: { nascimento }, guardian }: Account, now: number): AgeInfo => ({
  band: bandFor(nascimento, now) ?? 'unknown',
  ...(nascimento && { age: ageOn(nascimento, now) ?? 0 }),
  ...(guardian && { guardian }),
  verifier: { kind: 'form' },
});

/** A birth date is given once: nobody grows older by typing another. */
function declareBirth({ birthday }: Account, date: string, now: number): void {
  const error = birthDateError(date, now);
  if (error) throw new Refusal(400, error);
  if (birthday.nascimento && birthday.nascimento !== date.trim())
    throw new Refusal(409, 'A data não bate com a que esta conta já informou.');
  birthday.nascimento = date.trim();
}

/** Whole days from today to the next birthday; one on 29 February falls on 1 March in other years. */
function daysToBirthday(month: number, day: number, now: Date): number {
  const today = Date.UTC(now.getFullYear(), now.getMonth(), now.getDate());
  const inYear = (year: number) => Date.UTC(year, month - 1, day);
  const next = inYear(now.getFullYear()) < today ? inYear(now.getFullYear() + 1) : inYear(now.getFullYear());
  return (next - today) / DAY;
}

/** Age bands, and the birthdays that friends see. */
export const age = (product: Product): Hono<Env> =>
  new Hono<Env>()
    .get('/v1/me/age', (c) => c.json(ageOf(c.var.me, product.clock.now())))
    .post('/v1/me/age', async (c) => {
      declareBirth(c.var.me, text((await body(c)).birth_date), product.clock.now());
      return c.json(ageOf(c.var.me, product.clock.now()));
    })
    .post('/v1/me/age/verification', () => {
      throw new Refusal(404, 'Este servidor confirma a idade pela data de nascimento.');
    })
    .get('/v1/me/aniversario', (c) => c.json(c.var.me.birthday))
    .put('/v1/me/aniversario', async (c) => {
      const { me } = c.var;
      const { nascimento, visibilidade } = await body(c);
      if (nascimento !== undefined) declareBirth(me, text(nascimento), product.clock.now());
      me.birthday.visibilidade = oneOf(['amigos', 'ninguem'], visibilidade, me.birthday.visibilidade);
      return c.json(me.birthday);
    })
    .get('/v1/me/aniversarios', (c) => {
      const now = new Date(product.clock.now());
      const coming = [...c.var.me.friends.keys()].flatMap((user): FriendBirthday[] => {
        const { nascimento, visibilidade } = product.account(user).birthday;
        const born = visibilidade === 'amigos' && parseBirthDate(nascimento);
        return born
          ? [{ user, dia: born.day, mes: born.month, em_dias: daysToBirthday(born.month, born.day, now) }]
          : [];
      });
      return c.json(coming.toSorted((a, b) => a.em_dias - b.em_dias));
    });
