import { number, record, text } from '../../base/json';
import type { AppUpdate } from '../inboxItems';

/** The least time between two checks. */
export const CHECK_MIN_MS = 15 * 60_000;
export const ERRO_ATUALIZAR = 'Não deu para atualizar agora. Verifique a internet e tente de novo.';

const APP = 'mobile';

/** Throttles the checks. A `last` in the future means that the clock was set back: then a check is due. */
export const podeChecar = (last: number, now: number, gap = CHECK_MIN_MS): boolean =>
  !last || now < last || now - last >= gap;

const numbersOf = (version: string): number[] =>
  version
    .replace(/^v/, '')
    .replace(/-.*/s, '')
    .split('.')
    .map((part) => Number.parseInt(part, 10) || 0);

/** A comparator: above 0 when `a` is newer. Pre-release suffixes are ignored. */
export function compareVersions(a: string, b: string): number {
  const [left, right] = [numbersOf(a), numbersOf(b)];
  const length = Math.max(left.length, right.length);
  const steps = Array.from({ length }, (_, place) => (left[place] ?? 0) - (right[place] ?? 0));
  return steps.find((step) => step !== 0) ?? 0;
}

export const isNewer = (a: string, b: string): boolean => compareVersions(a, b) > 0;

/** An over-the-air (OTA) update: new JavaScript for the installed version, without the store. */
export const otaInfo = (check: { isAvailable?: boolean } | null, version: string): AppUpdate | null =>
  check?.isAvailable
    ? {
        app: APP,
        disponivel: true,
        versao: version,
        notas: 'Melhorias e correções, sem baixar da loja.',
        tipo: 'ota',
        obrigatoria: false,
      }
    : null;

/** The newest release that the product API knows; null when there is none, or no answer. */
export async function fetchAppUpdate(
  origin: string,
  app: string,
  platform: string,
  version: string,
  send: typeof fetch = fetch,
): Promise<AppUpdate | null> {
  const place = [app, encodeURIComponent(platform), encodeURIComponent(version)].join('/');
  try {
    const response = await send(`${origin.replace(/\/+$/, '')}/v1/atualizacoes/${place}`, {
      headers: { Accept: 'application/json' },
    });
    const reply = record(response.ok ? await response.json() : null);
    const versao = text(reply.versao);
    if (reply.disponivel !== true || !isNewer(versao, version)) return null;
    return {
      app,
      disponivel: true,
      versao,
      notas: text(reply.notas) || undefined,
      tipo: reply.tipo === 'binario' ? 'binario' : 'ota',
      url: text(reply.url) || undefined,
      obrigatoria: Boolean(reply.obrigatoria),
      publicadaEm: number(reply.publicadaEm) || undefined,
    };
  } catch {
    return null;
  }
}

/** A store release takes precedence over an OTA update, which is offered only where the app can load it. */
export const escolher = (ota: AppUpdate | null, api: AppUpdate | null): AppUpdate | null =>
  api?.tipo === 'binario' && api.url ? api : ota;

interface Sources {
  apiBase: string;
  plataforma: string;
  versaoApp: string;
  checarOta?(): Promise<{ isAvailable?: boolean }>;
  f?: typeof fetch;
}

export async function checarAtualizacao({
  apiBase,
  plataforma,
  versaoApp,
  checarOta,
  f,
}: Sources): Promise<AppUpdate | null> {
  const [ota, api] = await Promise.all([
    checarOta?.().catch(() => null) ?? null,
    fetchAppUpdate(apiBase, APP, plataforma, versaoApp, f),
  ]);
  return escolher(otaInfo(ota, versaoApp), api);
}

interface Actions {
  baixar(): Promise<unknown>;
  recarregar(): Promise<unknown>;
  abrir(url: string): Promise<unknown>;
}

/** Installs an OTA update, or opens the store. Resolves with the error message, empty on success. */
export async function aplicarAtualizacao(
  { tipo, url }: Pick<AppUpdate, 'tipo' | 'url'>,
  { baixar, recarregar, abrir }: Actions,
): Promise<string> {
  try {
    if (tipo === 'ota') {
      await baixar();
      await recarregar();
    } else {
      if (!url) return ERRO_ATUALIZAR;
      await abrir(url);
    }
    return '';
  } catch {
    return ERRO_ATUALIZAR;
  }
}

/**
 * An update to show in a demonstration, when its address asks for one: `?update` or `?update=binario`. Dormant: nothing
 * calls it.
 */
export function demoUpdate(query: string, on: boolean): AppUpdate | null {
  const asked = on ? new URLSearchParams(query).get('update') : null;
  if (asked === null) return null;
  const binary = asked === 'binario';
  return {
    app: APP,
    disponivel: true,
    versao: '1.1.0',
    notas: 'Exemplo de atualização (demonstração).',
    tipo: binary ? 'binario' : 'ota',
    url: binary ? 'https://loja.example/vorla' : undefined,
    obrigatoria: false,
  };
}
