import { getDocumentAsync } from 'expo-document-picker';
import { launchCameraAsync, launchImageLibraryAsync, requestCameraPermissionsAsync } from 'expo-image-picker';
import { dimsOf, type MidiaEscolhida } from '../../media/galleryItems';

/** What the user reads about the crop of a `square` photo. */
export const SQUARE_HINT = 'Ao escolher, ajuste o quadrado do recorte.';

/**
 * Lets the user choose files of these MIME types, take a photo with the `camera`, or crop one `square`. Empty when they
 * cancel. Needs no permission but the camera's.
 */
export async function pickFiles(
  accept: string,
  { limit = 1, camera = false, square = false } = {},
): Promise<MidiaEscolhida[]> {
  const mediaTypes = (['images', 'videos'] as const).filter((kind) => accept.includes(kind.slice(0, -1)));
  if (!mediaTypes.length) {
    const { assets } = await getDocumentAsync({ type: accept });
    return (assets ?? []).map(({ uri, name, mimeType }) => ({ uri, video: false, nome: name, tipo: mimeType }));
  }
  if (camera && !(await requestCameraPermissionsAsync()).granted) {
    throw new Error('Sem permissão para a câmera. Libere nas configurações do aparelho.');
  }
  const { assets } = await (camera ? launchCameraAsync : launchImageLibraryAsync)({
    mediaTypes,
    allowsMultipleSelection: limit > 1,
    selectionLimit: limit,
    allowsEditing: square,
    aspect: [1, 1],
    quality: 0.85,
    exif: false,
  });
  return (assets ?? []).map((asset) => {
    const video = asset.type === 'video';
    return {
      uri: asset.uri,
      video,
      nome: asset.fileName ?? undefined,
      tipo: asset.mimeType ?? (video ? 'video/mp4' : undefined),
      dims: dimsOf(asset),
      duracao: asset.duration ? asset.duration / 1000 : undefined,
    };
  });
}
