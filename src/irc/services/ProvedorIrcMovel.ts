import { Followed } from '../../base/listeners';
import { queue, within } from '../../base/promises';
import type { ChatLine, MemberEntry, RoomEntry } from '../../session/records';
import { type ExternalRooms, idSalaExterna } from '../../session/rooms/externalRooms';
import { apelidoDaConta } from '../accountNick';
import { names } from '../client';
import { type IrcStatus, type IrcWindow, isSaid, linesAfter, SERVER_WINDOW, sameName, windowOf } from '../clientState';
import { canalValido, nickValido } from '../codec';
import {
  canalPermitido,
  type IrcServerEntry,
  isActive,
  isChannel,
  listedName,
  NO_PRIVATE,
  notListed,
  type PartnerChannel,
  type PartnerNetwork,
  type SavedPartnerChannel,
} from '../partnerNetwork';
import { canaisDe, sameChannel } from '../savedChannels';
import { type EnviadorSupervisao, INTERVALO_SUPERVISAO_MS } from './EnviadorSupervisao';
import { PeopleCounts, type ReportPeople } from './PeopleCounts';
import { SessaoIrc } from './SessaoIrc';
import type { IrcTransport } from './transport';
import { isBlocked, linhasDaJanela, membrosDaJanela, resumoDaJanela, type WindowContext } from './windowRooms';

export interface PartnerProviderOptions {
  redes: readonly PartnerNetwork[];
  userId: string;
  criaTransporte(): IrcTransport | null;
  /** Uploads lines for the guardian of a supervised account; absent for others. */
  enviador?: EnviadorSupervisao;
  guardadas: readonly SavedPartnerChannel[];
  aoGuardar(saved: SavedPartnerChannel[]): void;
  reportaPessoas?: ReportPeople;
  /** Why the account may not speak; empty when it may. */
  impedimento?(): Promise<string>;
  agora?: () => number;
  esperaReconexao?: (tries: number) => number;
}

export type OpenResult = { id: string; erro?: undefined } | { erro: string; id?: undefined };

interface PartnerConnection {
  rede: PartnerNetwork;
  servidor: IrcServerEntry;
  sessao: SessaoIrc;
  /** Replaced whenever a field changes, because the rooms' records are memoized by it. */
  context: WindowContext;
  /** Reconnections tried since the last sign-on. */
  tentativas: number;
  /** Runs until the next reconnection. */
  timer?: ReturnType<typeof setTimeout>;
  fim(): void;
}

const TRIES = 6;
const UNKNOWN_NETWORK = { erro: 'Esta rede não é parceira do Vorla.' };
/** Timeout of the last upload: one that hangs must not keep the user on the networks. */
const LAST_FLUSH_MS = 10_000;
/** Timeout for asking our servers whether the account may speak. Without an answer, the previous one holds. */
const PERMISSION_WAIT_MS = 1500;
/**
 * Commands that tell others nothing, so a silenced account may use them: looking, opening a talk, and leaving without a
 * reason.
 */
const SAYS_NOTHING = /^\s*\/((whois|w|names)(\s.*)?|(msg|query|q)(\s+\S+)?|part|leave|quit|disconnect|topic)\s*$/i;

export const espera = (tries: number): number => Math.min(60_000, 3000 * 2 ** tries);

/** Presents the device's own IRC connections, one for each network in use, as rooms of the chat. Started once. */
export class ProvedorIrcMovel extends Followed implements ExternalRooms {
  private readonly options: PartnerProviderOptions;
  private readonly apelido: string;
  private readonly conexoes = new Map<string, PartnerConnection>();
  /** Closed rooms, each with the id of the first line after the closing. */
  private readonly ocultas = new Map<string, number>();
  private guardadas: SavedPartnerChannel[];
  private bloqueados: ReadonlySet<string> = new Set();
  private readonly counts?: PeopleCounts;
  private readonly timerEnvio?: ReturnType<typeof setInterval>;
  private encerrado = false;
  /** A queue, so that lines go out in the order in which they were typed. */
  private readonly inTurn = queue();
  private impedimento = '';

  constructor(options: PartnerProviderOptions) {
    super();
    const { userId, guardadas, reportaPessoas, agora = Date.now, enviador } = options;
    this.options = options;
    this.apelido = apelidoDaConta(userId);
    this.guardadas = [...guardadas];
    this.counts = reportaPessoas && new PeopleCounts(reportaPessoas, agora);
    if (enviador) this.timerEnvio = setInterval(() => this.descarrega(), INTERVALO_SUPERVISAO_MS);
  }

