/*
 * Gets one attachment from the document picker, the photo library or the camera. Documents, audio
 * and videos are read by `taken` and come back as a blob alone. Photos go through `lerMidia` with
 * their address, name, type and size.
 */
import { getDocumentAsync } from 'expo-document-picker';
import { launchCameraAsync, launchImageLibraryAsync, requestCameraPermissionsAsync } from 'expo-image-picker';
import { ATTACH_ACCEPT, type PickKind } from '../media/attachments';
import { safeFileName } from '../media/fileNames';
import { dimsOf, stampedName } from '../media/galleryItems';
import { taken } from '../media/services/localFiles';
import { lerMidia } from '../media/services/pickMedia';
import type { PickedFile } from '../session/messages/media';

export interface PickedMedia {
  blob: PickedFile;
  /** Where a photo can be shown from, until `release` frees it. */
  uri?: string;
  dims?: { w: number; h: number };
}

/** Lets the user choose a file of the device, or take a photo; null when they choose none. */
export async function pickAttachment(kind: PickKind): Promise<PickedMedia | null> {
  if (kind === 'file' || kind === 'audio') {
    const { assets } = await getDocumentAsync({ type: ATTACH_ACCEPT[kind] });
    // A cancelled picker has no assets; that is no error, so the caller gets null.
    if (!assets?.[0]) return null;
    const { uri, name, mimeType = 'application/octet-stream' } = assets[0];
    return { blob: await taken(uri, mimeType, safeFileName(name, mimeType)) };
  }
  // A refusal throws, so the caller can tell it from a cancelled picker. The library is opened
  // without asking here.
  if (kind === 'camera' && !(await requestCameraPermissionsAsync()).granted) {
    throw new Error('Sem permissão para a câmera. Libere nas configurações do aparelho.');
  }
  const isVideo = kind === 'video';
  const { assets } = await (kind === 'camera' ? launchCameraAsync : launchImageLibraryAsync)(
    isVideo ? { mediaTypes: 'videos', quality: 1 } : { mediaTypes: 'images', quality: 0.85, exif: false },
  );
  if (!assets?.[0]) return null;
  const { uri, fileName, mimeType = isVideo ? 'video/mp4' : 'image/jpeg' } = assets[0];
  // `||` also replaces an empty name, which `??` would keep. The type is settled first because
  // `safeFileName` takes it too.
  const name = safeFileName(fileName || stampedName(isVideo), mimeType);
  if (isVideo) return { blob: await taken(uri, mimeType, name) };
  return lerMidia({ uri, video: false, nome: name, tipo: mimeType, dims: dimsOf(assets[0]) });
}
