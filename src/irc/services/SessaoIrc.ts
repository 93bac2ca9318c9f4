import { Followed } from '../../base/listeners';
import { erroServidor, NO_PARTNER, redePermitida } from '../access';
import { aplicaLinha, type IrcSecrets, linhasDeRegistro, names } from '../client';
import {
  abreJanela,
  aplicaEco,
  avisoLocal,
  defineStatus,
  type IrcClientState,
  marcaEnvio,
  marcaLida,
  novoEstado,
  SERVER_WINDOW,
  windowOf,
  windowWith,
} from '../clientState';
import { formatIrcLine, parseIrcLine } from '../codec';
import { type IrcServerEntry, isChannel, type PartnerNetwork } from '../partnerNetwork';
import { notInside, refusalMeaning } from '../refusals';
import { GOODBYE, interpretaEntrada } from '../typed';
import { linhaSegura } from '../wire';
import { PacedLines } from './PacedLines';
import type { IrcTransport, TransportStatus } from './transport';

interface Options {
  servidor: IrcServerEntry;
  redes: readonly PartnerNetwork[];
  transporte: IrcTransport;
  agora?: () => number;
  segredos?: IrcSecrets;
}

const NOT_CONNECTED = 'Ainda não conectado.';

const REFUSALS = /^[45]\d\d$/;
/** Refusals that name a nick instead of a window. */
const NICK_REFUSALS = /^43\d$|^447$/;
const NO_SUCH_NICK = '401';
const CANNOT_SEND = '404';
const WHOIS_ANSWERS = /^31[19]$/;

/** Heartbeat: after so much silence the network gets a PING, sooner when something was written to it. */
const SILENCE_MS = 60_000;
const UNANSWERED_MS = 5000;
/** Timeout for the answer to a PING, and for each step of signing on. */
const REPLY_MS = 30_000;

/** A typed line to send, with the id of its local echo. */
interface Outgoing {
  line: string;
  shownAs?: number;
}

/** One connection to one partner network. It never reconnects by itself; its windows outlive the socket. */
export class SessaoIrc extends Followed {
  estado: IrcClientState;
  /** Null when the server is no active partner. */
  readonly rede: PartnerNetwork | null;
  /** The window that typed lines go to. */
  ativa = SERVER_WINDOW;
  private readonly options: Options;
  private readonly now: () => number;
  /** Where the user last wrote something. */
  private typedIn = SERVER_WINDOW;
  private isClosed = false;
  private readonly outgoing = new PacedLines<Outgoing>((one) => this.write(one));
  /** Lines written since the network was last heard: lost, if the connection turns out to be dead. */
  private unanswered: Outgoing[] = [];
  /** After a lost connection, what is left to send of a line, by the id of its local echo. */
  private readonly unsent = new Map<number, Outgoing[]>();
  private silence?: ReturnType<typeof setTimeout>;
  private isAsked = false;

  constructor(options: Options) {
    super();
    const { host, porta, tls, nick } = options.servidor;
    this.options = options;
    this.now = options.agora ?? Date.now;
    this.estado = novoEstado(nick);
    this.rede = redePermitida(options.redes, host, porta, tls);
  }

  /** Returns the refusal; empty when the connection is under way. */
  conectar(): string {
    const { redes, servidor, transporte } = this.options;
    const refusal = erroServidor(redes, servidor) || (this.rede ? '' : NO_PARTNER);
    if (refusal) {
      this.disconnected('erro', refusal);
      return refusal;
    }
    this.isClosed = false;
    this.change({ ...defineStatus(this.estado, 'conectando'), tentativa: 0, motivo: undefined });
    transporte.onLinha((line) => this.recebe(line));
    transporte.onStatus((status) => this.follow(status));
    transporte.conectar(servidor);
    this.expectAnswer();
    return '';
  }

  recebe(line: string): void {
    if (this.isClosed) return;
    this.unanswered = [];
    const { servidor, segredos } = this.options;
    const { estado, enviar } = aplicaLinha(this.estado, line, {
      agora: this.now(),
      ativa: this.ativa,
      autoJoin: servidor.autoJoin,
      sasl: segredos?.sasl,
      rede: this.rede,
    });
    this.change(this.withAnswer(estado, line));
    this.send(enviar);
    if (estado.status === 'desconectado') this.drop();
    else if (estado.status === 'conectado') this.askAfter(SILENCE_MS);
    else this.expectAnswer();
  }

  digita(text: string): void {
    const input = interpretaEntrada(text, this.ativa, this.rede);
    if (input.tipo === 'nada') return;
    this.typedIn = this.ativa;
    if (input.tipo === 'erro') this.recusa(this.ativa, input.texto);
    else if (input.tipo === 'abrir') this.seleciona(input.alvo, true);
    else if (this.estado.status !== 'conectado') this.recusa(this.ativa, NOT_CONNECTED);
    else {
      const { linhas, eco } = input;
      if (eco) this.change(aplicaEco(this.estado, eco, this.now()));
      const shownAs = eco && this.estado.proximoId - 1;
      this.sendTyped(linhas.map((line) => ({ line, shownAs })));
    }
  }

  /** Retries a line that failed, or what was left of it. */
  reenvia(window: string, lineId: number): void {
    const left = this.unsent.get(lineId);
    if (!left) return;
    if (this.estado.status !== 'conectado') this.recusa(window, NOT_CONNECTED);
    else {
      this.unsent.delete(lineId);
      this.change(marcaEnvio(this.estado, lineId));
      this.sendTyped(left);
    }
  }

