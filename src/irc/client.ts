import { own } from '../base/json';
import {
  changeWindow,
  defineStatus,
  type IrcClientState,
  type IrcWindowLine,
  isSaid,
  marcaEnvio,
  type NewLine,
  push,
  SERVER_WINDOW,
  sameName,
  windowOf,
} from './clientState';
import {
  canalValido,
  formatIrcLine,
  nickAlternativo,
  nickDoPrefixo,
  parseIrcLine,
  saslPlain,
  withoutUnprintable,
} from './codec';
import { forbidsPrivate, isChannel, isOutside, type Restriction } from './partnerNetwork';

/** For so long after the user signs on or joins, a stranger's private message may be refused as automatic. */
export const JANELA_AUTOMATICA_MS = 5000;

/** How many other nicks are tried at a sign-on, in place of one that is taken. */
const NICK_TRIES = 6;

/** Length of the suffix that tells these nicks apart. */
const NICK_SUFFIX = 2;

/** The longest nick that every network takes (RFC 2812, 1.2.1). */
const SHORT_NICK = 9;

/** Tolerated clock skew between the network and what dates the user's own lines. */
export const CLOCKS_MS = 120_000;

export interface IrcSecrets {
  senha?: string;
  sasl?: { usuario: string; senha: string };
}

export const linhasDeRegistro = ({
  nick,
  senha,
  sasl,
  usuario = nick,
  nomeReal = nick,
}: IrcSecrets & { nick: string; usuario?: string; nomeReal?: string }): string[] => [
  sasl ? formatIrcLine('CAP', 'REQ', 'sasl') : formatIrcLine('CAP', 'LS', '302'),
  ...(senha && !sasl ? [formatIrcLine('PASS', senha)] : []),
  formatIrcLine('NICK', nick),
  formatIrcLine('USER', usuario, '0', '*', nomeReal),
];

export interface LineOptions {
  agora?: number;
  /** The window that the user looks at. */
  ativa?: string;
  /** The channels to join once signed on. */
  autoJoin?: readonly string[];
  sasl?: IrcSecrets['sasl'];
  rede?: Restriction;
}

/** A received line, and what its handler makes of it: the next state and the lines to send. */
interface Step extends LineOptions {
  estado: IrcClientState;
  enviar: string[];
  agora: number;
  /** Time of the event: the network's, or else the device's. */
  em: number;
  /** Whether the network told the time (`server-time`). */
  isDated: boolean;
  params: string[];
  /** The author's nick, or the server's name. */
  de: string;
  isUser: boolean;
  isMe: boolean;
}

/** Reducer: the state after a received line, and the lines to answer with. */
export function aplicaLinha(
  state: IrcClientState,
  line: string,
  options: LineOptions = {},
): { estado: IrcClientState; enviar: string[] } {
  const message = parseIrcLine(line);
  if (!message) return { estado: state, enviar: [] };
  const { tags, prefix, command } = message;
  const params = message.params.map(withoutUnprintable);
  const de = nickDoPrefixo(prefix);
  const author = { de, isUser: prefix.includes('!'), isMe: sameName(de, state.nick) };
  const agora = options.agora ?? Date.now();
  const time = Date.parse(tags.get('time') ?? '');
  const when = { agora, em: time || agora, isDated: !!time };
  const step: Step = { ...options, ...author, ...when, estado: state, enviar: [], params };
  (own(REACTIONS, command) ?? numericReaction(command))?.(step);
  return { estado: step.estado, enviar: step.enviar };
}

type Reaction = (step: Step) => void;