  get supervisionada(): boolean {
    return !!this.options.enviador;
  }

  inicia(): void {
    for (const entry of this.guardadas) this.retoma(entry);
  }

  /** Merges channels that the account turns out to have, unless the user has closed them here. */
  junta(more: readonly SavedPartnerChannel[]): void {
    for (const entry of more) {
      if (this.isSaved(entry) || this.ocultas.has(idSalaExterna(entry.redeId, entry.nome))) continue;
      this.guardadas.push(entry);
      this.retoma(entry);
    }
  }

  /** Hides what these people say. */
  bloqueia(personIds: readonly string[]): void {
    this.bloqueados = new Set(personIds.map((id) => id.toLowerCase()));
    for (const connection of this.conexoes.values())
      connection.context = { ...connection.context, bloqueados: this.bloqueados };
    this.emit();
  }

  canaisParceiros(): PartnerChannel[] {
    return this.options.redes
      .filter(isActive)
      .flatMap(({ id, nome, canais }) =>
        canais.filter(canalValido).map((canal) => ({ id: idSalaExterna(id, canal), redeId: id, rede: nome, canal })),
      );
  }

  canaisAbertos(): Record<string, string[]> {
    return canaisDe(this.guardadas);
  }

  abrirCanal(redeId: string, channel: string): OpenResult {
    const network = this.network(redeId);
    if (!network) return UNKNOWN_NETWORK;
    const isAllowed = canalValido(channel) && canalPermitido(network, channel);
    return isAllowed ? this.abre(network, channel) : { erro: notListed(channel) };
  }

  abrirConversa(redeId: string, nick: string): OpenResult {
    const network = this.network(redeId);
    if (!network) return UNKNOWN_NETWORK;
    if (!network.permitePv) return { erro: NO_PRIVATE };
    return nickValido(nick) ? this.abre(network, nick) : { erro: 'Apelido inválido.' };
  }

  openDm(personId: string): string {
    const [redeId, nick] = partsOf(personId);
    if (!nick) throw new Error('Esta pessoa não é de uma rede parceira.');
    const { id, erro } = this.abrirConversa(redeId, nick);
    if (id === undefined) throw new Error(erro);
    return id;
  }

  summaries(): RoomEntry[] {
    return [...this.conexoes.values()].flatMap((connection) =>
      [...connection.sessao.estado.janelas.values()]
        .filter((window) => this.visivel(connection, window))
        .map((window) => resumoDaJanela(window, connection.context)),
    );
  }

  has(roomId: string): boolean {
    const found = this.achar(roomId);
    return !!found && this.visivel(found.connection, found.window);
  }

  /** Status of the connection on which the room lives. */
  status(roomId: string): IrcStatus | undefined {
    return this.achar(roomId)?.connection.sessao.estado.status;
  }

  /** Why the network ended the connection, when it said so. */
  motivo(roomId: string): string {
    return this.achar(roomId)?.connection.sessao.estado.motivo ?? '';
  }

  /** Reconnects at once, also after the automatic retries have run out. */
  religa(roomId: string): void {
    if (this.status(roomId) === 'desconectado') this.achar(roomId)?.connection.sessao.conectar();
  }

  religaTodas(): void {
    for (const connection of this.conexoes.values()) {
      if (connection.sessao.estado.status !== 'desconectado') continue;
      clearTimeout(connection.timer);
      Object.assign(connection, { timer: undefined, tentativas: 0 });
      connection.sessao.conectar();
    }
  }

  timeline(roomId: string): ChatLine[] {
    const found = this.achar(roomId);
    return found ? linhasDaJanela(found.window, found.connection.context) : [];
  }

  members(roomId: string): MemberEntry[] {
    const found = this.achar(roomId);
    return found ? membrosDaJanela(found.window, found.connection.context) : [];
  }

  async refusal(text: string): Promise<string> {
    if (SAYS_NOTHING.test(text)) return '';
    const asked = this.options.impedimento?.().catch(() => undefined);
    const answer = asked && within(PERMISSION_WAIT_MS, asked);
    this.impedimento = (await this.inTurn(async () => answer)) ?? this.impedimento;
    return this.impedimento;
  }

