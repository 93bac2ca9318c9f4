import { Hono } from 'hono';
import { type AgeInfo, ageOn, bandFor, birthDateError } from '../../../src/account/age';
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

/** Birth dates, and the age bands that follow from them. */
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
    });
