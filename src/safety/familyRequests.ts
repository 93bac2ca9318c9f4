/*
 * Builds the Portuguese wording for the requests of a dependent: titles, row lines, age tags and
 * the facts that help to decide. `requestFacts` takes its facts from `channelFacts` or
 * `personFacts`, adds the open reports and puts the alerts first. `requestLine` then searches the
 * finished texts of those facts, so their wording matters to code as well as to readers. Nothing
 * here keeps state; the current time comes in as `now`, which defaults to the clock.
 */
import { bandLabel, MIN_AGE } from '../account/age';
import type { ApprovedEntry, FamilyRequest, RequestInfo } from '../api/family';
import { DAY } from '../base/calendar';
import { counted, dotted } from '../base/strings';
import { handleOf, localpart } from '../text/nick';
import type { NameOf } from './familyTexts';

type Asked = Pick<FamilyRequest, 'kind' | 'info'>;

export interface RequestFact {
  text: string;
  alert: boolean;
}

/** "há 3 dias", "há 1 ano e 2 meses" */
export function accountAge(since: number, now = Date.now()): string {
  // Counts full spans of 24 hours, not calendar dates: an account made 23 hours ago is "desde
  // hoje" even after midnight. A `since` in the future gives a negative number and ends there too.
  const days = Math.floor((now - since) / DAY);
  if (days < 1) return 'desde hoje';
  if (days < 31) return `há ${counted(days, 'dia')}`;
  const [from, to] = [new Date(since), new Date(now)];
  // Calendar months from the month numbers alone, the day of the month left aside: 15 January to
  // 10 March gives 2.
  const begun = 12 * (to.getFullYear() - from.getFullYear()) + to.getMonth() - from.getMonth();
  // Takes one off while the last month is incomplete: for 15 January to 10 March, 10 < 15 turns 2
  // into 1. The minimum of 1 matters when clocks go back, as 31 full days from 00:30 on the 1st
  // can then end at 23:30 on the 31st of the same month.
  const months = Math.max(1, begun - Number(to.getDate() < from.getDate()));
  const years = months >= 12 && counted(Math.floor(months / 12), 'ano');
  // The filter drops a part that is zero or false, so 14 months read "há 1 ano e 2 meses", 12 read
  // "há 1 ano" and 5 name no years.
  return `há ${[years, months % 12 && counted(months % 12, 'mês', 'meses')].filter(Boolean).join(' e ')}`;
}

/** `name` is the other side's. */
export function requestTitle({ kind, info }: Asked, name: string, depName: string): string {
  // Only 'in' means that the other side asked. Any other direction, a missing one too, puts the
  // dependent first.
  const [asks, asked] = info.direction === 'in' ? [name, depName] : [depName, name];
  switch (kind) {
    case 'friend':
      return `${asks} quer ser amigo de ${asked}`;
    case 'channel':
      return `Entrar em ${info.alias ? `#${info.alias}` : name}`;
    case 'call':
      return `Chamada com ${name}, de fora dos contatos`;
    case 'dm':
      return `${asks} quer conversar com ${asked}`;
    case 'bot':
      return `Usar ${info.name || name}`;
    default:
      return '';
  }
}

/** Whether the title of such a request names the dependent too. */
export const titleNamesBoth = ({ kind }: Asked): boolean => kind === 'friend' || kind === 'dm';

export function requestUnlocks(kind: string, name: string): string {
  if (kind === 'channel') return 'O que libera: entrar e conversar neste canal.';
  if (kind === 'bot') return 'O que libera: usar este app ou bot.';
  // Friend, call and dm requests share this sentence, and so does a kind that is not known here.
  return `O que libera: amizade, mensagens diretas e chamadas com ${name}.`;
}

/** What helps to decide, the alerts first. */
export function requestFacts({ kind, info }: Asked, now = Date.now()): RequestFact[] {
  if (kind === 'bot') return [];
  const { reports_open: reports = 0 } = info;
  // The sort is stable, so this order survives within the alerts and within the rest. An adult
  // with an old account, no friends in common and no reports gives "Adulto (18+)", "Nenhum amigo
  // em comum", "No Vorla há …", "Nenhuma denúncia em aberto". Facts that don't apply come as falsy
  // values and must be filtered out before the sort reads `alert`.
  return [
    ...(kind === 'channel' ? channelFacts(info) : personFacts(info, now)),
    reports > 0
      ? fact(counted(reports, 'denúncia aberta', 'denúncias abertas'), true)
      : fact('Nenhuma denúncia em aberto'),
  ]
    .filter((one) => !!one)
    .sort((a, b) => Number(b.alert) - Number(a.alert));
}

const fact = (text: string, alert = false): RequestFact => ({ text, alert });

function channelFacts({ min_age = MIN_AGE, name, alias }: RequestInfo) {
  // A lower minimum age is shown as MIN_AGE, and only one above it is an alert. The name is added
  // only where it tells more than the alias, which the title already shows.
  return [
    fact(`Canal ${Math.max(min_age, MIN_AGE)}+`, min_age > MIN_AGE),
    name && alias && name !== alias && fact(name),
  ];
}

const bandFact = (band: string): string =>
  band === '18+' ? 'Adulto (18+)' : band === '13-17' ? '13 a 17 anos' : `Idade ${bandLabel(band).toLowerCase()}`;

