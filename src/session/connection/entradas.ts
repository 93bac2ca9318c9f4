import { isRecord, list, record } from '../../base/json';

export const WELL_KNOWN_ENTRADAS = 'app.quindaro.entradas';

export const OPCOES_ENTRADAS = {
  tempoLimiteMs: 3000,
  /** Failed probes of the entry in use that make the switch. */
  falhasParaTrocar: 2,
  /** Hysteresis: how much faster another entry must be. */
  margemMs: 40,
  /** Checks in a row that another entry must win. */
  rodadasParaVoltar: 3,
};

export type Fetch = typeof fetch;
export interface Medida {
  url: string;
  /** Null when the probe failed or took too long. */
  ms: number | null;
}
export interface EstadoEntrada {
  atual: string;
  falhas: number;
  ganhos: number;
  candidata: string | null;
}

/** The valid base addresses of the list, without trailing slashes, each once. */
export function normalizarEntradas(entries: unknown[]): string[] {
  const addresses = entries
    .map((entry) => (isRecord(entry) ? entry.base_url : entry))
    .filter((entry) => typeof entry === 'string')
    .map((entry) => entry.trim().replace(/(?<!\/)\/+$/, ''))
    .filter((entry) => /^https?:\/\/[^/\s]/i.test(entry));
  return [...new Set(addresses)];
}

export function entradasDaConfig(setting: string | undefined, fallback: string): string[] {
  const configured = normalizarEntradas((setting ?? '').split(','));
  return configured.length ? configured : normalizarEntradas([fallback]);
}

export const entradasDoWellKnown = (document: unknown): string[] =>
  normalizarEntradas(list(record(document)[WELL_KNOWN_ENTRADAS]));

/** A request with a timeout; a failure of any kind gives null. */
async function withTimeout<T>(limitMs: number, ask: (signal: AbortSignal) => Promise<T>): Promise<T | null> {
  const control = new AbortController();
  const timer = setTimeout(() => control.abort(), limitMs);
  try {
    const answer = await ask(control.signal);
    return control.signal.aborted ? null : answer;
  } catch {
    return null;
  } finally {
    clearTimeout(timer);
  }
}

export async function buscarEntradasWellKnown(
  entry: string,
  fetcher: Fetch = fetch,
  limitMs = OPCOES_ENTRADAS.tempoLimiteMs,
): Promise<string[]> {
  const document = await withTimeout(limitMs, async (signal) => {
    const reply = await fetcher(`${entry.replace(/\/+$/, '')}/.well-known/matrix/client`, { signal });
    return reply.ok ? reply.json() : null;
  });
  return entradasDoWellKnown(document);
}

export async function medirEntrada(
  url: string,
  fetcher: Fetch = fetch,
  clock: () => number = Date.now,
  limitMs = OPCOES_ENTRADAS.tempoLimiteMs,
): Promise<Medida> {
  const ms = await withTimeout(limitMs, async (signal) => {
    const start = clock();
    const reply = await fetcher(`${url}/_matrix/client/versions`, { signal, cache: 'no-store' });
    const elapsed = clock() - start;
    return reply.ok && elapsed <= limitMs ? elapsed : null;
  });
  return { url, ms };
}

export const ordenarMedidas = (measures: Medida[]): Medida[] =>
  measures.toSorted((a, b) => {
    if (a.ms === b.ms) return 0;
    return (a.ms ?? Number.POSITIVE_INFINITY) - (b.ms ?? Number.POSITIVE_INFINITY);
  });

export const medirEntradas = async (
  entries: string[],
  fetcher?: Fetch,
  clock?: () => number,
  limitMs?: number,
): Promise<Medida[]> =>
  ordenarMedidas(await Promise.all(entries.map((entry) => medirEntrada(entry, fetcher, clock, limitMs))));

export const melhorEntrada = (measures: Medida[]): string | null =>
  ordenarMedidas(measures).find(({ ms }) => ms !== null)?.url ?? null;

