import type { Size } from './crop';

export const PAGINA_GALERIA = 60;

/** "post" takes photos and videos, "video" only videos. */
export type ModoGaleria = 'post' | 'video';

/** A photo or a video of the device's library. */
export interface ItemGaleria {
  id: string;
  uri: string;
  video: boolean;
  nome: string;
  dims?: Size;
  /** In seconds. */
  duracao?: number;
}

/** A photo or video that somebody chose or captured, before its file is read. */
export interface MidiaEscolhida extends Partial<ItemGaleria> {
  uri: string;
  video: boolean;
  tipo?: string;
}

/** What the camera captured. `tipo` is the file's true MIME type: not every browser records "video/mp4". */
export type CapturaCamera = Pick<MidiaEscolhida, 'uri' | 'video' | 'dims' | 'tipo'>;

/** An entry as the device's library describes it. */
export interface Asset {
  id: string;
  uri: string;
  filename: string;
  mediaType: string;
  width: number;
  height: number;
  duration?: number;
}

export const dimsOf = ({ width: w, height: h }: { width: number; height: number }): Size | undefined =>
  w && h ? { w, h } : undefined;

export function deAsset(asset: Asset): ItemGaleria {
  const { id, uri, filename: nome, mediaType, duration } = asset;
  const video = mediaType === 'video';
  return { id, uri, video, nome, dims: dimsOf(asset), duracao: video ? duration : undefined };
}

const TYPES = new Map([
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
  ['png', 'image/png'],
  ['gif', 'image/gif'],
  ['webp', 'image/webp'],
  ['heic', 'image/heic'],
  ['heif', 'image/heif'],
  ['mp4', 'video/mp4'],
  ['mov', 'video/quicktime'],
  ['m4v', 'video/mp4'],
  ['webm', 'video/webm'],
  ['3gp', 'video/3gpp'],
  ['mkv', 'video/x-matroska'],
]);

export const tipoDoNome = (nome: string | null | undefined, video: boolean): string =>
  TYPES.get((nome ?? '').split('.').at(-1)!.toLowerCase()) ?? (video ? 'video/mp4' : 'image/jpeg');

export const itemParaMidia = ({ nome, ...item }: ItemGaleria): MidiaEscolhida =>
  nome ? { ...item, nome, tipo: tipoDoNome(nome, item.video) } : item;

/** "foto-20250131235959", in UTC, for a file that has no name. */
export const stampedName = (video: boolean, now = new Date()): string =>
  `${video ? 'video' : 'foto'}-${now.toISOString().replace(/\D/g, '').slice(0, 14)}`;
