/*
 * Fills the demo with a supervised family and a case for the staff, and can keep the staff
 * answering afterwards. demoSafety first adds two accounts to the shared people map, because
 * demoFamily and makeTalk look them up there; the channels and the other people it names must
 * exist by then. demoFamily plays requests and decisions through the product's own functions and
 * shifts their dates afterwards, so its order of steps matters. staffAnswers relies on the staff
 * role that demoSafety sets.
 */
import { DAY, HOUR, MINUTE } from '../../src/base/calendar';
import { roomOf } from '../homeserver/events';
import { createAccount } from '../homeserver/identity';
import { changeMembership } from '../homeserver/rooms';
import { channelNamed } from '../product/channels/channelRooms';
import { changeRules, decide } from '../product/family/decisions';
import { type Family, logAudit, waiting } from '../product/family/family';
import { holds } from '../product/family/gate';
import { link } from '../product/family/links';
import { keepLines } from '../product/family/supervision';
import { dayOf } from '../product/family/usage';
import { befriend } from '../product/people/people';
import type { Product } from '../product/product';
import { actOnReport, fileReport, reportsOf } from '../product/safety/reports';
import { impose } from '../product/safety/sanctions';
import { staffOf } from '../product/safety/staff';
import { answerTicket, openTicket, ticketsOf } from '../product/safety/tickets';
import { type Demo, makeTalk } from './rooms';

const TEENAGER = { nick: 'bel', password: 'brigadeiro-de-colher' };
const STAFF = { nick: 'equipe', password: 'de-olho-na-rede' };

/** More accounts that one can sign in as. */
export const SAFETY_ACCOUNTS = [
  { ...TEENAGER, who: "marina's daughter of 15" },
  { ...STAFF, who: "the network's staff: type /watch #cafe in #ajuda" },
];

/** Screen time in minutes, from six days ago to today. */
const WEEK = [70, 95, 40, 180, 110, 85, 45];
/** How much of it each channel took, in tenths; the empty name stands for the rest of the app. */
const SHARES = { jogos: 4, musica: 2, '': 4 };

/** Window, author, text and alerts. */
const PARTNER_LINES = [
  ['#anime', 'kaori', 'alguém viu o episódio de ontem?'],
  ['#anime', 'bel', 'vi!! aquele final 😱'],
  ['#anime', 'tetsu', 'sem spoiler, gente'],
  ['#desenho', 'bel', 'terminei meu primeiro desenho em aquarela'],
  ['#desenho', 'mari_art', 'ficou lindo! que papel você usou?'],
  ['#desenho', 'bel', 'um de 300g que ganhei de aniversário'],
  ['#anime', 'zed77', 'bel, me passa seu número pra gente conversar fora daqui', 'contato'],
  ['#anime', 'bel', 'não passo não'],
  ['#anime', 'zed77', 'é segredo, não conta pros seus pais', 'segredo'],
  ['#anime', 'kaori', 'zed77, para com isso. já chamei um op'],
];

function fillWeek(product: Product, { use, version }: Family): void {
  const now = product.clock.now();
  const label = 'Celular Android';
  use.devices.set('CELULAR', { label, at: now - 20 * MINUTE, room: '', version });
  for (const [index, minutes] of WEEK.entries()) {
    // The last entry of WEEK is today: index 6 gives `now`, and index 0 gives six days before it.
    const at = now - (WEEK.length - 1 - index) * DAY;
    use.activity.push({ at: at - 2 * MINUTE, kind: 'session', detail: label });
    // The tenths add up to 10, so a day is shared out in full: 70 minutes become 28 for jogos, 14
    // for musica and 28 for the rest.
    for (const [name, tenths] of Object.entries(SHARES)) {
      const room = name && channelNamed(product, name).roomId;
      use.times.push({ day: dayOf(at), device: 'CELULAR', room, ms: (minutes * tenths * MINUTE) / 10 });
    }
  }
  // The list may already hold entries from before this week, so it is put in order of time, oldest
  // first.
  use.activity.sort((a, b) => a.at - b.at);
}

