import { type Context, Hono } from 'hono';
import { path } from '../../../src/api/operation';
import type { ContextLine, MyReport, ReportKind, SignedContext } from '../../../src/api/safety';
import { isRecord, type Json, list, number, oneOf, record, shortText, text } from '../../../src/base/json';
import { cut } from '../../../src/base/strings';
import { idExterno } from '../../../src/irc/channelLinks';
import { contextAround, REPORT_BODY_MAX, REPORT_CONTEXT } from '../../../src/safety/reportContext';
import { REPORT_DETAILS_MAX, REPORT_REASONS, reasonLabel, reportIsClosed } from '../../../src/safety/reports';
import { staffCanReportAction } from '../../../src/safety/staffRoles';
import { bridgedAuthor } from '../../../src/session/people/accounts';
import { saved } from '../../saved';
import type { Product } from '../product';
import { body, type Env, isNo, knownAccount, Refusal } from '../request';
import { nextId } from './ids';
import { daysOf, sanction } from './sanctions';
import { audit, requireStaff, staffOf } from './staff';

/** What a report is about. */
interface Subject {
  kind: ReportKind;
  /** A channel's name, else a user id. */
  target: string;
  room_id?: string;
  event_id?: string;
  context?: ContextLine[];
  /** Stored as received: nothing here verifies the signature. */
  signed_context?: SignedContext;
}

export interface Report extends MyReport, Subject {
  id: number;
  reporter: string;
  details: string;
  /** All reasons that its author has given, when there is more than one. */
  reasons?: string[];
}

/** The oldest first. */
export const reportsOf = saved('reports', (_: Product): Report[] => []);

export function fileReport(product: Product, reporter: string, subject: Subject, reason: string, details = ''): Report {
  const id = nextId(product, 'report');
  const report = { ...subject, id, reporter, reason, details, status: 'aberta', created: product.clock.now() };
  reportsOf(product).push(report);
  return report;
}

/** The least specific reasons: any other that the author gives becomes the report's main reason. */
const VAGUE = ['spam', 'outro'];

const reasonsOf = ({ reason, reasons = [reason] }: Report): string[] => reasons;

/** Whether this adds something to what the report's author has said. */
const isNews = (report: Report, reason: string, details: string): boolean =>
  !reasonsOf(report).includes(reason) || !report.details.includes(details);

/** Merges a further report by the same author into the open one. */
function addTo(report: Report, { context = [], signed_context }: Subject, reason: string, details: string): void {
  const reasons = reasonsOf(report);
  const more = reasons.includes(reason) ? details : [reasonLabel(reason), details].filter(Boolean).join(': ');
  report.reasons = [...new Set([...reasons, reason])];
  report.reason = report.reasons.find((one) => !VAGUE.includes(one)) ?? report.reason;
  report.details = [report.details, more].filter(Boolean).join('\n');
  // Keeps the old lines as evidence: their messages may have been deleted since.
  const kept = report.context ?? [];
  const news = context.filter(({ event_id }) => !kept.some((line) => line.event_id === event_id));
  if (news.length) report.context = [...kept, ...news].sort((a, b) => a.offset - b.offset);
  report.signed_context ??= signed_context;
}

/** As their author sees them, the newest first. */
export const reportsBy = (product: Product, userId: string): MyReport[] =>
  reportsOf(product)
    .filter(({ reporter }) => reporter === userId)
    .map(({ id, kind, target, reason, status, created, outcome }) => ({
      id,
      kind,
      target,
      reason,
      status,
      created,
      outcome,
    }))
    .reverse();

const ID_MAX = 255;
/** How far back the lines around a message of a room without encryption are looked for. */
const RECENT = 200;

const givenContext = (lines: unknown): ContextLine[] =>
  list(lines)
    .slice(0, 2 * REPORT_CONTEXT + 1)
    .map(record)
    .map(({ event_id, sender, ts, body, offset }) => ({
      event_id: shortText(event_id, ID_MAX),
      sender: shortText(sender, ID_MAX),
      ts: number(ts),
      body: cut(text(body), REPORT_BODY_MAX),
      offset: number(offset),
    }));