export const estadoInicial = (entry: string): EstadoEntrada => ({
  atual: entry,
  falhas: 0,
  ganhos: 0,
  candidata: null,
});

/**
 * The next state after a round of probes: fails over when the entry in use keeps failing, and switches, with
 * hysteresis, to another that keeps winning.
 */
export function decidirEntrada(
  state: EstadoEntrada,
  measures: Medida[],
  { falhasParaTrocar, margemMs, rodadasParaVoltar } = OPCOES_ENTRADAS,
): EstadoEntrada {
  const own = measures.find(({ url }) => url === state.atual)?.ms ?? null;
  const rival = ordenarMedidas(measures.filter(({ url }) => url !== state.atual)).find(({ ms }) => ms !== null);
  if (own === null) {
    const falhas = state.falhas + 1;
    return rival && falhas >= falhasParaTrocar ? estadoInicial(rival.url) : { ...estadoInicial(state.atual), falhas };
  }
  if (!rival || rival.ms! + margemMs >= own) return estadoInicial(state.atual);
  const ganhos = state.candidata === rival.url ? state.ganhos + 1 : 1;
  return ganhos >= rodadasParaVoltar
    ? estadoInicial(rival.url)
    : { atual: state.atual, falhas: 0, ganhos, candidata: rival.url };
}

/** A failure that the sync reported: the next failed probe then switches at once. */
export const falhaDaAtual = (state: EstadoEntrada, { falhasParaTrocar } = OPCOES_ENTRADAS): EstadoEntrada => ({
  ...estadoInicial(state.atual),
  falhas: Math.min(state.falhas + 1, falhasParaTrocar - 1),
});

/** The addresses under which one homeserver can be reached, and the one in use. */
export class Entradas {
  private lista: string[];
  private estado: EstadoEntrada;
  private readonly fetcher: Fetch | undefined;
  private readonly clock: (() => number) | undefined;
  private readonly opcoes: typeof OPCOES_ENTRADAS;

  constructor(
    entries: unknown[],
    fetcher?: Fetch,
    clock?: () => number,
    options: Partial<typeof OPCOES_ENTRADAS> = {},
  ) {
    this.lista = normalizarEntradas(entries);
    const [first] = this.lista;
    if (!first) throw new Error('sem entradas do servidor');
    this.estado = estadoInicial(first);
    this.fetcher = fetcher;
    this.clock = clock;
    this.opcoes = { ...OPCOES_ENTRADAS, ...options };
  }

  get atual(): string {
    return this.estado.atual;
  }

  get todas(): string[] {
    return this.lista;
  }

  get varias(): boolean {
    return this.lista.length > 1;
  }

  juntar(entries: unknown[]): void {
    this.lista = normalizarEntradas([...this.lista, ...entries]);
  }

  /** Dormant: the app chooses the entry itself. */
  fixar(entry: string): void {
    const [valid] = normalizarEntradas([entry]);
    if (!valid) return;
    if (!this.lista.includes(valid)) this.lista = [valid, ...this.lista];
    this.estado = estadoInicial(valid);
  }

  async escolher(): Promise<string> {
    const best = this.varias && melhorEntrada(await this.medir());
    if (best) this.estado = estadoInicial(best);
    return this.atual;
  }

  /** The new entry when the probes made it change. */
  async verificar(): Promise<string | null> {
    if (!this.varias) return null;
    const before = this.atual;
    this.estado = decidirEntrada(this.estado, await this.medir(), this.opcoes);
    return this.atual === before ? null : this.atual;
  }

  falhou(): void {
    this.estado = falhaDaAtual(this.estado, this.opcoes);
  }

  private medir(): Promise<Medida[]> {
    return medirEntradas(this.lista, this.fetcher, this.clock, this.opcoes.tempoLimiteMs);
  }
}

export const escolherEntrada = async (entries: unknown[], fetcher?: Fetch, clock?: () => number): Promise<string> =>
  new Entradas(entries, fetcher, clock).escolher();
