import type { ComposerContext, SendEntry } from '../../chat/services/composerContext';
import { FILE_FAILED, fileParcel } from '../../chat/services/outbox';
import { pickAttachment } from '../../platform/pickAttachment';
import { revokeLocalMedia } from '../../session/messages/localMedia';
import { ATTACH_MENU, type PickKind } from '../attachments';

/** Lets the user pick something from the device, and sends it. */
export const attach = ({ app, roomId, outbox }: ComposerContext, kind: PickKind): Promise<boolean> =>
  outbox.run(async () => {
    const picked = await pickAttachment(kind);
    if (!picked) return;
    if (picked.uri) revokeLocalMedia(picked.uri);
    outbox.send(fileParcel(app.session, roomId, picked.blob, picked.dims));
  }, FILE_FAILED);

export const attachEntries: SendEntry = (c) =>
  ATTACH_MENU.map(({ kind, label, icon }) => ({ label, icon, onPress: () => attach(c, kind) }));
