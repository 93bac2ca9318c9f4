/*
 * Turns what the browser's file dialog returns into picked media: each file is cropped if a square
 * is wanted, then gets an object address, and is decoded from that address to learn its size and
 * length. Cropping comes first, so that address and size belong to the cropped picture.
 */
import { within } from '../../base/promises';
import { dimsOf, type MidiaEscolhida } from '../../media/galleryItems';
import { pictureSize } from '../photos/drawable.web';
import { squareOf } from '../photos/squarePhoto.web';
import { chooseFiles } from './chooseFiles.web';
import type * as native from './pickFiles';
import { addressOf } from './tempFiles.web';

export const SQUARE_HINT = 'Aparece o quadrado do meio da foto.';

export const pickFiles: typeof native.pickFiles = async (
  accept,
  { limit = 1, camera = false, square = false } = {},
) => {
  const files = await chooseFiles(accept, { multiple: limit > 1, capture: camera });
  return Promise.all(
    files.slice(0, limit).map(async (chosen) => {
      const file = chosenFile(square ? await squareOf(chosen) : chosen);
      return accept.includes('image') ? measured(file) : file;
    }),
  );
};

/** Gives the file an address of its own, which the caller releases. */
export const chosenFile = (file: File): MidiaEscolhida => ({
  uri: addressOf(file),
  video: file.type.startsWith('video/'),
  nome: file.name,
  tipo: file.type,
});

/** Adds what the browser finds when it decodes the file: the size, and the length of a video. */
export const measured = async (file: MidiaEscolhida): Promise<MidiaEscolhida> => ({
  ...file,
  ...(await (file.video ? within(3000, measureVideo(file.uri)) : measurePhoto(file.uri))),
});

const measurePhoto = async (src: string): Promise<Partial<MidiaEscolhida>> => ({
  dims: dimsOf(await pictureSize(src)),
});

export const measureVideo = (src: string) =>
  new Promise<Partial<MidiaEscolhida>>((resolve) => {
    const video = Object.assign(document.createElement('video'), { preload: 'metadata', src });
    // An undecodable file resolves too: its duration is NaN, which becomes undefined, as does the
    // infinite one of a stream.
    video.onloadedmetadata = video.onerror = () => {
      const { videoWidth: width, videoHeight: height, duration } = video;
      resolve({ dims: dimsOf({ width, height }), duracao: Number.isFinite(duration) ? duration : undefined });
      // Without its source, `load` makes the element let go of the file.
      video.removeAttribute('src');
      video.load();
    };
  });
