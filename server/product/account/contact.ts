import { randomInt } from 'node:crypto';
import { Hono } from 'hono';
import { phoneKey } from '../../../src/account/contact';
import type { ContactKind } from '../../../src/api/account';
import { MINUTE } from '../../../src/base/calendar';
import { oneOf, text } from '../../../src/base/json';
import type { Account, Product } from '../product';
import { body, type Env, Refusal } from '../request';

const KINDS = ['email', 'telefone'] as const;
const RESEND_AFTER_MS = 60_000;
const CODE_LIFE_MS = 10 * MINUTE;
const TRIES = 5;

const CHECKS: Record<ContactKind, { valid: RegExp; error: string }> = {
  email: { valid: /^[^\s@]+@[^\s@]+\.[^\s@]+$/, error: 'E-mail inválido.' },
  telefone: { valid: /^\+?\d{8,15}$/, error: 'Telefone inválido.' },
};

const kindOf = (value: unknown): ContactKind => {
  const kind = oneOf(KINDS, value, null);
  if (!kind) throw new Refusal(400, 'Tipo de contato desconhecido.');
  return kind;
};

/** E-mail addresses and phone numbers. Each is verified by a code, and then belongs to one account only. */
export function contact(product: Product): Hono<Env> {
  const taken = (me: Account, kind: ContactKind, value: string) => {
    const key = kind === 'telefone' ? phoneKey : (email: string) => email;
    return [...product.accounts.values()].some(
      ({ userId, contact }) =>
        userId !== me.userId && contact[`${kind}_verificado`] && key(contact[kind] ?? '') === key(value),
    );
  };

  const sendCode = (me: Account, kind: ContactKind, value: string) => {
    const now = product.clock.now();
    const wait = (me.contactCodes.get(kind)?.sentAt ?? 0) + RESEND_AFTER_MS - now;
    if (wait > 0) throw new Refusal(429, 'espere para pedir outro código', { retry_after: Math.ceil(wait / 1000) });
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    me.contact = { ...me.contact, [`${kind}_pendente`]: value };
    me.contactCodes.set(kind, { code, sentAt: now, triesLeft: TRIES });
    product.log(`Código de ${me.userId} para ${value}: ${code}`);
  };

  return new Hono<Env>()
    .get('/v1/me/contato', (c) => c.json(c.var.me.contact))
    .put('/v1/me/contato', async (c) => {
      const { me } = c.var;
      const request = await body(c);
      const kind = kindOf(KINDS.find((one) => one in request));
      const typed = text(request[kind]).trim();
      const value = kind === 'email' ? typed.toLowerCase() : typed.replace(/[\s().\p{Pd}\p{Cf}]/gu, '');
      if (!value) {
        for (const field of [kind, `${kind}_pendente`, `${kind}_verificado`] as const) delete me.contact[field];
        return c.json(me.contact);
      }
      if (!CHECKS[kind].valid.test(value)) throw new Refusal(400, CHECKS[kind].error);
      if (taken(me, kind, value)) throw new Refusal(409, `${kind}_em_uso`);
      sendCode(me, kind, value);
      return c.json(me.contact);
    })
    .post('/v1/me/contato/reenviar', async (c) => {
      const kind = kindOf((await body(c)).tipo);
      const value = c.var.me.contact[`${kind}_pendente`];
      if (!value) throw new Refusal(400, 'sem_codigo');
      sendCode(c.var.me, kind, value);
      return c.json({});
    })
    .post('/v1/me/contato/confirmar', async (c) => {
      const { me } = c.var;
      const { tipo, codigo } = await body(c);
      const kind = kindOf(tipo);
      const value = me.contact[`${kind}_pendente`];
      const sent = me.contactCodes.get(kind);
      if (!value || !sent) throw new Refusal(400, 'sem_codigo');
      if (product.clock.now() > sent.sentAt + CODE_LIFE_MS || !sent.triesLeft)
        throw new Refusal(400, 'codigo_expirado');
      if (text(codigo).trim() !== sent.code) {
        sent.triesLeft -= 1;
        throw new Refusal(400, 'codigo_errado', { tries_left: sent.triesLeft });
      }
      if (taken(me, kind, value)) throw new Refusal(409, 'em_uso');
      me.contactCodes.delete(kind);
      me.contact = { ...me.contact, [kind]: value, [`${kind}_verificado`]: true, [`${kind}_pendente`]: undefined };
      return c.json(me.contact);
    });
}