  submit(roomId: string, text: string): string {
    const found = this.achar(roomId);
    if (!found) return 'Esta conversa não está mais aberta.';
    if (/^\s*\/(join|j|entrar)(\s|$)/i.test(text))
      return 'Aqui o /join entra em canais do Vorla, não da rede parceira. Canais parceiros abrem pelo Descobrir.';
    const { sessao } = found.connection;
    const lastId = sessao.estado.proximoId - 1;
    sessao.ativa = found.window.nome;
    sessao.digita(text);
    sessao.ativa = SERVER_WINDOW;
    const added = linesAfter(windowOf(sessao.estado, found.window.nome)!, lastId);
    return added.find(({ tipo }) => tipo === 'erro')?.texto ?? '';
  }

  async resend(roomId: string, lineId: string): Promise<void> {
    const refusal = await this.refusal('');
    const found = this.achar(roomId);
    if (!found) return;
    const { sessao } = found.connection;
    if (refusal) sessao.recusa(found.window.nome, refusal);
    else sessao.reenvia(found.window.nome, Number(lineId.split(':').at(-1)));
  }

  markRead(roomId: string): void {
    const found = this.achar(roomId);
    if (found?.window.naoLidas) glanceAt(found.connection, found.window.nome);
  }

  /** Leaves and hides the room. Its window and lines stay, for when it is opened again. */
  close(roomId: string): void {
    const found = this.achar(roomId);
    if (!found) return;
    const { sessao, servidor, rede } = found.connection;
    const { nome } = found.window;
    if (isChannel(nome)) sessao.sai(nome);
    servidor.autoJoin = servidor.autoJoin.filter((channel) => !sameName(channel, nome));
    this.ocultas.set(roomId, sessao.estado.proximoId);
    this.save(this.guardadas.filter((entry) => !sameChannel(entry, { redeId: rede.id, nome: nome.toLowerCase() })));
    this.emit();
  }

  async descarrega(): Promise<void> {
    const { enviador } = this.options;
    for (const { sessao, rede } of this.conexoes.values()) enviador?.coleta(sessao, rede.id, sessao.estado);
    await enviador?.descarrega();
  }

  async encerra(): Promise<void> {
    if (this.encerrado) return;
    await within(LAST_FLUSH_MS, this.descarrega());
    this.encerrado = true;
    clearInterval(this.timerEnvio);
    this.counts?.stop();
    for (const { timer, fim, sessao } of this.conexoes.values()) {
      clearTimeout(timer);
      fim();
      sessao.fechar();
    }
    this.conexoes.clear();
    this.emit();
  }

  private network(redeId: string): PartnerNetwork | undefined {
    return this.options.redes.find((network) => network.id === redeId && isActive(network));
  }

  private retoma({ redeId, nome }: SavedPartnerChannel): void {
    const network = this.network(redeId);
    const name = isChannel(nome) ? listedName(network, nome) : nome;
    if (network && name) this.conecta(network, name);
  }

  private abre(network: PartnerNetwork, name: string): OpenResult {
    const connection = this.conecta(network, name);
    if (!connection) return { erro: 'Não foi possível conectar agora.' };
    glanceAt(connection, name);
    const id = idSalaExterna(network.id, name);
    this.ocultas.delete(id);
    const entry = { redeId: network.id, nome: name.toLowerCase() };
    if (isChannel(name) && !this.isSaved(entry)) this.save([...this.guardadas, entry]);
    return { id };
  }

  /** Returns the network's connection, opening it if needed, and joins the channel when `name` is one. */
  private conecta(network: PartnerNetwork, name: string): PartnerConnection | undefined {
    const known = this.conexoes.get(network.id);
    const connection = known ?? this.newConnection(network);
    if (!connection) return undefined;
    const { sessao, servidor, timer } = connection;
    if (isChannel(name)) {
      if (!servidor.autoJoin.some((channel) => sameName(channel, name))) servidor.autoJoin.push(name);
      // Race: the answer to a PART may still be on its way.
      const isOut = this.ocultas.has(idSalaExterna(network.id, name)) || !isInside(sessao, name);
      if (isOut && sessao.estado.status === 'conectado') sessao.digita(`/join ${name}`);
    }
    if (!known || (isChannel(name) && sessao.estado.status === 'desconectado' && !timer)) sessao.conectar();
    return connection;
  }