const REACTIONS: Record<string, Reaction> = {
  PING: (step) => send(step, 'PONG', step.params[0] ?? ''),
  CAP: capabilities,
  AUTHENTICATE(step) {
    const { sasl, params } = step;
    if (sasl && params[0] === '+') step.enviar.push(`AUTHENTICATE ${saslPlain(sasl.usuario, sasl.senha)}`);
  },
  903: (step) => endSasl(step, 'aviso', 'Autenticado.'),
  '001': welcome,
  432: (step) => nickRefused(step, SHORT_NICK),
  433: nickTaken,
  JOIN: join,
  PART: part,
  KICK: kick,
  QUIT: quit,
  NICK: rename,
  TOPIC: (step) => topic(step, step.params, step.de),
  331: (step) => add(step, step.params[1] ?? SERVER_WINDOW, 'aviso', 'O canal não tem tópico.'),
  332: (step) => topic(step, step.params.slice(1)),
  311: (step) => about(step, ([user, host, , name]) => `é ${name} (${user}@${host})`),
  319: (step) => about(step, ([channels = '']) => `está em ${channels.trim()}`),
  353(step) {
    const [, , channel = '', names = ''] = step.params;
    addPeople(step, channel, names.split(' ').filter(Boolean));
  },
  PRIVMSG: (step) => said(step, false),
  NOTICE: (step) => said(step, !step.isUser),
  464: (step) => turnedAway(step, step.params.slice(1).join(' ')),
  465: (step) => turnedAway(step, step.params.slice(1).join(' ')),
  ERROR(step) {
    step.estado = defineStatus(step.estado, 'desconectado');
    turnedAway(step, step.params[0] ?? 'Conexão encerrada.');
  },
};

/** Keeps the first reason, which says what to do: the ERROR after it only ends the connection. */
function turnedAway(step: Step, why: string): void {
  step.estado = { ...step.estado, motivo: step.estado.motivo ?? why };
  add(step, SERVER_WINDOW, 'erro', why);
}

/** The answers to WHOIS that tell who somebody is and where. */
function about(step: Step, words: (facts: string[]) => string): void {
  const [, nick = '', ...facts] = step.params;
  add(step, SERVER_WINDOW, 'aviso', `${nick} ${words(facts)}`);
}

function numericReaction(command: string): Reaction | undefined {
  if (/^90[24-7]$/.test(command)) return (step) => endSasl(step, 'erro', 'Falha ao autenticar (SASL).');
  const tipo = /^[45]\d\d$/.test(command) ? 'erro' : /^(00[2-5]|2[56]\d|37[256])$/.test(command) && 'aviso';
  return tipo ? (step) => add(step, SERVER_WINDOW, tipo, step.params.slice(1).join(' ')) : undefined;
}

function send(step: Step, command: string, ...params: string[]): void {
  step.enviar.push(formatIrcLine(command, ...params));
}

function add(step: Step, window: string, tipo: NewLine['tipo'], texto: string, de?: string): void {
  step.estado = push(step.estado, window, { em: step.em, tipo, texto, ...(de && { de }) }, step.ativa);
}

function capabilities(step: Step): void {
  const [, subcommand = '', ...lists] = step.params;
  const answer = subcommand.toUpperCase();
  const listed = lists.at(-1) ?? '';
  if (answer === 'ACK' && step.sasl) {
    if (/\bsasl\b/.test(listed)) send(step, 'AUTHENTICATE', 'PLAIN');
  } else if (answer === 'LS' && /(^| )server-time\b/.test(listed)) send(step, 'CAP', 'REQ', 'server-time');
  else if (['ACK', 'NAK', 'LS'].includes(answer)) send(step, 'CAP', 'END');
}

function endSasl(step: Step, tipo: 'aviso' | 'erro', text: string): void {
  add(step, SERVER_WINDOW, tipo, text);
  send(step, 'CAP', 'END');
}

function welcome(step: Step): void {
  const [nick, text = 'Conectado.'] = step.params;
  const signedOn = { status: 'conectado', nick: nick || step.estado.nick, registradoEm: step.agora } as const;
  step.estado = { ...step.estado, ...signedOn, motivo: undefined };
  add(step, SERVER_WINDOW, 'aviso', text);
  for (const channel of step.autoJoin ?? [])
    if (canalValido(channel) && !isOutside(step.rede, channel)) send(step, 'JOIN', channel);
}

/** Some networks silently cut a long nick, and then also cut each other try to the same taken one. */
function nickTaken(step: Step): void {
  const [, taken = ''] = step.params;
  const { base, nick, tentativa } = step.estado;
  const tried = tentativa ? nick : base;
  const isCut = taken.length >= SHORT_NICK && tried !== taken && tried.startsWith(taken);
  nickRefused(step, isCut ? taken.length : undefined);
}

