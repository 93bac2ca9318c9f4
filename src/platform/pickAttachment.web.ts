import { ATTACH_ACCEPT } from '../media/attachments';
import type * as native from './pickAttachment';

export const pickAttachment: typeof native.pickAttachment = async (kind) => {
  const file = await choose(ATTACH_ACCEPT[kind], kind === 'camera');
  if (!file) return null;
  return kind === 'photo' || kind === 'camera' ? asPhoto(file) : { blob: file };
};

/** Older browsers never tell that somebody chose nothing; the promise then stays open. */
const choose = (accept: string, capture: boolean): Promise<File | undefined> =>
  new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept });
    if (capture) input.capture = 'environment';
    input.onchange = () => resolve(input.files?.[0]);
    input.oncancel = () => resolve(undefined);
    input.click();
  });

/** What a camera writes into its photos, the place among it, stays out: they are drawn anew. */
async function asPhoto(file: File): ReturnType<typeof native.pickAttachment> {
  const picture = await createImageBitmap(file).catch(() => null);
  if (!picture) return { blob: file };
  const { width: w, height: h } = picture;
  const blob = file.type === 'image/jpeg' ? await redrawn(picture, file.name) : file;
  picture.close();
  return { blob, uri: URL.createObjectURL(blob), dims: { w, h } };
}

async function redrawn(picture: ImageBitmap, name: string): Promise<File> {
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  canvas.getContext('2d')!.drawImage(picture, 0, 0);
  const type = 'image/jpeg';
  return new File([await canvas.convertToBlob({ type, quality: 0.85 })], name, { type });
}
