import type { Size } from './crop';
import { tipoDoNome } from './fileNames';

/** So many are loaded at a time. */
export const PAGINA_GALERIA = 60;

/** The MIME types that the gallery shows, by what is being published. */
export const GALLERY_ACCEPT = { post: 'image/*,video/*', video: 'video/*' };

export type ModoGaleria = keyof typeof GALLERY_ACCEPT;

/**
 * A file that somebody chose or captured, as the device holds it: a photo still tells where it was taken. Only
 * `services/pickMedia.ts` reads photos for sending.
 */
export interface MidiaEscolhida {
  /** Set for a file of an open `Library`. */
  id?: string;
  uri: string;
  video: boolean;
  nome?: string;
  /** The MIME type, where the device tells it. */
  tipo?: string;
  dims?: Size;
  /** In seconds. */
  duracao?: number;
}

/** A photo or a video of the device's library. */
export type ItemGaleria = MidiaEscolhida & { id: string };

/** What the camera hands on. */
export type CapturaCamera = Pick<MidiaEscolhida, 'uri' | 'video' | 'dims' | 'tipo'>;

export const dimsOf = ({ width: w, height: h }: { width: number; height: number }): Size | undefined =>
  w && h ? { w, h } : undefined;

/** An entry of a phone's media library. */
interface Asset {
  id: string;
  uri: string;
  filename: string;
  mediaType: string;
  width: number;
  height: number;
  duration: number;
}

export function deAsset(asset: Asset): ItemGaleria {
  const { id, uri, filename: nome, mediaType, duration } = asset;
  const video = mediaType === 'video';
  return { id, uri, video, nome, dims: dimsOf(asset), duracao: video ? duration : undefined };
}

export const itemParaMidia = (item: ItemGaleria): MidiaEscolhida =>
  item.nome ? { tipo: tipoDoNome(item.nome, item.video), ...item } : item;
