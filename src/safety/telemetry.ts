// Dormant: checks and texts for the staff's telemetry page, which no screen shows yet.

export const TEL_JANELAS = [
  { id: '1h', label: '1 h' },
  { id: '6h', label: '6 h' },
  { id: '24h', label: '24 h' },
  { id: '7d', label: '7 d' },
];

export const TEL_GRUPOS = [
  { id: 'maquina', label: 'Máquina' },
  { id: 'api', label: 'API' },
  { id: 'synapse', label: 'Synapse' },
  { id: 'livekit', label: 'LiveKit' },
  { id: 'irc', label: 'Gateway IRC' },
  { id: 'banco', label: 'Banco de dados' },
];

export const TEL_REFRESH_MS = 30_000;

export const TEL_SAUDE_COR = { ok: '#2e9d5b', atencao: '#d9971b', critico: '#c3373a' };
export const TEL_SAUDE_TEXTO = { ok: 'Saudável', atencao: 'Atenção', critico: 'Crítico' };

/**
 * The keys of the colour table define the levels; `TEL_SAUDE_TEXTO` needs the same keys, and
 * nothing here ties the two together.
 */
type Saude = keyof typeof TEL_SAUDE_COR;

/** One running server, with its use in percent. */
export interface ServidorTel {
  regiao: string;
  servico: string;
  instancia: string;
  /**
   * When false, `saudeServidor` returns "critico" whatever the percentages are.
   */
  no_ar: boolean;
  /**
   * A missing percentage counts as 0 in `saudeServidor`, so it can't raise the level.
   */
  cpu_pct?: number;
  mem_pct?: number;
  disco_pct?: number;
}

/**
 * Here `no_ar` is a number, unlike the boolean of the same name in `ServidorTel`; with `fora` it
 * adds up to the length of `servidores`.
 */
export interface RegiaoTel {
  regiao: string;
  servidores: ServidorTel[];
  no_ar: number;
  fora: number;
}

export const isTelJanela = (janela: string): boolean => TEL_JANELAS.some(({ id }) => id === janela);

/**
 * Shows at most two units and drops the rest: 90,000 s gives "1 d 1 h", and 119 s gives "1 min".
 */
export function formatDuracao(seconds: number): string {
  // Rounding comes before the split into units, so 59.6 s reads "1 min". A negative duration
  // counts as 0.
  const s = Math.max(0, Math.round(seconds));
  // Each is the whole duration in that unit, not a remainder: 3700 s gives min 61, h 1 and d 0.
  // Hence the `%` below, which makes it "1 h 1 min".
  const [min, h, d] = [60, 3600, 86_400].map((unit) => Math.floor(s / unit)) as [number, number, number];
  if (d) return `${d} d${h % 24 ? ` ${h % 24} h` : ''}`;
  if (h) return `${h} h${min % 60 ? ` ${min % 60} min` : ''}`;
  return min ? `${min} min` : `${s} s`;
}

const decimal = (value: number, maximumFractionDigits: number): string =>
  value.toLocaleString('pt-BR', { maximumFractionDigits });

/** In the largest unit that the value fills; each of `units` is `step` times the one before. */
function scaled(value: number, step: number, units: string[]): string {
  // The loop compares sizes, so it works on the absolute value; the sign returns when the text is
  // made.
  let [size, unit] = [Math.abs(value), 0];
  // Stops at the last unit, whose number may then exceed `step`. With a step of 1024, 1536 is
  // divided once and becomes 1.5 in the second unit.
  for (; size >= step && unit < units.length - 1; unit += 1) size /= step;
  return `${decimal(Math.sign(value) * size, size >= 100 ? 0 : size >= 10 ? 1 : 2)} ${units[unit]}`;
}

/**
 * A value that is absent or not finite gives a dash, while an unknown unit falls out of the switch
 * and gives `undefined`, so a caller can tell the two apart.
 */
export function formatTel(value: number | null | undefined, unit: string): string | undefined {
  if (value == null || !Number.isFinite(value)) return '—';
  switch (unit) {
    case 'pct':
      return `${decimal(value, value >= 10 ? 0 : 1)}%`;
    case 'bytes':
      return scaled(value, 1024, ['B', 'KiB', 'MiB', 'GiB', 'TiB']);
    case 'bytes_s':
      return scaled(value, 1024, ['B/s', 'KiB/s', 'MiB/s', 'GiB/s']);
    case 'req_s':
      return `${decimal(value, Math.abs(value) >= 10 ? 0 : 2)} req/s`;
    case 'ms':
      return value >= 1000 ? `${decimal(value / 1000, 2)} s` : `${decimal(value, value >= 10 ? 0 : 1)} ms`;
    case 'n':
      // The list of units starts at the thousand, so the value is divided once beforehand:
      // 1,500,000 enters as 1500 and comes out as "1,5 mi".
      return Math.abs(value) < 1000 ? decimal(value, 0) : scaled(value / 1000, 1000, ['mil', 'mi', 'bi']);
    case 's':
      return formatDuracao(value);
  }
}

/**
 * Both limits are inclusive: 75 is already "atencao" and 90 "critico".
 */
const saudeDoUso = (percent: number): Saude => (percent >= 90 ? 'critico' : percent >= 75 ? 'atencao' : 'ok');

/**
 * The fullest resource decides, not an average: 20, 30 and 92 percent give "critico".
 */
export const saudeServidor = ({ no_ar, cpu_pct, mem_pct, disco_pct }: ServidorTel): Saude =>
  no_ar ? saudeDoUso(Math.max(cpu_pct ?? 0, mem_pct ?? 0, disco_pct ?? 0)) : 'critico';

export const corSaude = (saude: Saude): string => TEL_SAUDE_COR[saude];

export const corUso = (percent: number): string => corSaude(saudeDoUso(percent));

const byName = (a: string, b: string): number => a.localeCompare(b, 'pt-BR');

/** "central" first. */
export const regioesDe = (servers: readonly ServidorTel[]): string[] =>
  [...new Set(servers.map(({ regiao }) => regiao))].sort(
    (a, b) => Number(b === 'central') - Number(a === 'central') || byName(a, b),
  );

/** In each region, the servers that are down come first. */
export const agruparPorRegiao = (servers: readonly ServidorTel[], only = ''): RegiaoTel[] =>
  regioesDe(servers)
    .filter((regiao) => !only || regiao === only)
    .map((regiao) => {
      // `filter` makes a new array, so the sort leaves the caller's list as it was.
      const servidores = servers
        .filter((server) => server.regiao === regiao)
        .sort(
          (a, b) =>
            Number(a.no_ar) - Number(b.no_ar) || byName(a.servico, b.servico) || byName(a.instancia, b.instancia),
        );
      const up = servidores.filter(({ no_ar }) => no_ar).length;
      return { regiao, servidores, no_ar: up, fora: servidores.length - up };
    });