const givenSignature = (given: unknown): SignedContext | undefined =>
  isRecord(given)
    ? { device_id: text(given.device_id), signed: text(given.signed), signature: text(given.signature) }
    : undefined;

/** The person on the partner network for a bridged message: nobody must sanction the bridge for what they wrote. */
function authorOf(product: Product, { sender, content }: Json): string {
  const bridged = bridgedAuthor(text(sender), record(content), product.services.chanserv.userId);
  return bridged ? idExterno(bridged) : text(sender);
}

/** Takes the author from the homeserver, not from the request. It tells only those who may read the message. */
async function messageSubject(product: Product, token: string, asked: Json): Promise<Subject> {
  const [room_id, event_id] = [shortText(asked.room_id, ID_MAX), shortText(asked.event_id, ID_MAX)];
  if (!room_id || !event_id) throw new Refusal(400, 'diga qual é a mensagem');
  const about = { kind: 'message', room_id, event_id } as const;
  const given = { context: givenContext(asked.context), signed_context: givenSignature(asked.signed_context) };
  if (room_id.startsWith('irc:')) return { ...about, ...given, target: shortText(asked.user_id, ID_MAX) };

  const event = await product.matrix(token, 'GET', path`/rooms/${room_id}/event/${event_id}`).catch((error) => {
    throw isNo(error) ? new Refusal(404, 'mensagem não encontrada') : error;
  });
  const target = authorOf(product, event);
  if (event.type === 'm.room.encrypted') return { ...about, ...given, target };
  const { chunk } = await product.matrix(token, 'GET', path`/rooms/${room_id}/messages?dir=b&limit=${RECENT}`);
  const lineOf = (one: Json) => ({
    id: text(one.event_id),
    sender: authorOf(product, one),
    ts: number(one.origin_server_ts),
    body: text(record(one.content).body),
  });
  const around = contextAround(list(chunk).map(record).map(lineOf).reverse(), event_id);
  return { ...about, target, context: around.length ? around : contextAround([lineOf(event)], event_id) };
}

async function subjectOf(product: Product, c: Context<Env>, asked: Json): Promise<Subject> {
  const [room_id, user] = [shortText(asked.room_id, ID_MAX), shortText(asked.user_id, ID_MAX)];
  if (asked.kind === 'message') return messageSubject(product, c.var.token, asked);
  if (asked.kind === 'user' && user) {
    if (!user.startsWith('irc:')) await knownAccount(product, user);
    return { kind: 'user', target: user, room_id: room_id || undefined };
  }
  if (asked.kind !== 'channel' || !room_id) throw new Refusal(400, 'diga o que você quer denunciar');
  const name = product.channels.get(room_id)?.name;
  if (name) return { kind: 'channel', target: `#${name}`, room_id };
  if (room_id.startsWith('irc:')) return { kind: 'channel', target: room_id.replace(/^irc:[^:]*:/, ''), room_id };
  const { alias } = await product.matrix(c.var.token, 'GET', path`/rooms/${room_id}/state/m.room.canonical_alias/`);
  return { kind: 'channel', target: text(alias).split(':')[0]!, room_id };
}

/** Deduplicates reports. A person is the same in every room. Each start of the app numbers a partner's lines anew. */
const keyOf = ({ kind, target, room_id, event_id }: Subject): string =>
  JSON.stringify([kind, kind === 'user' ? target : [room_id, event_id, room_id?.startsWith('irc:') && target]]);

const MEASURES_TAKEN = 'A equipe analisou e tomou providências. Obrigado por avisar.';

