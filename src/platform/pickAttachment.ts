import { getDocumentAsync } from 'expo-document-picker';
import { File } from 'expo-file-system';
import { launchCameraAsync, launchImageLibraryAsync, requestCameraPermissionsAsync } from 'expo-image-picker';
import { ATTACH_ACCEPT, type PickKind } from '../media/attachments';
import { safeFileName } from '../media/fileNames';
import type { PickedFile } from '../session/messages/media';

export interface PickedMedia {
  blob: PickedFile;
  /** Where a photo can be shown from, until `revokeLocalMedia` frees it. */
  uri?: string;
  dims?: { w: number; h: number };
}

/** Lets the user choose a file of the device, or take a photo; null when they choose none. */
export async function pickAttachment(kind: PickKind): Promise<PickedMedia | null> {
  if (kind === 'file' || kind === 'audio') {
    const { assets } = await getDocumentAsync({ type: ATTACH_ACCEPT[kind] });
    if (!assets?.[0]) return null;
    const { uri, name, mimeType = 'application/octet-stream' } = assets[0];
    return { blob: await taken(uri, mimeType, name) };
  }
  if (kind === 'camera' && !(await requestCameraPermissionsAsync()).granted) {
    throw new Error('Sem permissão para a câmera. Libere nas configurações do aparelho.');
  }
  const isVideo = kind === 'video';
  const { assets } = await (kind === 'camera' ? launchCameraAsync : launchImageLibraryAsync)(
    isVideo ? { mediaTypes: 'videos', quality: 1 } : { mediaTypes: 'images', quality: 0.85, exif: false },
  );
  if (!assets?.[0]) return null;
  const { uri, fileName, mimeType = isVideo ? 'video/mp4' : 'image/jpeg', width: w, height: h } = assets[0];
  const name = fileName || `${isVideo ? 'video' : 'foto'}-${new Date().toISOString().replace(/\D/g, '').slice(0, 14)}`;
  if (isVideo) return { blob: await taken(uri, mimeType, name) };
  return { blob: await read(uri, mimeType, name), uri, dims: w && h ? { w, h } : undefined };
}

async function read(uri: string, type: string, name: string): Promise<PickedFile> {
  const bytes = await (await fetch(uri)).blob();
  return Object.assign(bytes.slice(0, bytes.size, type), { name: safeFileName(name, type) });
}

/** Reads a copy that the picker left in the cache, which nobody needs any more. */
async function taken(uri: string, type: string, name: string): Promise<PickedFile> {
  try {
    return await read(uri, type, name);
  } finally {
    new File(uri).delete();
  }
}
