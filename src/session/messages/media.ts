import { bytesOf } from '../../base/bytes';
import { record, text } from '../../base/json';
import { kept } from '../../base/promises';
import { parseUrl } from '../../base/strings';
import type { ForumAttachment } from '../../community/forum';
import { decryptAttachment, encryptAttachment } from '../../crypto/attachments';
import { isPicture, refuseSvg } from '../../media/mediaType';
import { FOTO_MAX_BYTES } from '../../media/profilePhoto';
import { refuseMedia } from '../account/restrictions';
import { members } from '../members';
import type { EncryptedFile, SharedContact } from '../records';
import { readyToSend } from '../rooms/arrival';
import { localMediaFromBytes, localMediaFromResponse, revokeLocalMedia, UNKNOWN_TYPE } from './localMedia';
import { fetchMedia, uploadMedia } from './mediaRepository';
import { sendLine } from './messageActions';
import { contactContent, locationContent } from './sharing';

const SHARED_MAX = 50 * 1024 * 1024;

/** Throws if the file is too large for a post or a forum. */
export function refuseLarge({ size }: Blob): void {
  if (size > SHARED_MAX) throw new Error('arquivo de até 50 MB');
}

/** A file as pickers, cameras and recorders hand it over. */
export type PickedFile = Blob & { name?: string };

/** What a message says of an uploaded file: its address, or all that it takes to decrypt it. */
export type Uploaded = { url: string } | { file: EncryptedFile };

export interface LinkPreview {
  url: string;
  title: string;
  description: string;
  image?: string;
  site: string;
}

export const mediaState = () => ({
  /** Thumbnail cache: the promised addresses, by file and size. */
  thumbs: new Map<string, Promise<string>>(),
  previews: new Map<string, Promise<LinkPreview | null>>(),
});