  /** Shows in a window why something was not done. */
  recusa(window: string, why: string): void {
    this.change(avisoLocal(this.estado, window, 'erro', why, this.now()));
  }

  /** Makes a window the active one and marks it read; with `open`, a missing one is made. */
  seleciona(name: string, open = false): void {
    this.ativa = name;
    this.change(marcaLida(open ? abreJanela(this.estado, name) : this.estado, name));
  }

  /** Leaves a channel at once, and takes back the lines that still wait to be sent to it. */
  sai(channel: string): void {
    if (this.estado.status !== 'conectado') return;
    const ids = new Set(windowOf(this.estado, channel)?.linhas.map(({ id }) => id));
    this.lose(this.outgoing.take(({ shownAs }) => !!shownAs && ids.has(shownAs)));
    this.digita(`/part ${channel}`);
  }

  fechar(): void {
    if (this.isClosed) return;
    if (this.estado.status === 'conectado') this.send([formatIrcLine('QUIT', GOODBYE)]);
    this.isClosed = true;
    this.change(defineStatus(this.estado, 'desconectado'));
    this.drop();
  }

  private follow({ estado, detalhe }: TransportStatus): void {
    if (this.isClosed) return;
    if (estado === 'fechado') this.disconnected('aviso', 'Conexão encerrada.');
    else if (estado === 'erro') this.disconnected('erro', `Falha na conexão${detalhe ? `: ${detalhe}` : ''}.`);
    else {
      this.change(defineStatus(this.estado, 'registrando'));
      const { nick } = this.options.servidor;
      // Some networks turn away a user name with anything but letters and digits.
      const usuario = nick.replace(/[^a-z\d]/gi, '') || 'vorla';
      this.send(linhasDeRegistro({ ...this.options.segredos, nick, usuario }));
      this.expectAnswer();
    }
  }

  /** No screen shows the server's window, so an answer or a refusal is told also where it was asked for. */
  private withAnswer(state: IrcClientState, line: string): IrcClientState {
    const { command = '', params = [] } = parseIrcLine(line) ?? {};
    const [, name = ''] = params;
    const isAnswer = WHOIS_ANSWERS.test(command);
    if (state.status !== 'conectado' || !(isAnswer || REFUSALS.test(command))) return state;
    const namesNick = NICK_REFUSALS.test(command) || (command === NO_SUCH_NICK && !windowOf(state, name));
    const place = isAnswer || (namesNick && !isChannel(name)) ? this.typedIn : name;
    const told = windowOf(state, SERVER_WINDOW)?.linhas.at(-1);
    const window = windowOf(state, place);
    if (!place || !told || !window) return state;
    const isOut = command === CANNOT_SEND && !!window.pessoas && !window.pessoas.some((one) => names(one, state.nick));
    const text = isOut ? notInside(name) : refusalMeaning(command, name);
    return avisoLocal(state, place, told.tipo, text ?? told.texto, this.now());
  }

  private disconnected(kind: 'aviso' | 'erro', text: string): void {
    this.change(avisoLocal(defineStatus(this.estado, 'desconectado'), SERVER_WINDOW, kind, text, this.now()));
    this.drop();
  }

  private sendTyped(lines: Outgoing[]): void {
    this.outgoing.add(lines);
    const shownAs = lines[0]?.shownAs;
    if (shownAs && this.isWaiting(shownAs)) this.change(marcaEnvio(this.estado, shownAs, 'saindo'));
  }

  private isWaiting(lineId: number): boolean {
    return this.outgoing.has(({ shownAs }) => shownAs === lineId);
  }

  private write(one: Outgoing): void {
    const { line, shownAs } = one;
    this.send([line]);
    if (!shownAs) return;
    if (!this.unanswered.length && !this.isAsked) this.askAfter(UNANSWERED_MS);
    this.unanswered.push(one);
    const { envio } = windowWith(this.estado, shownAs)?.linhas.find(({ id }) => id === shownAs) ?? {};
    if (envio && !this.isWaiting(shownAs)) this.change(marcaEnvio(this.estado, shownAs));
  }

  /** Closes the connection. What was not confirmed or not sent yet is lost with it. */
  private drop(): void {
    clearTimeout(this.silence);
    this.options.transporte.fechar();
    const lost = [...this.unanswered, ...this.outgoing.clear()];
    this.unanswered = [];
    this.lose(lost);
  }

  /** Keeps lost lines for a retry, and marks their local echoes as failed. */
  private lose(lost: readonly Outgoing[]): void {
    let state = this.estado;
    for (const one of lost) {
      if (!one.shownAs) continue;
      this.unsent.set(one.shownAs, [...(this.unsent.get(one.shownAs) ?? []), one]);
      state = marcaEnvio(state, one.shownAs, 'falhou');
    }
    if (state !== this.estado) this.change(state);
  }

  private askAfter(ms: number): void {
    this.isAsked = false;
    clearTimeout(this.silence);
    this.silence = setTimeout(() => {
      this.send([formatIrcLine('PING', 'vorla')]);
      this.expectAnswer();
    }, ms);
  }

  private expectAnswer(): void {
    this.isAsked = true;
    clearTimeout(this.silence);
    this.silence = setTimeout(() => this.disconnected('erro', 'A rede não respondeu.'), REPLY_MS);
  }

  private send(lines: string[]): void {
    for (const line of lines) this.options.transporte.enviar(linhaSegura(line));
  }

  private change(state: IrcClientState): void {
    this.estado = state;
    this.emit();
  }
}
