import { Hono } from 'hono';
import { DAY } from '../../../src/base/calendar';
import { list, number, record, shortText, texts } from '../../../src/base/json';
import { dotted } from '../../../src/base/strings';
import { CLOCKS_MS } from '../../../src/irc/client';
import { sameName } from '../../../src/irc/clientState';
import type { Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { nextId } from '../safety/ids';
import { type Family, familiesOf, familyFor, logAudit, supervised, type Use } from './family';

const KEPT_DAYS = 14;
const BATCH_MAX = 100;
const PAGE = 50;
const TEXT_MAX = 500;
const NAME_MAX = 100;

type Line = Use['lines'][number];

const expiry = ({ em }: Line): number => em + KEPT_DAYS * DAY;

function forgetOld(product: Product, { use }: Family): void {
  use.lines = use.lines.filter((line) => expiry(line) > product.clock.now());
}

/** The network's time of what the dependent wrote, once it was heard: their device dates it by its own clock. */
const heardAt = new WeakMap<Line, number>();

/** Whether they are copies of one line: from two devices, or from a network that replays a channel's last lines. */
function isSame(one: Line, { rede, janela, de, texto, em, minha }: Line): boolean {
  if (one.texto !== texto || one.de !== de || one.rede !== rede || !sameName(one.janela, janela)) return false;
  const heard = heardAt.get(one);
  const isWithin = (ms: number) => [one.em, heard ?? one.em].some((at) => Math.abs(at - em) < ms);
  // Networks round times.
  return isWithin(1000) || (one.minha !== minha && heard === undefined && isWithin(CLOCKS_MS));
}

/**
 * Stores the chat lines that a dependent's app uploads. A time stamp in the future is cut to now, since it would
 * postpone the line's expiry.
 */
export function keepLines(product: Product, family: Family, sent: unknown[]): void {
  const now = product.clock.now();
  const lines = sent.map(record).map(({ rede_id, janela, de, texto, em, minha, riscos }) => ({
    id: nextId(product, 'supervisedLine'),
    rede: shortText(rede_id, NAME_MAX),
    janela: shortText(janela, NAME_MAX),
    de: shortText(de, NAME_MAX),
    texto: shortText(texto, TEXT_MAX),
    em: Math.min(now, number(em, now)),
    minha: minha === true,
    riscos: [...new Set(texts(riscos).map((risk) => shortText(risk, 20)))].slice(0, 10),
  }));
  // Each counts as known once: what one upload repeats was said twice.
  const earlier = Map.groupBy(family.use.lines, ({ texto }) => texto);
  for (const line of lines.filter(({ rede, janela, texto }) => rede && janela && texto)) {
    const alike = earlier.get(line.texto) ?? [];
    const known = alike.find((one) => isSame(one, line));
    if (!known) {
      family.use.lines.push(line);
      continue;
    }
    alike.splice(alike.indexOf(known), 1);
    if (known.minha === line.minha) continue;
    heardAt.set(known, known.minha ? line.em : known.em);
    if (line.minha) Object.assign(known, { em: line.em, minha: true });
  }
  family.use.lines.sort((a, b) => a.em - b.em || a.id - b.id);
  forgetOld(product, family);
}

const isRisky = ({ riscos }: Line): boolean => riscos.length > 0;

/** The talks of teenagers on partner networks, which their guardians may read. */
export function supervision(product: Product): Hono<Env> {
  product.clock.timers(() =>
    [...familiesOf(product).values()].flatMap((family) =>
      family.use.lines.slice(0, 1).map((oldest) => ({ at: expiry(oldest), run: () => forgetOld(product, family) })),
    ),
  );

  return new Hono<Env>()
    .get('/v1/irc/externo/politica', (c) =>
      c.json({ menores_habilitado: true, vinculado: !!supervised(product, c.var.me.userId), retencao_dias: KEPT_DAYS }),
    )
    .post('/v1/irc/externo/conteudo', async (c) => {
      const sent = list((await body(c)).linhas);
      const family = supervised(product, c.var.me.userId);
      if (!family) throw new Refusal(403, 'só contas de 13 a 17 anos com responsável mandam conversas');
      if (sent.length > BATCH_MAX) throw new Refusal(400, `até ${BATCH_MAX} linhas de cada vez`);
      keepLines(product, family, sent);
      return c.json({});
    })
    .get('/v1/family/dependents/:user/irc-externo', (c) => {
      const family = familyFor(product, c.var.me.userId, c.req.param('user'), 'decide');
      const { janela, rede, so_riscos, antes_de } = c.req.query();
      const all = family.use.lines.toReversed();
      const found = all
        .filter((line) => (!janela || line.janela === janela) && (!rede || line.rede === rede))
        .filter((line) => (!so_riscos || isRisky(line)) && !(line.em >= Number(antes_de)));
      // The cursor of the next page is a time stamp, so all lines with the last time stamp of this page belong to it.
      const end = found[PAGE - 1]?.em ?? Number.NEGATIVE_INFINITY;
      const detail = dotted(shortText(janela, NAME_MAX), so_riscos && 'só alertas', antes_de && 'mais antigas');
      logAudit(product, family, { actor: c.var.me.userId, action: 'leu_irc_externo', detail });
      return c.json({
        retencao_dias: KEPT_DAYS,
        janelas: Array.from(Map.groupBy(all, (line) => `${line.rede} ${line.janela}`).values(), (lines) => {
          const { rede, janela, em } = lines[0]!;
          return { rede, janela, total: lines.length, riscos: lines.filter(isRisky).length, ultima_em: em };
        }),
        linhas: found.filter(({ em }) => em >= end),
      });
    });
}
