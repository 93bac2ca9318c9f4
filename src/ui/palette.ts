// Dormant: entries and search of a command palette, which no screen opens yet.

import { fold } from '../base/strings';
import type { RoomEntry } from '../session/records';

/** Something that the command palette leads to. */
export interface ItemPaleta {
  /** A room, or one of the screens. */
  id: string;
  tipo: 'canal' | 'conversa' | 'grupo' | 'tela';
  label: string;
  /** Searched too: a room's topic, a screen's key words. */
  extra?: string;
  unread?: number;
}

export const PALETA_MAX = 8;

export const PALETA_TELAS: readonly ItemPaleta[] = [
  { id: 'home', tipo: 'tela', label: 'Início' },
  { id: 'inbox', tipo: 'tela', label: 'Caixa de entrada', extra: 'avisos notificações' },
  { id: 'discover', tipo: 'tela', label: 'Descobrir canais', extra: 'lista /list procurar' },
  { id: 'apps', tipo: 'tela', label: 'Apps', extra: 'agentes' },
  { id: 'create', tipo: 'tela', label: 'Criar canal', extra: 'novo' },
  { id: 'saved', tipo: 'tela', label: 'Salvos', extra: 'publicações guardadas' },
];

const plain = (text: string): string =>
  fold(text)
    .replace(/^[#@/]+/, '')
    .trim();

/** Search score: how well an entry matches what was typed, from 0 to 100. */
export const paletaPontos = ({ label, extra }: ItemPaleta, query: string): number => {
  const typed = plain(query);
  const text = plain(label);
  if (!typed) return 1;
  if (text === typed) return 100;
  if (text.startsWith(typed)) return 80;
  if (text.split(/[\s\-_.]+/).some((word) => word.startsWith(typed))) return 60;
  if (text.includes(typed)) return 40;
  return extra && plain(extra).includes(typed) ? 20 : 0;
};

/** The best matches first; among equals, those with more unread. */
export const filtrarPaleta = (items: readonly ItemPaleta[], query: string, max = PALETA_MAX): ItemPaleta[] => {
  if (!plain(query)) return items.slice(0, max);
  return items
    .map((item) => ({ item, points: paletaPontos(item, query) }))
    .filter(({ points }) => points > 0)
    .sort((a, b) => b.points - a.points || (b.item.unread ?? 0) - (a.item.unread ?? 0))
    .slice(0, max)
    .map(({ item }) => item);
};

const TIPOS = { channel: 'canal', dm: 'conversa', group: 'grupo' } as const;

export const montarPaleta = (rooms: readonly RoomEntry[], screens = PALETA_TELAS): ItemPaleta[] => [
  ...rooms.map(({ id, kind, name, topic, unread }) => ({
    id,
    tipo: TIPOS[kind],
    label: kind === 'channel' ? `#${name.replace(/^#/, '')}` : name,
    ...(topic && { extra: topic }),
    unread: unread ?? 0,
  })),
  ...screens,
];
