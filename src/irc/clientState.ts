export const MAX_LINHAS_JANELA = 500;

/** The name of the window that holds what the server says. */
export const SERVER_WINDOW = '';

export type IrcStatus = 'desconectado' | 'conectando' | 'registrando' | 'conectado';

export interface IrcWindowLine {
  /** Increases over all windows of a state. */
  id: number;
  em: number;
  tipo: 'msg' | 'acao' | 'aviso' | 'erro' | 'entrada' | 'saida' | 'nick' | 'topico';
  de?: string;
  /** With its colour codes. */
  texto: string;
  minha?: true;
  /** On the user's own lines: not all sent yet, or lost with the connection. Absent once sent. */
  envio?: 'saindo' | 'falhou';
  /** History: said before the user joined, and replayed by the network. */
  antiga?: true;
}

/** A channel, a private talk, or the server. */
export interface IrcWindow {
  /** As it was first written. */
  nome: string;
  linhas: readonly IrcWindowLine[];
  naoLidas: number;
  /** Nicks, each with its role prefixes. */
  pessoas?: readonly string[];
  topico?: string;
  /** When the user last joined, by the network's clock, and the time of the last message that they had by then. */
  entrada?: number;
  vistoAte?: number;
}

/** Immutable: the next state shares every window, list and line that stayed as it was. */
export interface IrcClientState {
  status: IrcStatus;
  nick: string;
  /** The nick that was asked for, and how many others were tried in its place. */
  base: string;
  tentativa: number;
  /** Keyed by name in lower case. */
  janelas: ReadonlyMap<string, IrcWindow>;
  proximoId: number;
  /** When the user last signed on, and last joined a channel. */
  registradoEm?: number;
  entrouEm?: number;
  /** Nicks, in lower case, whose refusal as automatic was reported already. */
  avisados?: readonly string[];
  /** Why the network ended the connection, in its own words. */
  motivo?: string;
}

/** Local echo of what the user sent, because servers don't send it back. */
export interface Echo {
  alvo: string;
  texto: string;
  acao?: boolean;
}

export type NewLine = Omit<IrcWindowLine, 'id'>;

const emptyWindow = (nome: string): IrcWindow => ({ nome, linhas: [], naoLidas: 0 });

export const novoEstado = (nick: string): IrcClientState => ({
  status: 'desconectado',
  nick,
  base: nick,
  tentativa: 0,
  janelas: new Map([[SERVER_WINDOW, emptyWindow(SERVER_WINDOW)]]),
  proximoId: 1,
});

export const sameName = (a: string, b: string): boolean => a.toLowerCase() === b.toLowerCase();

/** Whether the line is a message, and not a join, a leave or a note of the server. */
export const isSaid = ({ tipo }: NewLine): boolean => tipo === 'msg' || tipo === 'acao';

export const windowOf = (state: IrcClientState, name: string): IrcWindow | undefined =>
  state.janelas.get(name.toLowerCase());

/** Creates the window when it is missing. */
export function changeWindow(
  state: IrcClientState,
  name: string,
  change: (window: IrcWindow) => Partial<IrcWindow>,
): IrcClientState {
  const window = windowOf(state, name) ?? emptyWindow(name);
  return { ...state, janelas: new Map(state.janelas).set(name.toLowerCase(), { ...window, ...change(window) }) };
}

/** Appends a line, which counts as read in the `active` window. */
export function push(state: IrcClientState, name: string, line: NewLine, active?: string): IrcClientState {
  const isUnread = isSaid(line) && !line.minha && (active === undefined || !sameName(active, name));
  return changeWindow({ ...state, proximoId: state.proximoId + 1 }, name, ({ linhas, naoLidas }) => ({
    linhas: [...linhas.slice(1 - MAX_LINHAS_JANELA), { id: state.proximoId, ...line }],
    naoLidas: naoLidas + Number(isUnread),
  }));
}

/** The lines of a window that came after the one with this id. */
export function linesAfter({ linhas }: IrcWindow, id: number): IrcWindowLine[] {
  let first = linhas.length;
  while (first > 0 && linhas[first - 1]!.id > id) first -= 1;
  return linhas.slice(first);
}

export const abreJanela = (state: IrcClientState, name: string): IrcClientState =>
  windowOf(state, name) ? state : changeWindow(state, name, () => ({}));

export const marcaLida = (state: IrcClientState, name: string): IrcClientState =>
  windowOf(state, name)?.naoLidas ? changeWindow(state, name, () => ({ naoLidas: 0 })) : state;

/** Appends a local echo, dated no earlier than the last line: with clock skew, an answer could precede its question. */
export function aplicaEco(state: IrcClientState, { alvo, texto, acao }: Echo, agora = Date.now()): IrcClientState {
  const em = Math.max(agora, windowOf(state, alvo)?.linhas.at(-1)?.em ?? 0);
  return push(state, alvo, { em, tipo: acao ? 'acao' : 'msg', de: state.nick, texto, minha: true }, alvo);
}

/** The window that holds this line. */
export const windowWith = (state: IrcClientState, lineId: number): IrcWindow | undefined =>
  [...state.janelas.values()].find(({ linhas }) => linhas.some(({ id }) => id === lineId));

/** Sets whether a line is being sent or failed; without `envio` it counts as sent. */
export function marcaEnvio(state: IrcClientState, lineId: number, envio?: IrcWindowLine['envio']): IrcClientState {
  const window = windowWith(state, lineId);
  if (!window) return state;
  const marked = ({ envio: _, ...line }: IrcWindowLine) => ({ ...line, ...(envio && { envio }) });
  return changeWindow(state, window.nome, ({ linhas }) => ({
    linhas: linhas.map((line) => (line.id === lineId && line.envio !== envio ? marked(line) : line)),
  }));
}

export const avisoLocal = (
  state: IrcClientState,
  name: string,
  tipo: IrcWindowLine['tipo'],
  texto: string,
  em = Date.now(),
): IrcClientState => push(state, name, { em, tipo, texto });

export const defineStatus = (state: IrcClientState, status: IrcStatus): IrcClientState => ({ ...state, status });

const STATUS_LABELS = {
  desconectado: 'Desconectado',
  conectando: 'Conectando…',
  registrando: 'Entrando…',
  conectado: 'Conectado',
};

export const rotuloStatus = (status: IrcStatus): string => STATUS_LABELS[status];
