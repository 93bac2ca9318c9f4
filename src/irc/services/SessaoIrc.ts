import { Followed } from '../../base/listeners';
import { erroServidor, NO_PARTNER, redePermitida } from '../access';
import { aplicaLinha, type IrcSecrets, linhasDeRegistro } from '../client';
import {
  abreJanela,
  aplicaEco,
  avisoLocal,
  defineStatus,
  type IrcClientState,
  marcaLida,
  novoEstado,
  SERVER_WINDOW,
  windowOf,
} from '../clientState';
import { formatIrcLine, parseIrcLine } from '../codec';
import type { IrcServerEntry, PartnerNetwork } from '../partnerNetwork';
import { GOODBYE, interpretaEntrada } from '../typed';
import { linhaSegura } from '../wire';
import type { IrcTransport, TransportStatus } from './transport';

interface Options {
  servidor: IrcServerEntry;
  redes: readonly PartnerNetwork[];
  transporte: IrcTransport;
  agora?: () => number;
  segredos?: IrcSecrets;
}

/** The replies that refuse a message, a join or a topic, and name where. */
const REFUSALS = /^(40[134]|442|47[1-7]|482)$/;

/** One connection to one partner network. It never connects again by itself; its windows outlive the socket. */
export class SessaoIrc extends Followed {
  estado: IrcClientState;
  /** Null when the server is no active partner. */
  readonly rede: PartnerNetwork | null;
  /** The window that typed lines go to. */
  ativa = SERVER_WINDOW;
  private readonly options: Options;
  private readonly now: () => number;
  private isClosed = false;

  constructor(options: Options) {
    super();
    const { host, porta, tls, nick } = options.servidor;
    this.options = options;
    this.now = options.agora ?? Date.now;
    this.estado = novoEstado(nick);
    this.rede = redePermitida(options.redes, host, porta, tls);
  }

  /** Answers the refusal, or nothing when the connection is under way. */
  conectar(): string {
    const { redes, servidor, transporte } = this.options;
    const refusal = erroServidor(redes, servidor) || (this.rede ? '' : NO_PARTNER);
    if (refusal) {
      this.disconnected('erro', refusal);
      return refusal;
    }
    this.isClosed = false;
    this.change(defineStatus(this.estado, 'conectando'));
    transporte.onLinha((line) => this.recebe(line));
    transporte.onStatus((status) => this.follow(status));
    transporte.conectar(servidor);
    return '';
  }

  recebe(line: string): void {
    if (this.isClosed) return;
    const { servidor, segredos } = this.options;
    const { estado, enviar } = aplicaLinha(this.estado, line, {
      agora: this.now(),
      ativa: this.ativa,
      autoJoin: servidor.autoJoin,
      sasl: segredos?.sasl,
      rede: this.rede,
    });
    this.change(this.withRefusal(estado, line));
    this.send(enviar);
  }

  digita(text: string): void {
    const input = interpretaEntrada(text, this.ativa, this.rede);
    const refuse = (why: string) => this.change(avisoLocal(this.estado, this.ativa, 'erro', why, this.now()));
    if (input.tipo === 'nada') return;
    if (input.tipo === 'erro') refuse(input.texto);
    else if (input.tipo === 'abrir') this.seleciona(input.alvo, true);
    else if (this.estado.status !== 'conectado') refuse('Ainda não conectado.');
    else {
      this.send(input.linhas);
      if (input.eco) this.change(aplicaEco(this.estado, input.eco, this.now()));
    }
  }

  /** Makes a window the active one and marks it read; with `open`, a missing one is made. */
  seleciona(name: string, open = false): void {
    this.ativa = name;
    this.change(marcaLida(open ? abreJanela(this.estado, name) : this.estado, name));
  }

  fechar(): void {
    if (this.isClosed) return;
    if (this.estado.status === 'conectado') this.send([formatIrcLine('QUIT', GOODBYE)]);
    this.isClosed = true;
    this.options.transporte.fechar();
    this.change(defineStatus(this.estado, 'desconectado'));
  }

  private follow({ estado, detalhe }: TransportStatus): void {
    if (this.isClosed) return;
    if (estado === 'fechado') this.disconnected('aviso', 'Conexão encerrada.');
    else if (estado === 'erro') this.disconnected('erro', `Falha na conexão${detalhe ? `: ${detalhe}` : ''}.`);
    else {
      this.change(defineStatus(this.estado, 'registrando'));
      this.send(linhasDeRegistro({ ...this.options.segredos, nick: this.options.servidor.nick }));
    }
  }

  /** No screen shows the server's window, so a refusal is told also where it happened. */
  private withRefusal(state: IrcClientState, line: string): IrcClientState {
    const { command = '', params = [] } = parseIrcLine(line) ?? {};
    const [, name] = params;
    if (!name || !REFUSALS.test(command) || !windowOf(state, name)) return state;
    return avisoLocal(state, name, 'erro', params.slice(1).join(' '), this.now());
  }

  private disconnected(kind: 'aviso' | 'erro', text: string): void {
    this.change(avisoLocal(defineStatus(this.estado, 'desconectado'), SERVER_WINDOW, kind, text, this.now()));
  }

  private send(lines: string[]): void {
    for (const line of lines) this.options.transporte.enviar(linhaSegura(line));
  }

  private change(state: IrcClientState): void {
    this.estado = state;
    this.emit();
  }
}