/** `longest` limits the next tries, in case the nick was too long. */
function nickRefused(step: Step, longest = Infinity): void {
  const [, nick = '', reason = ''] = step.params;
  const refusal = `Apelido ${nick} indisponível: ${reason}`.trim();
  const tentativa = step.estado.tentativa + 1;
  if (step.estado.status !== 'conectado' && tentativa > NICK_TRIES) {
    step.estado = defineStatus(step.estado, 'desconectado');
    turnedAway(step, refusal);
    return;
  }
  add(step, SERVER_WINDOW, 'erro', refusal);
  if (step.estado.status === 'conectado') return;
  const base = step.estado.base.slice(0, longest - NICK_SUFFIX);
  step.estado = { ...step.estado, base, tentativa, nick: nickAlternativo(base, tentativa) };
  send(step, 'NICK', step.estado.nick);
}

function setPeople(step: Step, channel: string, change: (people: readonly string[]) => string[]): void {
  step.estado = changeWindow(step.estado, channel, ({ pessoas = [] }) => ({ pessoas: change(pessoas) }));
}

/** The role prefixes (`@`, `+`, …) of an entry in a list of people. */
export const signsIn = (entry: string): string => entry.match(/^[~&@%+]*/)![0];

export const nickIn = (entry: string): string => entry.slice(signsIn(entry).length);

/** Deduplicated by nick: a server names somebody again, with another prefix, when their role has changed. */
const addPeople = (step: Step, channel: string, entries: string[]) =>
  setPeople(step, channel, (people) => [
    ...new Map([...people, ...entries].map((entry) => [nickIn(entry).toLowerCase(), entry])).values(),
  ]);

/** Whether an entry of a list of people is this person. */
export const names = (entry: string, nick: string): boolean => sameName(nickIn(entry), nick);

function removePerson(step: Step, channel: string, nick = step.de): void {
  if (windowOf(step.estado, channel)?.pessoas)
    setPeople(step, channel, (people) => people.filter((entry) => !names(entry, nick)));
}

const channelsOfAuthor = ({ estado, de }: Step): string[] =>
  [...estado.janelas.values()].flatMap(({ nome, pessoas }) => (pessoas?.some((one) => names(one, de)) ? [nome] : []));

const because = (reason?: string): string => (reason ? `: ${reason}` : '');

function join(step: Step): void {
  const { de, isMe } = step;
  const [channel = ''] = step.params;
  if (isOutside(step.rede, channel)) {
    if (isMe) send(step, 'PART', channel);
    return;
  }
  if (isMe) {
    step.estado = changeWindow({ ...step.estado, entrouEm: step.agora }, channel, ({ linhas }) => ({
      pessoas: [],
      entrada: step.em,
      vistoAte: linhas.findLast(isSaid)?.em,
    }));
  } else addPeople(step, channel, [de]);
  add(step, channel, 'entrada', `${de} entrou`, de);
}

function part(step: Step): void {
  const [channel = '', reason] = step.params;
  add(step, channel, 'saida', `${step.de} saiu${because(reason)}`, step.de);
  removePerson(step, channel);
}

function kick(step: Step): void {
  const [channel = '', nick = '', reason = ''] = step.params;
  // Without a reason, servers put a nick in its place.
  const why = [step.de, nick].includes(reason) ? '' : reason;
  add(step, channel, 'saida', `${nick} foi tirado por ${step.de}${because(why)}`, nick);
  removePerson(step, channel, nick);
}

/** Tells it in the private talk with the author, too: whoever takes their nick next gets what is written there. */
function addToTalk(step: Step, tipo: NewLine['tipo'], texto: string): void {
  const { de, isUser, isMe } = step;
  if (isUser && !isMe && !isChannel(de) && windowOf(step.estado, de)) add(step, de, tipo, texto, de);
}

function quit(step: Step): void {
  const { de, params } = step;
  const left = `${de} saiu da rede${because(params[0])}`;
  for (const channel of channelsOfAuthor(step)) {
    removePerson(step, channel);
    add(step, channel, 'saida', left, de);
  }
  addToTalk(step, 'saida', left);
}

