import { clockLength } from '../base/dates';
import { ATTACH_MAX, type PostKind } from './posts';

const TITLES = {
  post: 'Nova publicação',
  story: 'Novo story',
  video: 'Novo vídeo',
  note: 'Novo status',
  live: 'Ao vivo',
};

/** What somebody is about to publish. */
export type CriarModo = keyof typeof TITLES;

export const CRIAR_MODOS: readonly { k: CriarModo; label: string }[] = [
  { k: 'post', label: 'PUBLICAÇÃO' },
  { k: 'story', label: 'STORY' },
  { k: 'video', label: 'VÍDEO' },
  { k: 'note', label: 'STATUS' },
  { k: 'live', label: 'AO VIVO' },
];

/** Dormant: the publish screen offers `CRIAR_MODOS`. */
export const CREATE_TABS = [
  { id: 'post', label: 'Publicação' },
  { id: 'story', label: 'Story' },
  { id: 'note', label: 'Status' },
  { id: 'live', label: 'Ao vivo' },
] as const;

export const tituloDoModo = (modo: CriarModo): string => TITLES[modo];

export const modoUsaGaleria = (modo: CriarModo): modo is 'post' | 'video' => modo === 'post' || modo === 'video';

export const modoUsaCamera = (modo: CriarModo): modo is 'story' | 'live' => modo === 'story' || modo === 'live';

export const modoDeRota = (kind: PostKind, video = false): CriarModo =>
  kind !== 'status' ? kind : video ? 'video' : 'post';

export const tipoDoModo = (modo: CriarModo): PostKind => (modoUsaGaleria(modo) ? 'status' : modo);

/** The mode `step` places to the right, or to the left when negative, clamped. Dormant: the modes are only tapped. */
export function modoVizinho(modo: string, step: number): CriarModo {
  const place = CRIAR_MODOS.findIndex(({ k }) => k === modo) + step;
  return CRIAR_MODOS[Math.min(Math.max(place, 0), CRIAR_MODOS.length - 1)]!.k;
}

/** Dormant: the button that publishes does not name the audience. */
export const compartilharCom = (label: string): string => `Compartilhar com ${label}`;

export const filtraGaleria = <T extends { video: boolean }>(items: T[], modo: CriarModo): T[] =>
  modo === 'video' ? items.filter(({ video }) => video) : items;

/** "0:07" or "1:02:05"; empty for an invalid length. */
export function duracaoTexto(seconds?: number | null): string {
  if (typeof seconds !== 'number' || !Number.isFinite(seconds) || seconds < 0) return '';
  return clockLength(Math.round(seconds));
}

export const limiteSelecao = (modo: CriarModo): number => (modo === 'post' ? ATTACH_MAX : 1);

/** Toggles `id` in the selection, which keeps the order in which its items were chosen. */
export function alternaSelecao(selection: string[], id: string, multiple: boolean, limit: number): string[] {
  if (!multiple) return [id];
  if (selection.includes(id)) return selection.filter((chosen) => chosen !== id);
  return selection.length >= limit ? selection : [...selection, id];
}

/** Shrinks the selection when multiple selection is switched off. Dormant: the gallery keeps the photo tapped last. */
export const encolheSelecao = (selection: string[], active?: string | null): string[] =>
  selection.length ? selection.slice(0, 1) : active ? [active] : [];

/** The item's place in the selection, counted from 1; 0 when it isn't selected. */
export const ordemNaSelecao = (selection: string[], id: string): number => selection.indexOf(id) + 1;
