// What the live screen shows, and for how long.

import { capital } from '../base/strings';
import type { LiveState } from './live';

export const LIVE_CHAT_SHOWN = 5;
export const LIVE_CHAT_TTL_MS = 12_000;
export const LIVE_FLOAT_MAX = 30;
export const LIVE_FLOAT_MS = 3000;
const SEEN_MAX = 400;

type Seen = { seenAt: number };

/** Gives each line the time at which it first showed, which `seen` remembers. */
export function marcarVistas<Line extends { id: string }>(
  lines: Line[],
  seen: Map<string, number>,
  now: number,
): (Line & Seen)[] {
  for (const { id } of lines) if (!seen.has(id)) seen.set(id, now);
  if (seen.size > SEEN_MAX) {
    const held = new Set(lines.map(({ id }) => id));
    for (const id of seen.keys()) if (!held.has(id)) seen.delete(id);
  }
  return lines.map((line) => ({ ...line, seenAt: seen.get(line.id) ?? now }));
}

export const chatVisivel = <Line extends Seen>(
  lines: Line[],
  now: number,
  shown = LIVE_CHAT_SHOWN,
  ttl = LIVE_CHAT_TTL_MS,
): Line[] => lines.filter(({ seenAt }) => now - seenAt < ttl).slice(-shown);

/** Milliseconds until the next line expires; null when none shows. */
export function proximaExpiracao(lines: Seen[], now: number, ttl = LIVE_CHAT_TTL_MS): number | null {
  const left = lines.map(({ seenAt }) => seenAt + ttl - now).filter((ms) => ms > 0);
  return left.length ? Math.min(...left) : null;
}

export const addFlutuante = <Item>(list: Item[], item: Item, max = LIVE_FLOAT_MAX): Item[] =>
  [...list, item].slice(-max);

/** The text shown while there is no video. */
export function liveNotice({ status, error, endedByHost, host, cam }: LiveState): string {
  if (status === 'error') return capital(error ?? 'Não deu para abrir a live.');
  if (status === 'ended') return endedByHost ? 'A live terminou.' : capital(error ?? 'A conexão com a live caiu.');
  if (status !== 'live') return 'Conectando…';
  if (!host) return 'Esperando o vídeo de quem transmite…';
  return cam ? 'Ligando a câmera…' : 'Sua câmera está desligada.';
}

export const canReopen = ({ status, endedByHost }: LiveState): boolean =>
  status === 'error' || (status === 'ended' && !endedByHost);