function rename(step: Step): void {
  const { de, isMe } = step;
  const [nick = ''] = step.params;
  if (isMe) step.estado = { ...step.estado, nick };
  const change = `${de} agora é ${nick}`;
  const renamed = (entry: string) => (names(entry, de) ? signsIn(entry) + nick : entry);
  for (const channel of channelsOfAuthor(step)) {
    setPeople(step, channel, (people) => people.map(renamed));
    add(step, channel, 'nick', change, de);
  }
  addToTalk(step, 'nick', change);
}

function topic(step: Step, [channel = '', topico = '']: string[], de?: string): void {
  const window = windowOf(step.estado, channel);
  // At each join, also after a lost connection, the topic comes before the names. Later it answers a typed /topic.
  if (!de && window?.topico === topico && window.pessoas?.length === 0) return;
  step.estado = changeWindow(step.estado, channel, () => ({ topico }));
  add(step, channel, 'topico', `Tópico: ${topico}`, de);
}

function said(step: Step, isServerNotice: boolean): void {
  const { de, isUser, rede } = step;
  const [target = '', text = ''] = step.params;
  const inChannel = isChannel(target);
  if (inChannel ? isOutside(rede, target) : isUser && refusesPrivate(step)) return;
  const action = text.startsWith('\x01ACTION ') ? text.slice(8).replace(/\x01$/, '') : undefined;
  if (action === undefined && text.startsWith('\x01')) return;
  const window = inChannel && !isServerNotice ? target : isUser ? de : SERVER_WINDOW;
  const line = { em: step.em, tipo: action === undefined ? 'msg' : 'acao', texto: action ?? text, de } as const;
  if (inChannel && !isServerNotice) saidInChannel(step, target, line);
  else add(step, window, line.tipo, line.texto, de);
}

/** Some networks replay a channel's history to everybody who joins. What is shown already is skipped. */
function saidInChannel(step: Step, channel: string, line: NewLine): void {
  const window = windowOf(step.estado, channel);
  if (!step.isDated || !window?.entrada || line.em >= window.entrada) {
    add(step, channel, line.tipo, line.texto, line.de);
    return;
  }
  const known = window.linhas.find((one) => isSame(one, line));
  if (known) {
    // The replay proves that the line arrived, though its connection was lost before that was known.
    if (known.envio && known.texto === line.texto) step.estado = marcaEnvio(step.estado, known.id);
    return;
  }
  const old: NewLine = { ...line, antiga: true, ...(step.isMe && { minha: true }) };
  const isNews = window.vistoAte !== undefined && line.em > window.vistoAte;
  step.estado = push(step.estado, channel, old, isNews ? step.ativa : channel);
}

/** Whether a replayed line is shown already. The user's own went out in pieces; the others' times may be rounded. */
const isSame = (shown: IrcWindowLine, { de = '', tipo, texto, em }: NewLine): boolean =>
  shown.tipo === tipo &&
  sameName(shown.de ?? '', de) &&
  (shown.minha ? shown.texto.includes(texto) : shown.texto === texto) &&
  Math.abs(shown.em - em) < (shown.minha ? CLOCKS_MS : 1000);

/** Whether a private message is refused. The first refusal of each stranger right after the user came is reported. */
function refusesPrivate(step: Step): boolean {
  const { de, rede, agora, estado } = step;
  if (forbidsPrivate(rede)) return true;
  const { registradoEm = agora, entrouEm = -Infinity, avisados = [] } = estado;
  const isAutomatic =
    (rede?.bloquearJanelaAoConectar && agora - registradoEm <= JANELA_AUTOMATICA_MS) ||
    (rede?.bloquearJanelaAoEntrar && agora - entrouEm <= JANELA_AUTOMATICA_MS);
  if (!isAutomatic || windowOf(estado, de)) return false;
  if (!avisados.includes(de.toLowerCase())) {
    step.estado = { ...estado, avisados: [...avisados, de.toLowerCase()] };
    add(step, SERVER_WINDOW, 'aviso', `Conversa automática bloqueada pela rede (${de}).`);
  }
  return true;
}
