import { parseUrl } from '../base/strings';

export const WIDGET_NIVEL_MIN = 50;
export const WIDGET_MAX_ORIGENS = 10;

export const WIDGET_TEMAS = [
  { value: 'auto', label: 'Automático (segue o site)' },
  { value: 'claro', label: 'Claro' },
  { value: 'escuro', label: 'Escuro' },
] as const;

export const podeConfigurarWidget = (level: number, isOper: boolean): boolean => isOper || level >= WIDGET_NIVEL_MIN;

type Checked<T> = (T & { erro?: undefined }) | ({ [Field in keyof T]?: undefined } & { erro: string });

const isLabel = (label: string): boolean => /^[a-z0-9-]+$/.test(label) && !/^-|-$/.test(label);

const isDomain = (host: string): boolean => host.includes('.') && /[a-z]$/.test(host) && host.split('.').every(isLabel);

/** Normalizes a typed site to its web origin, as a browser writes it. */
export function normalizarOrigemWidget(text: string): Checked<{ ok: string }> {
  const typed = text.trim();
  const url = /^https?:\/\/[^/?#@]+\/?$/i.test(typed) ? parseUrl(typed) : null;
  if (url?.pathname !== '/') return { erro: 'origem inválida: use só https://dominio (sem caminho)' };
  const isLocal = ['localhost', '127.0.0.1'].includes(url.hostname);
  if (url.protocol !== 'https:' && !isLocal) return { erro: 'a origem precisa ser https (http só para localhost)' };
  return isLocal || isDomain(url.hostname)
    ? { ok: url.origin }
    : { erro: 'domínio inválido (sem curinga nem endereço IP)' };
}

/** Parses a list of sites: sorted and deduplicated, or else what is wrong with the first bad one. */
export function origensDoTexto(text: string): Checked<{ origens: string[] }> {
  const origens = new Set<string>();
  for (const piece of text.split(/[\s,;]+/).filter(Boolean)) {
    const { ok, erro } = normalizarOrigemWidget(piece);
    if (!ok) return { erro: `${piece}: ${erro}` };
    origens.add(ok);
  }
  return origens.size > WIDGET_MAX_ORIGENS
    ? { erro: `no máximo ${WIDGET_MAX_ORIGENS} sites autorizados` }
    : { origens: [...origens].sort() };
}

/**
 * The channel that a widget's link names in its query; empty for any other query. Dormant, like `searchSemWidget`: the
 * app doesn't read such links yet.
 */
export function canalDoLinkWidget(query: string): string {
  const marks = new URLSearchParams(query);
  const name = (marks.get('canal') ?? '').trim().toLowerCase();
  const isName = name.length >= 3 && name.length <= 40 && isLabel(name) && !name.includes('--');
  return marks.get('origem') === 'widget' && isName ? name : '';
}

/** The query without the parameters of a widget's link. */
export function searchSemWidget(query: string): string {
  const marks = new URLSearchParams(query);
  marks.delete('canal');
  marks.delete('origem');
  const rest = marks.toString();
  return rest && `?${rest}`;
}