/**
 * Missing values are not treated alike. No `since` and no count of mutual friends are alerts,
 * while an undefined count of common channels leaves that fact out; only a real 0 says "Nenhum
 * canal em comum". An account stops being an alert for its age at exactly 7 days.
 */
function personFacts(info: RequestInfo, now: number) {
  const { band, verified, since, mutual_friends: friends = 0, common_channels: channels, sanctions = 0 } = info;
  const friendNames = (info.mutual_names ?? []).map(localpart);
  // Keeps what stands before the first colon, so "jogos:servidor" becomes "#jogos".
  const channelNames = (info.common_names ?? []).map((name) => `#${name.split(':')[0]}`);
  return [
    band && fact(bandFact(band), band === '18+' || band === 'unknown'),
    verified && fact('Conta verificada pela equipe'),
    since ? fact(`No Vorla ${accountAge(since, now)}`, now - since < 7 * DAY) : fact('Conta sem data de entrada', true),
    friends ? fact(inCommon(friends, 'amigo', 'amigos', friendNames)) : fact('Nenhum amigo em comum', true),
    channels !== undefined &&
      fact(channels ? inCommon(channels, 'canal', 'canais', channelNames) : 'Nenhum canal em comum'),
    sanctions > 0 && fact(`${counted(sanctions, 'sanção', 'sanções')} da equipe`, true),
  ];
}

function inCommon(count: number, one: string, many: string, names: string[]): string {
  // The list of names may be shorter than the count: 5 friends with 2 names end in " e mais 3".
  // Without names the text stops after "em comum" and this part goes unused.
  const more = count > names.length ? ` e mais ${count - names.length}` : '';
  return `${counted(count, one, many)} em comum${names.length ? `: ${names.join(', ')}${more}` : ''}`;
}

export function requestName({ kind, target, info }: FamilyRequest, name: NameOf): string {
  if (kind === 'channel') return info.alias ? `#${info.alias}` : target;
  return (kind === 'bot' && info.name) || name(target);
}

/**
 * `own` must come without a "#", since one is put before it.
 */
export function approvedName({ kind, target, name: own }: ApprovedEntry, name: NameOf): string {
  if (kind === 'channel') return `#${own || target}`;
  return (kind === 'bot' && own) || name(target);
}

/**
 * Short words by kind: `title` heads a page and `phrase` follows a name in a row. Lookups fall
 * back to the bot's words for a kind that isn't listed, whereas `requestTitle` gives an empty
 * text.
 */
const WORDS = {
  friend: { phrase: 'quer ser amigo', title: 'Pedido de amizade' },
  channel: { phrase: 'pedido para entrar', title: 'Pedido para entrar' },
  call: { phrase: 'chamada de fora dos contatos', title: 'Chamada de fora dos contatos' },
  dm: { phrase: 'quer conversar', title: 'Pedido de conversa' },
  bot: { phrase: 'pedido para usar', title: 'Pedido de app' },
};

export const pageTitle = ({ kind }: Asked): string => (WORDS[kind] ?? WORDS.bot).title;

/** What a request's row says behind the other side's name: the title, if it was the dependent who asked. */
export const requestPhrase = (request: Asked, name: string, depName: string): string =>
  titleNamesBoth(request) && request.info.direction !== 'in'
    ? requestTitle(request, name, depName)
    : (WORDS[request.kind] ?? WORDS.bot).phrase;

/** The handle of the account behind a display name, which anybody can copy; empty for a channel or an app. */
export const accountOf = ({ target }: { target: string }, depId: string): string =>
  target.startsWith('@') ? handleOf(target, depId) : '';

export const attemptsText = ({ attempts }: FamilyRequest): string => (attempts > 1 ? `${attempts} tentativas` : '');

/** The second line of a request's row. */
export function requestLine(request: FamilyRequest, phrase: string, now = Date.now()): string {
  const { name, alias } = request.info;
  const facts = requestFacts(request, now).map(({ text }) => text);
  // Matches the wording of `inCommon` and of the two "Nenhum … em comum" facts. Whoever rewords
  // those must change this search as well.
  const shared = facts.find((text) => text.includes('em comum') && !text.includes('Nenhum'));
  // Something in common wins over any alert: an adult with 2 mutual friends shows the friends, not
  // "Adulto (18+)". Otherwise the first fact stands, which is an alert if there is one. A bot has
  // no facts and so no detail.
  const detail = request.kind === 'channel' ? (name === alias ? '' : name) : (shared ?? facts[0]);
  return dotted(phrase, detail?.toLowerCase(), attemptsText(request));
}

/**
 * Gives no tag for a person whose band is missing or is neither of the two compared here.
 */
export function ageTag({ kind, info: { min_age = MIN_AGE, band } }: Asked): RequestFact | undefined {
  if (kind === 'channel') return fact(`${min_age}+`, min_age > MIN_AGE);
  if (band === '18+' || band === '13-17') return fact(bandLabel(band), band === '18+');
}

export function ageDescription({ kind, info: { min_age = MIN_AGE, band } }: Asked): string {
  if (kind === 'channel') return `canal ${min_age}+`;
  if (!band) return '';
  // `bandFact` would put "Idade" before any other band, so those take the bare label. '18+' gives
  // "adulto (18+)".
  return (band === '18+' || band === '13-17' ? bandFact(band) : bandLabel(band)).toLowerCase();
}
