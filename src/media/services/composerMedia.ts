import type { GifItem } from '../../api/gifs';
import { cell } from '../../base/cell';
import { keptWith } from '../../base/keptWith';
import type { ComposerContext } from '../../chat/services/composerContext';
import { fileParcel, type Outbox } from '../../chat/services/outbox';
import { release } from '../../platform/files/tempFiles';
import type { Size } from '../crop';
import { gifSize } from '../gifs';
import type { EditedPhoto, PhotoEdit } from '../photoEdit';
import { fetchGifFile } from './fetchGifFile';
import type { PickedMedia } from './pickMedia';

/** A finished edit: its photo, and how it was made. */
export interface Edited {
  result: EditedPhoto;
  edit: PhotoEdit;
}

/** A photo in the preview. */
export interface WaitingPhoto {
  foto: PickedMedia;
  /** Its last edit. */
  edited?: Edited;
  /** Why it came back: sending failed. */
  error?: string;
}

/** The state of one composer's sheets. It outlives the screen, so that a photo waits here with its edit. */
export const composerMediaOf = keptWith((outbox: Outbox) => {
  const photos = cell<readonly WaitingPhoto[]>([]);
  outbox.waiting.push(photos);
  outbox.session.atEnd(() => {
    for (const waiting of photos.get()) dropPhoto(outbox, waiting);
  });
  return { photos, gifs: cell(false) };
});

export function previewPhoto(outbox: Outbox, waiting: WaitingPhoto): void {
  const { photos } = composerMediaOf(outbox);
  photos.set([...photos.get(), waiting]);
}

/** Takes a photo out of the preview. False when it had left already: a double tap sends once. */
function leavePreview(outbox: Outbox, waiting: WaitingPhoto): boolean {
  const { photos } = composerMediaOf(outbox);
  const waited = photos.get().includes(waiting);
  photos.set(photos.get().filter((one) => one !== waiting));
  return waited;
}

/** Replaces the photo's edit. */
export function keepEdit(outbox: Outbox, waiting: WaitingPhoto, edited: Edited): void {
  const { photos } = composerMediaOf(outbox);
  photos.set(photos.get().map((one) => (one === waiting ? { ...waiting, edited } : one)));
  release(waiting.edited?.result.uri);
}

export function dropPhoto(outbox: Outbox, waiting: WaitingPhoto): void {
  leavePreview(outbox, waiting);
  release(waiting.foto.uri);
  release(waiting.edited?.result.uri);
  if (waiting.error) outbox.setError('');
}

/** Optimistic: the preview closes at once. If sending fails, an edited photo comes back into it, so no edit is lost. */
export async function sendPhoto(
  { app, roomId, outbox }: Pick<ComposerContext, 'app' | 'roomId' | 'outbox'>,
  waiting: WaitingPhoto,
  blob: PickedMedia['blob'],
  dims?: Size,
): Promise<void> {
  if (!leavePreview(outbox, waiting)) return;
  const { foto, edited } = waiting;
  let cameBack = false;
  const takeBack = (error: string) => {
    cameBack = true;
    previewPhoto(outbox, { foto, edited, error });
  };
  const parcel = { ...fileParcel(app.session, roomId, blob, dims), otherwise: 'Não deu para enviar a foto.' };
  await outbox.send(edited ? { ...parcel, takeBack } : parcel);
  if (!cameBack) for (const uri of [foto.uri, edited?.result.uri]) release(uri);
}

export const sendGif = ({ app, roomId, outbox }: ComposerContext, gif: GifItem): Promise<void> =>
  outbox.send({
    send: async () => app.session.sendFile(roomId, await fetchGifFile(gif), gifSize(gif)),
    note: 'Enviando o GIF…',
    otherwise: 'Não deu para enviar o GIF.',
    unsent: { icon: 'smile', text: 'GIF não enviado', drop: 'Descartar o GIF' },
  });
