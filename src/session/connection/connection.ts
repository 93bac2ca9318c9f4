import type { MatrixClient } from 'matrix-js-sdk';
import { record } from '../../base/json';
import { ANSWER_MS } from '../../base/promises';
import { moveTo } from '../matrixInternals';
import { buscarEntradasWellKnown, Entradas } from './entradas';

const CHECK_MS = 30_000;
/** How far a sync's long poll may exceed the timeout that it asks for, before its connection counts as dead. */
const SYNC_GRACE_MS = 15_000;
/** Timeout of the first sync, for a big account or after a long absence, on a slow line. */
const FIRST_SYNC_MS = 600_000;
/** Timeout of what a start waits for before it shows anything. It goes on without these answers. */
export const PROBE_MS = 5000;
/** The longest wait after a 429. A proxy may name hours, since it counts a whole school as one address. */
const RETRY_AFTER_S = 60;
/** Requests without a timeout: files, and the backup of all keys. */
const IS_LARGE = /\/(media|room_keys)\//;

interface Flight {
  entry: string;
  control: AbortController;
  isSync: boolean;
  isFirstSync: boolean;
  /** The deadline of its answer; none for what is large. */
  due?: number;
}

const addressOf = (request: RequestInfo | URL): string =>
  typeof request === 'string' ? request : 'href' in request ? request.href : request.url;

function flightOf(address: string, entry: string, isStarting: boolean, hasSynced: boolean): Flight {
  const [path = '', query = ''] = address.split('?');
  const params = new URLSearchParams(query);
  const isSync = path.endsWith('/sync');
  const isFirstSync = isSync && !hasSynced;
  const syncLimit = isFirstSync ? FIRST_SYNC_MS : Number(params.get('timeout')) + SYNC_GRACE_MS;
  // Later the library asks for the versions to learn whether the server is back, which may be on a slow line.
  const otherLimit = isStarting && path.endsWith('/versions') ? PROBE_MS : ANSWER_MS;
  const limit = isSync ? syncLimit : IS_LARGE.test(path) ? undefined : otherLimit;
  return { entry, control: new AbortController(), isSync, isFirstSync, due: limit && Date.now() + limit };
}

/** Cache busting: another `timeout` keeps a server from answering a repeated sync of everything from an old cache. */
const askedAnew = (address: string): string =>
  address.includes('since=') ? address : address.replace('timeout=0', `timeout=${Date.now() % 1_000_000}`);

const isRepeatable = (address: string, init?: RequestInit): boolean =>
  !!init && (init.method !== 'POST' || address.includes('/_matrix/media/'));

function withShortWait(answer: Response): Response {
  const wait = answer.headers.get('retry-after') ?? '';
  const seconds = Number(wait) || (Date.parse(wait) - Date.now()) / 1000;
  if (!(seconds > RETRY_AFTER_S)) return answer;
  const headers = new Headers(answer.headers);
  headers.set('retry-after', String(RETRY_AFTER_S));
  return Object.defineProperty(answer, 'headers', { value: headers });
}

/** Carries the Matrix client's requests over the homeserver's best address, with failover between several. */
export class Connection {
  readonly entradas: Entradas;
  /** How far the server's clock is ahead of the device's by the Date of its answers, which not every browser shows. */
  clockAheadByDate = 0;
  private readonly emVoo = new Set<Flight>();
  private readonly cortados = new WeakSet<AbortController>();
  private client?: MatrixClient;
  private entradaTimer?: ReturnType<typeof setInterval>;
  private verificando = false;
  private stopped = false;
  private hasSynced = false;

  constructor(entries: string[]) {
    this.entradas = new Entradas(entries);
  }

  /** The client's HTTP function. */
  readonly buscar: typeof fetch = async (request, init) => {
    const address = addressOf(request);
    const entry = this.entradas.todas.find((known) => address.startsWith(`${known}/`));
    if (!entry) return fetch(request, init);
    const isStarting = !this.client?.getSyncState();
    const flight = flightOf(address, entry, isStarting, this.hasSynced);
    const { control, due, isSync, isFirstSync } = flight;
    // The library's own timeout would abort a first sync much earlier.
    const signal = isFirstSync ? undefined : init?.signal;
    const follow = () => control.abort(signal?.reason);
    const limit = due && setTimeout(() => this.giveUp(flight), due - Date.now());
    if (signal?.aborted) follow();
    signal?.addEventListener('abort', follow, { once: true });
    this.emVoo.add(flight);
    try {
      const answer = await fetch(isFirstSync ? askedAnew(address) : request, { ...init, signal: control.signal });
      const date = Date.parse(answer.headers.get('date') ?? '');
      if (isSync && date) this.clockAheadByDate = date - Date.now();
      if (answer.status === 429) return withShortWait(answer);
      return isSync ? this.asSync(answer) : answer;
    } catch (error) {
      if (!this.cortados.has(control)) throw error;
      const next = this.entradas.atual;
      // Idempotent requests are repeated over the new address.
      if (next !== entry && isRepeatable(address, init)) return this.buscar(address.replace(entry, next), init);
      throw new TypeError('entrada trocada');
    } finally {
      this.emVoo.delete(flight);
      clearTimeout(limit);
      signal?.removeEventListener('abort', follow);
    }
  };

  /** Chooses the best address, and goes on probing while there are several. */
  async prepararEntradas(client: MatrixClient): Promise<void> {
    this.client = client;
    this.entradas.juntar(await buscarEntradasWellKnown(this.entradas.atual));
    if (this.stopped) return;
    this.trocarEntrada(await this.entradas.escolher());
    if (this.entradas.varias && !this.stopped) this.entradaTimer = setInterval(() => this.verificarEntrada(), CHECK_MS);
  }

  /** The sync can't reach the server. */
  falhou(): Promise<void> {
    this.entradas.falhou();
    return this.verificarEntrada();
  }

  /** The app is back in the foreground: requests whose deadline passed while it slept are aborted and retried. */
  resume(): void {
    for (const flight of this.emVoo) if (flight.due && flight.due < Date.now()) this.giveUp(flight);
    this.client?.retryImmediately();
  }

  stop(): void {
    this.stopped = true;
    clearInterval(this.entradaTimer);
    for (const { control, isFirstSync } of this.emVoo) if (isFirstSync) control.abort();
  }

  /**
   * Fails the reading of what is no sync, such as a maintenance page in JSON. The library would take it for one, forget
   * how far it was, and ask again at once.
   */
  private asSync(answer: Response): Response {
    const read = answer.json.bind(answer);
    const value = async () => {
      const sync = record(await read());
      if (!sync.next_batch) throw new SyntaxError('the response is no sync');
      this.hasSynced = true;
      return sync;
    };
    return Object.defineProperty(answer, 'json', { value });
  }

  private async verificarEntrada(): Promise<void> {
    if (this.verificando || this.stopped || !this.entradas.varias) return;
    this.verificando = true;
    try {
      const entry = await this.entradas.verificar();
      if (entry && !this.stopped) this.trocarEntrada(entry);
    } finally {
      this.verificando = false;
    }
  }

  private trocarEntrada(entry: string): void {
    const client = this.client;
    if (!client || client.baseUrl === entry) return;
    console.info(`entrada do servidor: ${client.baseUrl} → ${entry}`);
    moveTo(client, entry);
    for (const flight of this.emVoo) if (flight.entry !== entry) this.giveUp(flight);
    client.retryImmediately();
  }

  /** Aborts a request so that the library sees a lost connection, and not an abort of its own. */
  private giveUp({ control }: Flight): void {
    this.cortados.add(control);
    control.abort();
  }
}
