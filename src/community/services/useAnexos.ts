import { useState } from 'react';
import { bytesOf } from '../../base/bytes';
import { refusalOf } from '../../base/failures';
import type { PickKind } from '../../media/attachments';
import { isEditable, isPicture } from '../../media/mediaType';
import type { EditedPhoto, PhotoEdit } from '../../media/photoEdit';
import { type PickedMedia, pickAttachment } from '../../media/services/pickMedia';
import { release } from '../../platform/files/tempFiles';
import type { ChatSession } from '../../session/ChatSession';
import { localMediaFromBytes } from '../../session/messages/localMedia';
import { type PickedFile, refuseLarge } from '../../session/messages/media';
import { useTyped } from '../../ui/useKept';
import type { ForumAttachment } from '../forum';
import { MAX_ANEXOS, vagas } from '../forumAttachments';

export interface Anexo {
  name: string;
  /** What is attached, as it was picked or edited; a photo has its preview's address. It identifies the entry. */
  file: PickedMedia;
  /** The uploaded file; missing while its upload runs, and after it has failed. */
  att?: ForumAttachment;
  failed?: boolean;
  /** The photo as it was picked, which every edit starts from. */
  orig?: PickedMedia;
  edit?: PhotoEdit;
  /** The edited photo that is being uploaded, to take the place of `file`. */
  next?: PickedMedia;
}

const NONE = { list: [] as Anexo[], erro: '' };
const FULL = `No máximo ${MAX_ANEXOS} anexos.`;
const FAILED = 'não deu para anexar';

export type Anexos = ReturnType<typeof useAnexos>;

/** The attachments of a draft, which outlive the screen; `place` tells the draft from others in the room. */
export function useAnexos(session: ChatSession, roomId: string, place = roomId) {
  const [{ list, erro }, setState] = useTyped(session, `anexos ${place}`, NONE);
  const [editando, editar] = useState<number>();
  const tell = (text: string) => setState((state) => ({ ...state, erro: text }));
  const change = (next: (list: Anexo[]) => Anexo[]) => setState((state) => ({ ...state, list: next(state.list) }));
  const put = (file: PickedMedia, fields: Partial<Anexo>) =>
    change((list) => list.map((entry) => (entry.file === file ? { ...entry, ...fields } : entry)));
  const subindo = list.filter(({ att, failed, next }) => next || (!att && !failed)).length;

  const attachmentOf = async ({ blob, dims }: PickedMedia): Promise<ForumAttachment> => ({
    ...(await session.uploadAttachment(roomId, blob)),
    ...dims,
  });
  const upload = async (file: PickedMedia): Promise<ForumAttachment> => {
    tell('');
    put(file, { failed: false });
    try {
      const att = await attachmentOf(file);
      put(file, { att });
      return att;
    } catch (failure) {
      put(file, { failed: true });
      throw failure;
    }
  };
  /** Tells of a failure, unless the file was removed meanwhile. */
  const refuse = (file: PickedMedia, failure: unknown, otherwise: string) =>
    setState((state) => {
      const isThere = state.list.some((entry) => entry.file === file);
      return isThere ? { ...state, erro: refusalOf(failure, otherwise) } : state;
    });
  /** Uploads a file of the list. If that fails, the file stays there, and can be sent again. */
  const send = (file: PickedMedia) => upload(file).catch((failure) => refuse(file, failure, FAILED));

  const add = async (kind: PickKind) => {
    if (vagas(list.length - subindo, subindo) < 1) return tell(FULL);
    tell('');
    const file = await pickFile(kind).catch((failure) => tell(refusalOf(failure, FAILED)));
    if (!file) return;
    const orig = isEditable(file.blob.type) ? file : undefined;
    change((list) => [...list, { name: file.blob.name ?? '', file, orig }]);
    await send(file);
  };

  /** If the upload fails, the photo stays as it was before. */
  const aplicarEdicao = async (index: number, { blob, width: w, height: h, uri }: EditedPhoto, edit: PhotoEdit) => {
    const { file, orig } = list[index]!;
    const next = { blob, uri, dims: { w, h } };
    editar(undefined);
    tell('');
    put(file, { next });
    try {
      const att = await attachmentOf(next);
      put(file, { file: next, att, edit, next: undefined });
      if (file !== orig) release(file.uri);
    } catch (failure) {
      refuse(file, failure, 'não deu para enviar a foto editada');
      put(file, { next: undefined });
      release(uri);
    }
  };

  const drop = (entries: Anexo[]) => {
    const files = entries.map(({ file }) => file);
    tell('');
    change((list) => list.filter(({ file }) => !files.includes(file)));
    for (const { file, orig, next } of entries) for (const photo of [file, orig, next]) release(photo?.uri);
  };

  return {
    list,
    subindo,
    erro,
    editando,
    editar,
    add,
    aplicarEdicao,
    retry: (index: number) => send(list[index]!.file),
    /** What goes out with the text. Uploads again what has failed, and throws if that fails once more. */
    uploaded: () => Promise.all(list.map(({ att, file }) => att ?? upload(file))),
    remove: (index: number) => drop(list.slice(index, index + 1)),
    /** Removes the attachments of this render's `list`; what has been attached since stays. */
    clear: () => drop(list),
  };
}

async function pickFile(kind: PickKind): Promise<PickedMedia | undefined> {
  const picked = await pickAttachment(kind);
  if (!picked) return;
  try {
    refuseLarge(picked.blob);
  } catch (refusal) {
    release(picked.uri);
    throw refusal;
  }
  if (isPicture(picked.blob.type)) return { ...picked, uri: picked.uri ?? (await addressOf(picked.blob)) };
  release(picked.uri);
  return { blob: picked.blob };
}

const addressOf = async (file: PickedFile): Promise<string> =>
  localMediaFromBytes(await bytesOf(file), file.type, file.name);