function demoFamily(demo: Demo): void {
  const { hs, product, people } = demo;
  const now = product.clock.now();
  const id = (nick: string) => product.userId(nick);
  const [marina, bel] = [product.account(id('marina')), product.account(id(TEENAGER.nick))];
  // Counted back from now, so that she is 15 on whatever day the demo starts: 5621 days are more
  // than fifteen years and less than sixteen. The slice keeps the date without the time.
  bel.birthday.nascimento = new Date(now - 15.4 * 365 * DAY).toISOString().slice(0, 10);
  // She joins before the link exists, and so before the rule that channels need approval.
  for (const name of ['jogos', 'musica', 'ajuda'])
    changeMembership(hs, roomOf(hs, channelNamed(product, name).roomId), bel.userId, bel.userId, 'join');
  const family = link(product, marina, bel);
  const talk = 'bel: mãe, posso entrar no canal de cinema?\nmarina: vou olhar o pedido e já te digo';
  makeTalk(demo, { people: ['marina', TEENAGER.nick], talk }, now - 9 * HOUR);

  logAudit(product, family, { actor: marina.userId, action: 'vinculo' });
  changeRules(product, family, marina.userId, { dm_approved_only: true, channels_need_approval: true });
  changeRules(product, family, marina.userId, { daily_limit_min: 180 });
  // With `dm_approved_only` set above, this leaves a request waiting, which the next line picks as
  // the first one and decides. In another order there would be nothing to decide.
  holds(product, bel.userId, 'dm', id('duda'), { direction: 'out' });
  decide(product, family, marina.userId, waiting(family)[0]!, true);
  befriend(bel, product.account(id('duda')), now - 7 * DAY);
  // Backdated, as if all of it had happened a week ago.
  for (const entry of [...family.audit, ...family.use.activity, ...family.approved, ...bel.notices])
    entry.at -= 7 * DAY;
  // The holds further down come after this loop, which would otherwise give their requests a
  // decision date too.
  for (const request of family.requests) request.decided_at = now - 7 * DAY;

  for (const nick of people.keys()) product.account(id(nick)).since = now - 420 * DAY;
  holds(product, bel.userId, 'channel', channelNamed(product, 'cinema').roomId, { alias: 'cinema', min_age: 13 });
  for (const _ of [1, 2]) holds(product, bel.userId, 'friend', id('vitor'), { direction: 'in' });
  // Has to follow the shift by seven days, or this week's activity would be moved back as well.
  fillWeek(product, family);
  // Whatever follows the text in a row goes into `riscos`; a row without alerts gets an empty
  // list. The lines are three minutes apart, starting a day ago, so index 6 stands 18 minutes
  // after the first.
  const lines = PARTNER_LINES.map(([janela, de, texto, ...riscos], index) => {
    const em = now - DAY + index * 3 * MINUTE;
    return { rede_id: 'vizinha', janela, de, texto, em, minha: de === TEENAGER.nick, riscos };
  });
  keepLines(product, family, lines);
}

/** marina's family, and what went on between rafael and the staff. */
export function demoSafety(demo: Demo): void {
  const { hs, product, people } = demo;
  for (const { nick, password } of [TEENAGER, STAFF]) people.set(nick, createAccount(hs, nick, password));
  demoFamily(demo);

  const [staff, rafael] = [product.account(product.userId(STAFF.nick)), product.account(product.userId('rafael'))];
  staff.birthday.nascimento = '1988-03-02';
  // The role is set before the calls below that name this account as the one who acts.
  staffOf(product).set(staff.userId, 'super');
  changeMembership(hs, roomOf(hs, channelNamed(product, 'ajuda').roomId), staff.userId, staff.userId, 'join');
  impose(product, rafael, 'advertir', 'pegue mais leve com a torcida adversária no #futebol.', undefined, staff.userId);
  // rafael stands on both sides: warned by the staff above, he is now the author of a report and
  // of a ticket, and both are dealt with at once.
  const report = fileReport(product, rafael.userId, { kind: 'user', target: product.userId('vitor') }, 'spam');
  actOnReport(product, staff.userId, report, 'advertir', 'propaganda repetida nos canais');
  const ticket = openTicket(product, rafael.userId, 'Como faço para registrar um canal no meu nome?');
  answerTicket(product, staff.userId, ticket, 'Oi, rafael! Abra o menu do canal e toque em Registrar canal.');
}

/**
 * For a report both delays count from its creation, so it is closed 17 seconds after it is taken
 * up. For a ticket this one counts from its last update.
 */
const TAKE_UP_MS = 3000;
const DECISION_MS = 20_000;

/** Lets the demo's staff answer every ticket, and take up and close every report. It punishes nobody. */
export function staffAnswers(product: Product): void {
  const by = product.userId(STAFF.nick);
  // Call this after demoSafety: without the role it returns before any timer is registered.
  if (!staffOf(product).has(by)) return;
  const said = 'Recebemos a sua mensagem e já estamos olhando. Se lembrar de mais algum detalhe, escreva aqui.';
  // The callback builds its list from the tickets and reports as they stand when it is called, so
  // one whose status has moved on no longer yields the old step.
  product.clock.timers(() => [
    ...ticketsOf(product)
      .filter(({ status }) => status === 'aberto')
      .map((ticket) => ({ at: ticket.updated + TAKE_UP_MS, run: () => answerTicket(product, by, ticket, said) })),
    ...reportsOf(product).flatMap((report) => {
      const step = (ms: number, action: 'analisar' | 'descartar') => ({
        at: report.created + ms,
        run: () => actOnReport(product, by, report, action, ''),
      });
      // A report yields one step at a time, chosen by its status. For any other status the empty
      // array adds nothing to the flattened list.
      if (report.status === 'aberta') return step(TAKE_UP_MS, 'analisar');
      return report.status === 'em_analise' ? step(DECISION_MS, 'descartar') : [];
    }),
  ]);
}