/** What each action makes of a report; the reporter reads its outcome. */
const ACTIONS = {
  analisar: { status: 'em_analise' },
  advertir: { status: 'resolvida', outcome: MEASURES_TAKEN, sanctions: true },
  silenciar: { status: 'resolvida', outcome: MEASURES_TAKEN, sanctions: true },
  suspender: { status: 'resolvida', outcome: MEASURES_TAKEN, sanctions: true },
  banir: { status: 'resolvida', outcome: MEASURES_TAKEN, sanctions: true },
  encaminhar: { status: 'resolvida', outcome: 'A equipe encaminhou o caso às autoridades.' },
  descartar: { status: 'descartada', outcome: 'A equipe analisou e não viu quebra das regras.' },
};

type Action = keyof typeof ACTIONS;

/** `note` is the reason that a sanctioned account reads. */
export function actOnReport(product: Product, by: string, report: Report, action: Action, note: string, days?: number) {
  if (!staffCanReportAction(staffOf(product).get(by), action))
    throw new Refusal(403, 'o seu cargo na equipe não permite isso');
  if (reportIsClosed(report)) throw new Refusal(409, 'esta denúncia já foi encerrada');
  const { sanctions, ...result } = { sanctions: false, ...ACTIONS[action] };
  if (sanctions) {
    if (!report.target.startsWith('@')) throw new Refusal(400, 'esta denúncia não é sobre uma conta');
    sanction(product, by, product.account(report.target), action, note, days);
  }
  Object.assign(report, result);
  audit(product, by, `denuncia-${action}`, report.target, `#${report.id} ${cut(note, REPORT_DETAILS_MAX)}`.trim());
}

/** Reports, for who makes them and for the staff. */
export function reports(product: Product): Hono<Env> {
  /** A member of the staff never learns who reported them. */
  const queueOf = ({ var: { me } }: Context<Env>) => {
    requireStaff(product, me.userId, 'fila');
    return reportsOf(product).filter(({ target }) => target !== me.userId);
  };
  const named = (c: Context<Env>) => {
    const report = queueOf(c).find(({ id }) => String(id) === c.req.param('report'));
    if (!report) throw new Refusal(404, 'denúncia desconhecida');
    return report;
  };

  return new Hono<Env>()
    .post('/v1/reports', async (c) => {
      const { userId } = c.var.me;
      const asked = await body(c);
      if (!REPORT_REASONS.some(({ id }) => id === asked.reason)) throw new Refusal(400, 'escolha um motivo');
      const subject = await subjectOf(product, c, asked);
      const [reason, details] = [text(asked.reason), shortText(asked.details, REPORT_DETAILS_MAX)];
      const before = reportsOf(product).findLast(
        (report) => report.reporter === userId && keyOf(report) === keyOf(subject),
      );
      const isOpen = !!before && !reportIsClosed(before);
      // People and channels may have done the same again since.
      const duplicate = !!before && (isOpen || before.kind === 'message') && !isNews(before, reason, details);
      if (isOpen && !duplicate) addTo(before, subject, reason, details);
      else if (!duplicate) fileReport(product, userId, subject, reason, details);
      return c.json({ duplicate });
    })
    .get('/v1/reports/mine', (c) => c.json({ reports: reportsBy(product, c.var.me.userId) }))

    .get('/v1/oper/reports', (c) => {
      const status = c.req.query('status') ?? 'abertas';
      const found = queueOf(c).filter(
        (report) => status === 'todas' || reportIsClosed(report) !== (status === 'abertas'),
      );
      audit(product, c.var.me.userId, 'ver-fila', '', status.slice(0, 20));
      return c.json({ reports: found.map(({ context, signed_context, ...report }) => report) });
    })
    .get('/v1/oper/reports/:report', (c) => {
      const report = named(c);
      audit(product, c.var.me.userId, 'ver-denuncia', report.target, `#${report.id}`);
      return c.json(report);
    })
    .post('/v1/oper/reports/:report/action', async (c) => {
      const report = named(c);
      const asked = await body(c);
      const action = oneOf(Object.keys(ACTIONS) as Action[], asked.action, null);
      if (!action) throw new Refusal(400, 'ação desconhecida');
      actOnReport(product, c.var.me.userId, report, action, text(asked.note), daysOf(asked.days));
      return c.json({ status: report.status });
    });
}
