import { hash, randomBytes } from 'node:crypto';
import { Hono } from 'hono';
import {
  type AcaoGuardada,
  SEGUNDO_FATOR_NECESSARIO_ATIVAR,
  SEGUNDO_FATOR_TOKEN_TTL_S,
} from '../../../src/api/secondFactor';
import { MINUTE } from '../../../src/base/calendar';
import { text } from '../../../src/base/json';
import { localpart } from '../../../src/text/nick';
import type { Account, Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { stepAt, toBase32, totp } from './totp';

/** Two-step verification of an account; it is on while there is a `secret`. */
export interface SecondFactor {
  secret?: string;
  /** A new secret, pending until its first code has come. */
  offered?: string;
  /** Stored as hashes, since each code is as good as a password. */
  recoveryCodes: string[];
  /** Against replay: the time step of the last accepted code, since none works twice. */
  usedStep?: number;
  /** When wrong codes were typed since the last right one. */
  misses?: number[];
  /** One-time tokens from confirmed codes. Each allows one action, for a short while. */
  tokens: Map<string, { action: string; until: number }>;
}

const RECOVERY_CODES = 10;
/** Rate limit against guessing: this many wrong codes in any such time. */
const MISSES_MAX = 5;
const MISSES_MS = 10 * MINUTE;

const sealed = (code: string) => hash('sha256', code.replace('-', ''));

const wrongCode = () => new Refusal(400, 'Código incorreto ou já usado.');

const tooMany = () => new Refusal(429, 'Muitos códigos errados. Espere dez minutos ou use um código de recuperação.');

const notOn = () =>
  new Refusal(403, 'Ative o segundo fator em Configurações › Segurança antes desta ação.', {
    code: SEGUNDO_FATOR_NECESSARIO_ATIVAR,
  });

/** Verifies a code of the authenticator app, whose clock may be a step off. */
function takeCode(product: Product, factor: SecondFactor, secret: string, code: string): void {
  const now = stepAt(product.clock.now());
  const step = [now, now - 1, now + 1].find((one) => one > (factor.usedStep ?? 0) && totp(secret, one) === code);
  if (step === undefined) throw wrongCode();
  factor.usedStep = step;
}

/**
 * Verifies a code of the authenticator app, or a recovery code. The rate limit is for the first kind alone: the other is
 * too long to be guessed, and lets the owner in while somebody with their password uses the limit up.
 */
function takeAnyCode(product: Product, factor: SecondFactor, typed: string): void {
  if (!factor.secret) throw notOn();
  const code = typed.toLowerCase().replace(/[\s-]/g, '');
  const recovery = factor.recoveryCodes.indexOf(sealed(code));
  if (recovery >= 0) factor.recoveryCodes.splice(recovery, 1);
  else {
    const now = product.clock.now();
    const misses = (factor.misses ?? []).filter((at) => at > now - MISSES_MS);
    if (misses.length >= MISSES_MAX) throw tooMany();
    factor.misses = [...misses, now];
    takeCode(product, factor, factor.secret, code);
  }
  factor.misses = undefined;
}

/** Refuses a guarded action without the token that a confirmed code gave for it. */
export function requireSecondFactor(
  product: Product,
  { secondFactor }: Account,
  action: AcaoGuardada,
  token = '',
): void {
  const allowed = secondFactor.tokens.get(token);
  secondFactor.tokens.delete(token);
  if (allowed?.action !== action || allowed.until < product.clock.now())
    throw new Refusal(403, 'Confirme com um código do app autenticador.', { code: '2FA_NECESSARIO' });
}

const recoveryCode = () => toBase32(randomBytes(7)).toLowerCase().slice(0, 10).replace(/^.{5}/, '$&-');

/** Whether an account asks for a code at the sign-in; asked before anybody is signed in. */
export const secondFactorQuestion = (product: Product): Hono =>
  new Hono().get('/v1/2fa/exigido', (c) => {
    const account = product.accounts.get(product.userId((c.req.query('user') ?? '').toLowerCase()));
    return c.json({ required: Boolean(account?.secondFactor.secret) });
  });

export const secondFactor = (product: Product): Hono<Env> =>
  new Hono<Env>()
    .get('/v1/2fa', (c) => {
      const { secret, recoveryCodes } = c.var.me.secondFactor;
      return c.json({ enabled: Boolean(secret), recoveryLeft: recoveryCodes.length });
    })
    .post('/v1/2fa/iniciar', (c) => {
      const { me } = c.var;
      if (me.secondFactor.secret) throw new Refusal(409, 'A verificação em duas etapas já está ligada.');
      const secret = toBase32(randomBytes(20));
      me.secondFactor.offered = secret;
      return c.json({
        secret,
        otpauthUrl: `otpauth://totp/Vorla:${localpart(me.userId)}?secret=${secret}&issuer=Vorla`,
      });
    })
    .post('/v1/2fa/ativar', async (c) => {
      const factor = c.var.me.secondFactor;
      const secret = factor.offered ?? factor.secret;
      if (!secret) throw new Refusal(409, 'Comece a ativação de novo.');
      const code = text((await body(c)).code);
      if (factor.offered) takeCode(product, factor, secret, code);
      // The retry after a lost answer, whose recovery codes nobody saw: new ones take their place.
      else takeAnyCode(product, factor, code);
      const recoveryCodes = Array.from({ length: RECOVERY_CODES }, recoveryCode);
      Object.assign(factor, { secret, offered: undefined, recoveryCodes: recoveryCodes.map(sealed) });
      return c.json({ recoveryCodes });
    })
    .post('/v1/2fa/desativar', async (c) => {
      const factor = c.var.me.secondFactor;
      // It is off already when the answer to the first try was lost.
      if (factor.secret) takeAnyCode(product, factor, text((await body(c)).code));
      c.var.me.secondFactor = { recoveryCodes: [], tokens: new Map() };
      return c.json({});
    })
    .post('/v1/2fa/confirmar', async (c) => {
      const { code, acao } = await body(c);
      takeAnyCode(product, c.var.me.secondFactor, text(code));
      const token = randomBytes(24).toString('base64url');
      const until = product.clock.now() + SEGUNDO_FATOR_TOKEN_TTL_S * 1000;
      c.var.me.secondFactor.tokens.set(token, { action: text(acao), until });
      return c.json({ token });
    });
