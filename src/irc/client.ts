import { own } from '../base/json';
import {
  changeWindow,
  defineStatus,
  type IrcClientState,
  type NewLine,
  push,
  SERVER_WINDOW,
  sameName,
  windowOf,
} from './clientState';
import { canalValido, formatIrcLine, nickAlternativo, nickDoPrefixo, parseIrcLine, saslPlain } from './codec';
import { forbidsPrivate, isChannel, isOutside, type Restriction } from './partnerNetwork';

/** For how long after signing on or joining a stranger's private message may be refused as a robot's. */
export const JANELA_AUTOMATICA_MS = 5000;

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

/** One received line while it is applied. */
interface Step extends LineOptions {
  estado: IrcClientState;
  enviar: string[];
  agora: number;
  params: string[];
  /** The author's nick, or the server's name. */
  de: string;
  isUser: boolean;
  isMe: boolean;
}

/** The state after a received line, and the lines to answer with. */
export function aplicaLinha(
  state: IrcClientState,
  line: string,
  options: LineOptions = {},
): { estado: IrcClientState; enviar: string[] } {
  const message = parseIrcLine(line);
  if (!message) return { estado: state, enviar: [] };
  const { prefix, command, params } = message;
  const de = nickDoPrefixo(prefix);
  const author = { de, isUser: prefix.includes('!'), isMe: sameName(de, state.nick) };
  const step: Step = { ...options, ...author, estado: state, enviar: [], agora: options.agora ?? Date.now(), params };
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
  432: nickRefused,
  433: nickRefused,
  JOIN: join,
  PART: part,
  QUIT: quit,
  NICK: rename,
  TOPIC: (step) => topic(step, step.params, step.de),
  332: (step) => topic(step, step.params.slice(1)),
  353(step) {
    const [, , channel = '', names = ''] = step.params;
    addPeople(step, channel, names.split(' ').filter(Boolean));
  },
  PRIVMSG: (step) => said(step, false),
  NOTICE: (step) => said(step, !step.isUser),
  ERROR(step) {
    step.estado = defineStatus(step.estado, 'desconectado');
    add(step, SERVER_WINDOW, 'erro', step.params[0] ?? 'Conexão encerrada.');
  },
};

function numericReaction(command: string): Reaction | undefined {
  if (/^90[24-7]$/.test(command)) return (step) => endSasl(step, 'erro', 'Falha ao autenticar (SASL).');
  const tipo = /^[45]\d\d$/.test(command) ? 'erro' : /^(00[2-5]|2[56]\d|37[256])$/.test(command) && 'aviso';
  return tipo ? (step) => add(step, SERVER_WINDOW, tipo, step.params.slice(1).join(' ')) : undefined;
}

function send(step: Step, command: string, ...params: string[]): void {
  step.enviar.push(formatIrcLine(command, ...params));
}

function add(step: Step, window: string, tipo: NewLine['tipo'], texto: string, de?: string): void {
  step.estado = push(step.estado, window, { em: step.agora, tipo, texto, ...(de && { de }) }, step.ativa);
}

function capabilities(step: Step): void {
  const [, subcommand = '', granted = ''] = step.params;
  const answer = subcommand.toUpperCase();
  if (answer === 'ACK' && step.sasl) {
    if (/\bsasl\b/.test(granted)) send(step, 'AUTHENTICATE', 'PLAIN');
  } else if (['ACK', 'NAK', 'LS'].includes(answer)) send(step, 'CAP', 'END');
}

function endSasl(step: Step, tipo: 'aviso' | 'erro', text: string): void {
  add(step, SERVER_WINDOW, tipo, text);
  send(step, 'CAP', 'END');
}

function welcome(step: Step): void {
  const [nick, text = 'Conectado.'] = step.params;
  step.estado = { ...step.estado, status: 'conectado', nick: nick || step.estado.nick, registradoEm: step.agora };
  add(step, SERVER_WINDOW, 'aviso', text);
  for (const channel of step.autoJoin ?? [])
    if (canalValido(channel) && !isOutside(step.rede, channel)) send(step, 'JOIN', channel);
}

function nickRefused(step: Step): void {
  const [, nick = '', reason = ''] = step.params;
  add(step, SERVER_WINDOW, 'erro', `Apelido ${nick} indisponível: ${reason}`.trim());
  if (step.estado.status === 'conectado') return;
  const tentativa = step.estado.tentativa + 1;
  step.estado = { ...step.estado, tentativa, nick: nickAlternativo(step.estado.base, tentativa) };
  send(step, 'NICK', step.estado.nick);
}

function setPeople(step: Step, channel: string, change: (people: readonly string[]) => string[]): void {
  step.estado = changeWindow(step.estado, channel, ({ pessoas = [] }) => ({ pessoas: change(pessoas) }));
}

const addPeople = (step: Step, channel: string, entries: string[]) =>
  setPeople(step, channel, (people) => [...new Set([...people, ...entries])]);

/** Whether an entry of a list of people is this person. */
export const names = (entry: string, nick: string): boolean => sameName(entry.replace(/^[~&@%+]/, ''), nick);

const removeAuthor = (step: Step, channel: string) =>
  setPeople(step, channel, (people) => people.filter((entry) => !names(entry, step.de)));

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
    step.estado = { ...step.estado, entrouEm: step.agora };
    setPeople(step, channel, () => []);
  } else addPeople(step, channel, [de]);
  add(step, channel, 'entrada', `${de} entrou`, de);
}

function part(step: Step): void {
  const [channel = '', reason] = step.params;
  add(step, channel, 'saida', `${step.de} saiu${because(reason)}`, step.de);
  if (windowOf(step.estado, channel)?.pessoas) removeAuthor(step, channel);
}

function quit(step: Step): void {
  for (const channel of channelsOfAuthor(step)) {
    removeAuthor(step, channel);
    add(step, channel, 'saida', `${step.de} saiu da rede${because(step.params[0])}`, step.de);
  }
}

function rename(step: Step): void {
  const { de, isMe } = step;
  const [nick = ''] = step.params;
  if (isMe) step.estado = { ...step.estado, nick };
  const renamed = (entry: string) => (names(entry, de) ? entry.match(/^[~&@%+]*/)![0] + nick : entry);
  for (const channel of channelsOfAuthor(step)) {
    setPeople(step, channel, (people) => people.map(renamed));
    add(step, channel, 'nick', `${de} agora é ${nick}`, de);
  }
}

function topic(step: Step, [channel = '', topico = '']: string[], de?: string): void {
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
  add(step, window, action === undefined ? 'msg' : 'acao', action ?? text, de);
}

/** Tells once of each stranger who is refused for writing right after the user came. */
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
