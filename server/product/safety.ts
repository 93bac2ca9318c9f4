/*
 * Serves two fixed legal texts to anybody, and lets a signed-in account file reports, list its own
 * and acknowledge what the staff told it. Reports and notices hang on the requester's account
 * record, so `safety` can only run once a middleware has put `me` into the context; `legal` needs
 * none. The key built for a new report goes into the stored entry, is compared when another
 * arrives, and is stripped before the list goes out.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import type { LegalDocId } from '../../src/api/safety';
import { oneOf, shortText, text } from '../../src/base/json';
import type { Product } from './product';
import { body, type Env, Refusal } from './request';

const LEGAL: Record<LegalDocId, string> = {
  termos: `# Termos de uso

Este é um servidor local do Vorla, para experimentar e desenvolver o app.

- O Vorla é para quem tem 13 anos ou mais.
- Cada pessoa responde pelo que escreve.
- Quem cuida de um canal pode tirar mensagens e pessoas dele.`,
  privacidade: `# Privacidade

Contas, mensagens e arquivos ficam só no computador em que este servidor roda.

- A data de nascimento diz a faixa de idade; amigos veem dia e mês se você deixar.
- Mensagens cifradas só abrem nos aparelhos de quem está na conversa.`,
};

/** The legal texts, which people read before they have an account. */
export const legal = (): Hono =>
  new Hono().get('/v1/legal/:doc', (c) => {
    const doc = oneOf(['termos', 'privacidade'], c.req.param('doc'), null);
    if (!doc) throw new Refusal(404, 'documento desconhecido');
    return c.json({ markdown: LEGAL[doc], versao: '1' });
  });

/** Reports, and what the staff tell an account. */
export const safety = (product: Product): Hono<Env> =>
  new Hono<Env>()
    .post('/v1/reports', async (c) => {
      const { reports } = c.var.me;
      const { kind: asked, reason, user_id, room_id, event_id } = await body(c);
      const kind = oneOf(['message', 'user', 'channel'], asked, null);
      // A person counts as the same subject whatever room is named, while messages and channels
      // are told apart by room and event. A report of message $1 in !a gives
      // ["message",["!a","$1"]], and a missing event_id is written as null.
      const about = JSON.stringify([kind, kind === 'user' ? user_id : [room_id, event_id]]);
      const target = text(kind === 'channel' ? (product.channels.get(text(room_id))?.name ?? room_id) : user_id);
      if (!kind || !target || !text(reason)) throw new Refusal(400, 'falta dizer o quê e por quê');
      const duplicate = reports.some((report) => report.about === about);
      if (!duplicate)
        reports.unshift({
          id: randomUUID(),
          kind,
          target,
          reason: shortText(reason, 100),
          status: 'aberta',
          created: product.clock.now(),
          about,
        });
      return c.json({ duplicate });
    })
    .get('/v1/reports/mine', (c) => c.json({ reports: c.var.me.reports.map(({ about: _, ...report }) => report) }))
    .get('/v1/me/notices', (c) => c.json({ notices: c.var.me.sanctions }))
    .post('/v1/me/notices/:notice/ack', (c) => {
      // Ids are compared as text because a path parameter is a string.
      const notice = c.var.me.sanctions.find(({ id }) => String(id) === c.req.param('notice'));
      if (!notice) throw new Refusal(404, 'aviso desconhecido');
      notice.acked = true;
      return c.json(notice);
    });