export const media = members({
  /** Downloads a whole file. Whoever shows it frees the address with `revokeLocalMedia`. */
  async mediaUrl(mxc: string, file?: EncryptedFile, type?: string, name?: string): Promise<string> {
    const response = await fetchMedia(this, {
      mxc,
      type,
      invalid: 'endereço de mídia inválido',
      refused: (status) =>
        `${type && !type.startsWith('audio/') ? 'não deu para baixar o arquivo' : 'não deu para baixar o áudio'} (${status})`,
    });
    if (!file) return localMediaFromResponse(response, type, name);
    return localMediaFromBytes(await decryptAttachment(new Uint8Array(await response.arrayBuffer()), file), type, name);
  },

  /**
   * A thumbnail for a box of that size, which may have to crop it. The session caches it, so callers don't free the
   * address.
   */
  thumbUrl(mxc: string, w = 96, h = 96): Promise<string> {
    const wanted = { mxc, size: { w, h }, invalid: 'imagem inválida', refused: () => 'imagem indisponível' };
    return kept(this.thumbs, `${mxc}|${w}x${h}`, async () => localMediaFromResponse(await fetchMedia(this, wanted)));
  },

  freeThumbs(): void {
    for (const thumb of this.thumbs.values()) thumb.then(revokeLocalMedia, () => {});
    this.thumbs.clear();
  },

  /** Uploads a file for a message in that room, encrypted where the room is. */
  async upload(roomId: string, data: Blob | Uint8Array, type: string, name: string): Promise<Uploaded> {
    await readyToSend(this, roomId);
    if (!this.isEncrypted(roomId)) return { url: await uploadMedia(this, data, type, name) };
    const encrypted = await encryptAttachment(await bytesOf(data));
    return { file: { ...encrypted.info, url: await uploadMedia(this, encrypted.data, UNKNOWN_TYPE, 'cifrado') } };
  },

  /** Sends a file. A picture shows inline only if its size is given; without `dims` it goes as a plain file. */
  async sendFile(roomId: string, file: PickedFile, dims?: { w: number; h: number }): Promise<void> {
    refuseMedia(this);
    const { type, isPhoto, name } = describe(file);
    const size = isPhoto ? dims : undefined;
    await sendLine(this, roomId, {
      msgtype: size ? 'm.image' : 'm.file',
      body: name,
      filename: name,
      ...(await this.upload(roomId, file, type, name)),
      info: { mimetype: type, size: file.size, w: size?.w, h: size?.h },
    });
  },

  /** `ms` is the length of the recording; `waveform` holds its levels, from 0 to 1. */
  async sendVoice(roomId: string, recording: Blob, ms: number, waveform: number[] = []): Promise<void> {
    refuseMedia(this);
    const type = recording.type || 'audio/webm';
    const duration = Math.round(ms);
    await sendLine(this, roomId, {
      msgtype: 'm.audio',
      body: 'Mensagem de voz',
      ...(await this.upload(roomId, recording, type, 'mensagem-de-voz.webm')),
      info: { mimetype: type, size: recording.size, duration },
      'org.matrix.msc3245.voice': {},
      'org.matrix.msc1767.audio': {
        duration,
        waveform: waveform.map((level) => Math.round(Math.min(Math.max(level, 0), 1) * 1024)),
      },
    });
  },

  /** Uploads a file for a forum topic or reply. */
  async uploadAttachment(roomId: string, file: PickedFile): Promise<ForumAttachment> {
    refuseLarge(file);
    refuseMedia(this);
    const { type, isPhoto, name } = describe(file);
    const dims = isPhoto ? await imageSize(file).catch(() => null) : null;
    const uploaded = await this.upload(roomId, file, type, name);
    return { ...uploaded, name, mimetype: type, size: file.size, ...dims };
  },

  /** Uploads a photo or a video for everybody to see. */
  async uploadPostMedia(file: PickedFile): Promise<{ mxc: string; type: string }> {
    const type = file.type || UNKNOWN_TYPE;
    if (!/^(image|video)\//.test(type)) throw new Error('story aceita foto ou vídeo');
    refuseSvg(type);
    refuseLarge(file);
    return { mxc: await uploadMedia(this, file, type, file.name || 'story'), type };
  },

  /** Uploads the picture of a person or a channel. */
  async uploadImage(image: Blob): Promise<string> {
    if (!image.type.startsWith('image/')) throw new Error('escolha uma imagem (PNG, JPG, WebP ou GIF)');
    if (image.size > FOTO_MAX_BYTES) throw new Error('imagem de até 5 MB');
    return uploadMedia(this, image, image.type, 'imagem');
  },

  /** What the homeserver found at a web address; null when it found nothing to show. Dormant: no line shows it yet. */
  linkPreview(url: string): Promise<LinkPreview | null> {
    const ask = () => this.client.getUrlPreview(url, Date.now()).catch(() => null);
    return kept(this.previews, url, async () => previewOf(url, await ask()));
  },

  /** Dormant, like `sendContact`: the composer attaches neither yet. */
  async sendLocation(roomId: string, lat: number, lon: number, label?: string, accuracy?: number): Promise<void> {
    const content = locationContent(lat, lon, label, accuracy);
    if (!content) throw new Error('Esse ponto não existe.');
    await sendLine(this, roomId, content);
  },

  async sendContact(roomId: string, person: SharedContact & { invisible?: boolean }): Promise<void> {
    const content = contactContent(person);
    if (!content) throw new Error('Não dá para compartilhar esse contato.');
    await sendLine(this, roomId, content);
  },
});

function describe({ type, name }: PickedFile): { type: string; isPhoto: boolean; name: string } {
  const isPhoto = isPicture(type);
  return { type: type || UNKNOWN_TYPE, isPhoto, name: name || (isPhoto ? 'imagem' : 'arquivo') };
}

/** Throws where there is no `createImageBitmap`, as on a phone. */
async function imageSize(picture: Blob): Promise<{ w: number; h: number }> {
  const bitmap = await createImageBitmap(picture);
  const { width: w, height: h } = bitmap;
  bitmap.close();
  return { w, h };
}

export function previewOf(url: string, found: unknown): LinkPreview | null {
  const page = record(found);
  const [title, description, image, site] = ['title', 'description', 'image', 'site_name'].map((name) =>
    text(page[`og:${name}`]).trim(),
  ) as [string, string, string, string];
  if (!title && !image) return null;
  return { url, title, description, image: image || undefined, site: site || (parseUrl(url)?.hostname ?? '') };
}
