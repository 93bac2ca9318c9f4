/*
 * Ties the composer's menu entries to picking, previewing and sending media. The entries and
 * `MediaSheets` never call each other: they meet in the cells that `composerMediaOf` gives for an
 * outbox, so both must be given the same one. A picked picture waits there for its preview, and
 * the GIF entry sets a flag that opens the sheet. Other files skip the cells and go straight to
 * the outbox.
 */
import type { ComposerContext, SendEntry } from '../../chat/services/composerContext';
import { FILE_FAILED, fileParcel } from '../../chat/services/outbox';
import { release } from '../../platform/files/tempFiles';
import { refuseMedia } from '../../session/account/restrictions';
import { silenced } from '../../session/messages/messageActions';
import { useCell } from '../../ui/useCell';
import { ATTACH_MENU, type PickKind } from '../attachments';
import { isPicture } from '../mediaType';
import { composerMediaOf, dropPhoto, keepEdit, previewPhoto, sendGif, sendPhoto } from '../services/composerMedia';
import { pickAttachment } from '../services/pickMedia';
import { FotoPrevia } from './FotoPrevia';
import { GifSheet } from './GifSheet';

/** Lets the user pick something from the device. A photo goes to its preview, all else is sent at once. */
export const attach = ({ app, roomId, outbox }: ComposerContext, kind: PickKind): Promise<boolean> =>
  outbox.run(async () => {
    // Both checks come before the picker opens, so that nobody chooses a file just to have it
    // refused. `silenced` returns its reason, which is thrown to end the run as a failure.
    refuseMedia(app.session);
    const refusal = silenced(app.session, roomId);
    if (refusal) throw new Error(refusal);
    const picked = await pickAttachment(kind);
    // Leaving the picker without a choice is no error: nothing is sent.
    if (!picked) return;
    // Both conditions count: a photo source may yield something that is not a picture, and a
    // picture picked as another kind is sent without a preview.
    const isPhoto = (kind === 'photo' || kind === 'camera') && isPicture(picked.blob.type);
    if (isPhoto) return previewPhoto(outbox, { foto: picked });
    // Just this path gives the picked file back, as the blob is what gets sent. A previewed photo
    // still needs its uri to be shown.
    release(picked.uri);
    outbox.send(fileParcel(app.session, roomId, picked.blob, picked.dims));
  }, FILE_FAILED);

export const attachEntries: SendEntry = (c) =>
  ATTACH_MENU.map(({ kind, label, icon }) => ({ label, icon, onPress: () => attach(c, kind) }));

export const gifEntry: SendEntry = (c) => ({
  label: 'GIF',
  icon: 'smile',
  text: 'Buscar um GIF',
  onPress: () => composerMediaOf(c.outbox).gifs.set(true),
});

/** The GIF search and the photo preview of a composer. */
export function MediaSheets({ c }: { c: ComposerContext }) {
  const { photos, gifs } = composerMediaOf(c.outbox);
  // Photos wait in line: the first is previewed, and the next has its turn once that one has left
  // the list.
  const [waiting] = useCell(photos);
  // A pick counts only while `gifs` is still true, so a second tap on a sheet that is closing
  // sends nothing more.
  return (
    <>
      <GifSheet
        api={c.app.api}
        open={useCell(gifs)}
        onClose={() => gifs.set(false)}
        onPick={(gif) => gifs.get() && sendGif(c, gif)}
      />
      {waiting && (
        <FotoPrevia
          {...waiting}
          onEdit={(edited) => keepEdit(c.outbox, waiting, edited)}
          onSend={(blob, dims) => sendPhoto(c, waiting, blob, dims)}
          onCancel={() => dropPhoto(c.outbox, waiting)}
        />
      )}
    </>
  );
}
