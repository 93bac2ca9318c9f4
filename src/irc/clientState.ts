export const MAX_LINHAS_JANELA = 500;

/** The name of the window that holds what the server says. */
export const SERVER_WINDOW = '';

export type IrcStatus = 'desconectado' | 'conectando' | 'registrando' | 'conectado';

export interface IrcWindowLine {
  /** Grows over all windows of a state. */
  id: number;
  em: number;
  tipo: 'msg' | 'acao' | 'aviso' | 'erro' | 'entrada' | 'saida' | 'nick' | 'topico';
  de?: string;
  /** With its colour codes. */
  texto: string;
  minha?: true;
  /** Of a line of one's own that is not all out yet, or that didn't get to the network. */
  envio?: 'saindo' | 'falhou';
  /** Said before the user came, and told by the network then. */
  antiga?: true;
}

/** A channel, a private talk, or the server. */
export interface IrcWindow {
  /** As it was first written. */
  nome: string;
  linhas: readonly IrcWindowLine[];
  naoLidas: number;
  /** Each with the sign of their role. */
  pessoas?: readonly string[];
  topico?: string;
  /** The name that its room keeps, where that isn't the window's own: a private talk takes its person's next nick. */
  sala?: string;
  /** The rooms of earlier talks that were joined to this one. */
  unidas?: readonly string[];
  /** When the user last came, by the network's clock, and the last thing said in here that they had seen then. */
  entrada?: number;
  vistoAte?: number;
}

/** Never changed in place: the next state shares every window, list and line that stayed as it was. */
export interface IrcClientState {
  status: IrcStatus;
  nick: string;
  /** The nick that was asked for, and how many others were tried in its place. */
  base: string;
  tentativa: number;
  /** By name in lower case. */
  janelas: ReadonlyMap<string, IrcWindow>;
  proximoId: number;
  /** When the user last signed on, and last joined a channel. */
  registradoEm?: number;
  entrouEm?: number;
  /** The nicks, in lower case, whose automatic talk was refused and told of. */
  avisados?: readonly string[];
  /** Why the network ended the connection, in its own words. */
  motivo?: string;
}

/** What the user sent: servers don't send it back. */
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

/** Whether somebody said it, as opposed to coming, going and the server's notes. */
export const isSaid = ({ tipo }: NewLine): boolean => tipo === 'msg' || tipo === 'acao';

export const windowOf = (state: IrcClientState, name: string): IrcWindow | undefined =>
  state.janelas.get(name.toLowerCase());

/** The name of a window's room, which never changes. */
export const salaDe = ({ sala, nome }: IrcWindow): string => sala ?? nome.toLowerCase();

const salasDe = (window: IrcWindow): string[] => [salaDe(window), ...(window.unidas ?? [])];

function newWindow(state: IrcClientState, nome: string): IrcWindow {
  const sala = nome.toLowerCase();
  const isTaken = [...state.janelas.values()].some((window) => salasDe(window).includes(sala));
  return { ...emptyWindow(nome), ...(isTaken && { sala: `${sala}~${state.proximoId}` }) };
}

/** Makes the window when it is missing. */
export function changeWindow(
  state: IrcClientState,
  name: string,
  change: (window: IrcWindow) => Partial<IrcWindow>,
): IrcClientState {
  const window = windowOf(state, name) ?? newWindow(state, name);
  return { ...state, janelas: new Map(state.janelas).set(name.toLowerCase(), { ...window, ...change(window) }) };
}

/** Follows the person of a private talk to their next nick, and joins an earlier talk under that one. */
export function renameTalk(state: IrcClientState, from: string, to: string): IrcClientState {
  const talk = windowOf(state, from);
  if (!talk) return state;
  const janelas = new Map(state.janelas);
  janelas.delete(from.toLowerCase());
  const earlier = janelas.get(to.toLowerCase());
  const { linhas = [], naoLidas = 0 } = earlier ?? {};
  janelas.set(to.toLowerCase(), {
    ...talk,
    nome: to,
    sala: salaDe(talk),
    ...(earlier && { unidas: [...(talk.unidas ?? []), ...salasDe(earlier)] }),
    linhas: [...linhas, ...talk.linhas].sort((a, b) => a.id - b.id).slice(-MAX_LINHAS_JANELA),
    naoLidas: naoLidas + talk.naoLidas,
  });
  return { ...state, janelas };
}

/** What is said in the `active` window counts as read. */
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

/** Others' lines bear the network's time: by the device's, an answer could seem to come before what it answers. */
export function aplicaEco(state: IrcClientState, { alvo, texto, acao }: Echo, agora = Date.now()): IrcClientState {
  const em = Math.max(agora, windowOf(state, alvo)?.linhas.at(-1)?.em ?? 0);
  return push(state, alvo, { em, tipo: acao ? 'acao' : 'msg', de: state.nick, texto, minha: true }, alvo);
}

/** The window that holds this line, whatever it is called by now. */
export const windowWith = (state: IrcClientState, lineId: number): IrcWindow | undefined =>
  [...state.janelas.values()].find(({ linhas }) => linhas.some(({ id }) => id === lineId));

/** Puts another record in the place of a line that went out, or didn't. */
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
