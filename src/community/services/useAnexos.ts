import { useState } from 'react';
import { bytesOf } from '../../base/bytes';
import { refusalOf } from '../../base/failures';
import type { PickKind } from '../../media/attachments';
import { isEditable } from '../../media/mediaType';
import type { EditedPhoto, PhotoEdit } from '../../media/photoEdit';
import { type PickedMedia, pickAttachment } from '../../media/services/pickMedia';
import { release } from '../../platform/tempFiles';
import type { ChatSession } from '../../session/ChatSession';
import { localMediaFromBytes } from '../../session/messages/localMedia';
import type { PickedFile } from '../../session/messages/media';
import { useTyped } from '../../ui/useKept';
import type { ForumAttachment } from '../forum';
import { isPhoto, MAX_ANEXOS, vagas } from '../forumAttachments';

export interface Anexo {
  att: ForumAttachment;
  /** The local address of the photo's preview. */
  preview?: string;
  /** The photo as it was picked. Every edit starts from it, and it identifies the entry when indexes have shifted. */
  orig?: PickedMedia;
  edit?: PhotoEdit;
}

const NONE = { list: [] as Anexo[], subindo: 0, erro: '' };
const FULL = `No máximo ${MAX_ANEXOS} anexos.`;

export type Anexos = ReturnType<typeof useAnexos>;

/** The attachments of a draft, which outlive the screen; `place` tells the draft from others in the room. */
export function useAnexos(session: ChatSession, roomId: string, place = roomId) {
  const [{ list, subindo, erro }, setState] = useTyped(session, `anexos ${place}`, NONE);
  const [editando, editar] = useState<number>();
  const change = (next: (state: typeof NONE) => Partial<typeof NONE>) =>
    setState((state) => ({ ...state, ...next(state) }));
  const tell = (text: string) => change(() => ({ erro: text }));

  /** Counts `work` as an upload until it has ended. */
  const uploading = async (work: () => Promise<void>, otherwise: string) => {
    change((state) => ({ subindo: state.subindo + 1, erro: '' }));
    await work().catch((failure) => tell(refusalOf(failure, otherwise)));
    change((state) => ({ subindo: state.subindo - 1 }));
  };

  /** After a failure the local address of the file is released. */
  const upload = ({ blob, uri }: { blob: PickedFile; uri?: string }) =>
    session.uploadAttachment(roomId, blob).catch((failure) => {
      release(uri);
      throw failure;
    });

  const add = async (kind: PickKind) => {
    if (vagas(list.length, subindo) < 1) return tell(FULL);
    tell('');
    const picked = await pickAttachment(kind).catch((failure) => tell(refusalOf(failure, 'não deu para anexar')));
    if (!picked) return;
    await uploading(async () => {
      const att = { ...(await upload(picked)), ...picked.dims };
      const preview = isPhoto(att) ? (picked.uri ?? (await addressOf(picked.blob))) : undefined;
      if (!preview) release(picked.uri);
      const orig = preview && isEditable(att.mimetype) ? { ...picked, uri: preview } : undefined;
      change((state) => ({ list: [...state.list, { att, preview, orig }] }));
    }, 'não deu para anexar');
  };

  const aplicarEdicao = (index: number, { blob, width: w, height: h, uri }: EditedPhoto, edit: PhotoEdit) => {
    const { orig, preview } = list[index]!;
    const put = (fields: Partial<Anexo>) =>
      change((state) => ({ list: state.list.map((entry) => (entry.orig === orig ? { ...entry, ...fields } : entry)) }));
    editar(undefined);
    // Before the upload: if it fails, the editor opens with this edit again.
    put({ edit });
    return uploading(async () => {
      const att = await upload({ blob, uri });
      if (preview !== orig?.uri) release(preview);
      put({ att: { ...att, w, h }, preview: uri });
    }, 'não deu para enviar a foto editada');
  };

  const drop = (entries: Anexo[]) => {
    change((state) => ({ list: state.list.filter((entry) => !entries.includes(entry)), erro: '' }));
    for (const address of entries.flatMap(({ preview, orig }) => [preview, orig?.uri])) release(address);
  };

  return {
    list,
    atts: list.map(({ att }) => att),
    subindo,
    erro,
    editando,
    editar,
    add,
    aplicarEdicao,
    remove: (index: number) => drop(list.slice(index, index + 1)),
    /** Removes the attachments of this render's `list`; what has been attached since stays. */
    clear: () => drop(list),
  };
}

const addressOf = async (file: PickedFile): Promise<string> =>
  localMediaFromBytes(await bytesOf(file), file.type, file.name);
