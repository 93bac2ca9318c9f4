/** Alias texts by name; names are lower case, without the slash. */
export type AliasTable = ReadonlyMap<string, string>;

/** What the placeholders of an alias stand for. */
export interface AliasContext {
  /** The user's own nick. */
  nick?: string;
  /** The channel with its "#", or the name of the room. */
  chan?: string;
  /** A time zone such as "America/Sao_Paulo"; the device's own when absent or unknown. */
  tz?: string;
  now?: number;
}

const formatted = (time: number, timeZone: string | undefined, options: Intl.DateTimeFormatOptions): string => {
  try {
    return new Intl.DateTimeFormat('pt-BR', { ...options, timeZone }).format(time);
  } catch {
    return new Intl.DateTimeFormat('pt-BR', options).format(time);
  }
};

/** "09:05" */
export const aliasClock = (time: number, timeZone?: string): string =>
  formatted(time, timeZone, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' });

/** "19/12/2026" */
export const aliasDate = (time: number, timeZone?: string): string =>
  formatted(time, timeZone, { day: '2-digit', month: '2-digit', year: 'numeric' });

/** An amount of money, such as "R$50", is no placeholder. */
const PLACEHOLDER = /\$(nick|chan|hora|data|\*|(?<!\bR\$)[1-9])/g;

/** Fills the placeholders of an alias, once: a "$" inside a value stays as it is. */
export const expandAlias = (
  template: string,
  args: string,
  { nick = '', chan = '', tz, now = Date.now() }: AliasContext = {},
): string => {
  const words = args.trim().split(/\s+/);
  const values: Record<string, () => string> = {
    nick: () => nick,
    chan: () => chan,
    hora: () => aliasClock(now, tz),
    data: () => aliasDate(now, tz),
    '*': () => args,
  };
  return template.replace(PLACEHOLDER, (_, name) => values[name]?.() ?? words[Number(name) - 1] ?? '').trim();
};
