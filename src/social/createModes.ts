import { twoDigits } from '../base/dates';
import { ATTACH_MAX } from './posts';

const TITLES = {
  post: 'Nova publicação',
  story: 'Novo story',
  video: 'Novo vídeo',
  note: 'Novo status',
  live: 'Ao vivo',
};

/** What somebody is about to publish. */
export type CriarModo = keyof typeof TITLES;

export const tituloDoModo = (modo: CriarModo): string => TITLES[modo];

export const filtraGaleria = <T extends { video: boolean }>(items: T[], modo: CriarModo): T[] =>
  modo === 'video' ? items.filter(({ video }) => video) : items;

/** "0:07" or "1:02:05"; nothing for what is no length. */
export function duracaoTexto(seconds?: number | null): string {
  if (typeof seconds !== 'number' || !Number.isFinite(seconds) || seconds < 0) return '';
  const whole = Math.round(seconds);
  const [hours, minutes] = [Math.floor(whole / 3600), Math.floor((whole % 3600) / 60)];
  return `${hours ? `${hours}:${twoDigits(minutes)}` : minutes}:${twoDigits(whole % 60)}`;
}

export const limiteSelecao = (modo: CriarModo): number => (modo === 'post' ? ATTACH_MAX : 1);

/** The selection, in the order of choosing, after a tap on `id`. */
export function alternaSelecao(selection: string[], id: string, multiple: boolean, limit: number): string[] {
  if (!multiple) return [id];
  if (selection.includes(id)) return selection.filter((chosen) => chosen !== id);
  return selection.length >= limit ? selection : [...selection, id];
}

/** The selection when only one may be chosen again. */
export const encolheSelecao = (selection: string[], active?: string | null): string[] =>
  selection.length ? selection.slice(0, 1) : active ? [active] : [];

/** Counted from 1; 0 for what is not selected. */
export const ordemNaSelecao = (selection: string[], id: string): number => selection.indexOf(id) + 1;