  private newConnection(rede: PartnerNetwork): PartnerConnection | undefined {
    const { criaTransporte, redes, agora, userId } = this.options;
    const transporte = !this.encerrado && this.apelido && criaTransporte();
    if (!transporte) return undefined;
    const { id: redeId, nome, host, porta, tls } = rede;
    const servidor = { id: `auto-${redeId}`, redeId, nome, host, porta, tls, nick: this.apelido, autoJoin: [] };
    const sessao = new SessaoIrc({ servidor, redes, transporte, agora });
    const context = { redeId, redeNome: nome, nick: this.apelido, meuUserId: userId, bloqueados: this.bloqueados };
    const fim = sessao.subscribe(() => this.mudou(connection));
    const connection: PartnerConnection = { rede, servidor, sessao, context, tentativas: 0, fim };
    this.conexoes.set(redeId, connection);
    return connection;
  }

  private mudou(connection: PartnerConnection): void {
    const { sessao, rede, context } = connection;
    const { status, nick } = sessao.estado;
    if (nick !== context.nick) connection.context = { ...context, nick };
    if (status === 'conectado') connection.tentativas = 0;
    if (status === 'desconectado' && !connection.timer && connection.tentativas < TRIES) this.tryLater(connection);
    this.options.enviador?.coleta(sessao, rede.id, sessao.estado);
    this.contaPessoas(connection);
    this.emit();
  }

  private tryLater(connection: PartnerConnection): void {
    const { esperaReconexao = espera } = this.options;
    connection.timer = setTimeout(() => {
      connection.timer = undefined;
      if (connection.sessao.estado.status === 'desconectado') connection.sessao.conectar();
    }, esperaReconexao(connection.tentativas));
    connection.tentativas += 1;
  }

  private contaPessoas(connection: PartnerConnection): void {
    for (const [name, window] of connection.sessao.estado.janelas)
      if (window.pessoas && isChannel(name) && isRoom(connection, window))
        this.counts?.count(connection.rede.id, name, window.pessoas.length);
  }

  private achar(roomId: string): { connection: PartnerConnection; window: IrcWindow } | undefined {
    const [redeId, name] = partsOf(roomId);
    const connection = this.conexoes.get(redeId);
    const window = connection?.sessao.estado.janelas.get(name);
    return connection && window && isRoom(connection, window) ? { connection, window } : undefined;
  }

  /** A closed private talk returns with the other person's next message. Blocked people can't bring a talk about. */
  private visivel(connection: PartnerConnection, window: IrcWindow): boolean {
    if (!isRoom(connection, window)) return false;
    const { nome, linhas } = window;
    const closedAt = this.ocultas.get(resumoDaJanela(window, connection.context).id);
    if (isChannel(nome)) return !closedAt;
    if (isBlocked(nome, connection.context)) return !closedAt && (!linhas.length || linhas.some(({ minha }) => minha));
    return !closedAt || linesAfter(window, closedAt - 1).some((line) => isSaid(line) && !line.minha);
  }

  private isSaved(entry: SavedPartnerChannel): boolean {
    return this.guardadas.some((one) => sameChannel(one, entry));
  }

  private save(channels: SavedPartnerChannel[]): void {
    this.guardadas = channels;
    this.options.aoGuardar([...channels]);
  }
}

/** Network and name from the id of a room or a person; empty for any other id. */
function partsOf(id: string): [network: string, name: string] {
  const [, network = '', name = ''] = id.match(/^irc:([^:]+):(.+)$/s) ?? [];
  return [network, name];
}

/** Only permitted channels are rooms: a server can bring about the window of any, with a topic or a list of names. */
const isRoom = ({ rede }: PartnerConnection, { nome }: IrcWindow): boolean =>
  isChannel(nome) ? canalPermitido(rede, nome) : nome !== SERVER_WINDOW;

/** An estimate: the names follow the user's own join, and may still be on their way. */
function isInside({ estado }: SessaoIrc, channel: string): boolean {
  const { pessoas, linhas = [] } = windowOf(estado, channel) ?? {};
  const last = linhas.at(-1)?.tipo;
  if (!pessoas || last === 'erro') return false;
  return pessoas.length ? pessoas.some((entry) => names(entry, estado.nick)) : last !== 'saida';
}

/** Opens a window and marks it read, but leaves none active: only the room's screen knows when it is looked at. */
function glanceAt({ sessao }: PartnerConnection, name: string): void {
  sessao.seleciona(name, true);
  sessao.ativa = SERVER_WINDOW;
}
