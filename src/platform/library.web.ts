import { within } from '../base/promises';
import {
  type Asset,
  deAsset,
  itemParaMidia,
  type MidiaEscolhida,
  type ModoGaleria,
  PAGINA_GALERIA,
} from '../media/galleryItems';
import { limiteSelecao } from '../social/createModes';
import { chooseFiles } from './chooseFiles.web';
import type * as native from './library';

const choose = (modo: ModoGaleria, multiple: boolean) =>
  chooseFiles(modo === 'video' ? 'video/*' : 'image/*,video/*', { multiple });

/** The files of all open libraries, by object URL. */
const shown = new Map<string, File>();

/** A browser gives no access to a photo library: the files that somebody chooses stand in its place. */
export const openLibrary: typeof native.openLibrary = (modo) => {
  let addresses: string[] = [];
  const close = () => {
    for (const uri of addresses.splice(0)) {
      URL.revokeObjectURL(uri);
      shown.delete(uri);
    }
  };
  return {
    isAllowed: async () => addresses.length > 0,
    async allow() {
      const files = await choose(modo, true);
      close();
      addresses = files
        .toSorted((a, b) => b.lastModified - a.lastModified)
        .map((file) => {
          const uri = URL.createObjectURL(file);
          shown.set(uri, file);
          return uri;
        });
      return addresses.length > 0;
    },
    async page(after = '0') {
      const end = Number(after) + PAGINA_GALERIA;
      const assets = await Promise.all(
        addresses.slice(Number(after), end).map((uri) => describe(shown.get(uri)!, uri)),
      );
      return { assets, endCursor: String(end), hasNextPage: end < addresses.length };
    },
    close,
  };
};

export const assetAddress: typeof native.assetAddress = async (_id, uri) => {
  const file = shown.get(uri);
  return file ? URL.createObjectURL(file) : uri;
};

export const escolherDoAparelho: typeof native.escolherDoAparelho = async (modo) =>
  Promise.all((await choose(modo, modo === 'post')).slice(0, limiteSelecao(modo)).map(describeChosen));

/** Gives the file an object URL of its own, which the caller revokes. */
export async function describeChosen(file: File): Promise<MidiaEscolhida> {
  const { id: _, ...midia } = itemParaMidia(deAsset(await describe(file, URL.createObjectURL(file))));
  return { ...midia, tipo: file.type || midia.tipo };
}

/** A file that the browser can't decode has no size. */
async function describe(file: File, uri: string): Promise<Asset> {
  const isVideo = file.type.startsWith('video/');
  const size = await (isVideo ? within(3000, measureVideo(uri)) : measurePhoto(uri));
  return { id: uri, uri, filename: file.name, mediaType: isVideo ? 'video' : 'photo', width: 0, height: 0, ...size };
}

const measurePhoto = (src: string) =>
  new Promise<Partial<Asset>>((resolve) => {
    const image = Object.assign(new Image(), { src });
    image.onload = image.onerror = () => resolve({ width: image.naturalWidth, height: image.naturalHeight });
  });

export const measureVideo = (src: string) =>
  new Promise<Partial<Asset>>((resolve) => {
    const video = Object.assign(document.createElement('video'), { preload: 'metadata', src });
    video.onloadedmetadata = video.onerror = () => {
      const { videoWidth: width, videoHeight: height, duration } = video;
      resolve({ width, height, duration: Number.isFinite(duration) ? duration : undefined });
      video.removeAttribute('src');
      video.load();
    };
  });
