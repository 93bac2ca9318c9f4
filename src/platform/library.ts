import { launchImageLibraryAsync, UIImagePickerPreferredAssetRepresentationMode } from 'expo-image-picker';
import {
  type GranularPermission,
  getAssetInfoAsync,
  getAssetsAsync,
  getPermissionsAsync,
  requestPermissionsAsync,
} from 'expo-media-library/legacy';
import { Linking } from 'react-native';
import {
  type Asset,
  dimsOf,
  type MidiaEscolhida,
  type ModoGaleria,
  PAGINA_GALERIA,
  tipoDoNome,
} from '../media/galleryItems';
import { limiteSelecao } from '../social/createModes';

/** The device's photos and videos, or only its videos. */
export interface Library {
  isAllowed(): Promise<boolean>;
  /** Asks for the permission, and tells whether it was granted. */
  allow(): Promise<boolean>;
  /** The newest first. `after` is the cursor that the page before gave. */
  page(after?: string): Promise<{ assets: Asset[]; endCursor?: string; hasNextPage: boolean }>;
  close(): void;
}

export function openLibrary(modo: ModoGaleria): Library {
  const kinds = (modo === 'video' ? ['video'] : ['photo', 'video']) satisfies GranularPermission[];
  return {
    isAllowed: async () => (await getPermissionsAsync(false, kinds)).granted,
    async allow() {
      const before = await getPermissionsAsync(false, kinds);
      const { granted } = await requestPermissionsAsync(false, kinds);
      // The system showed no dialog, because the permission is denied for good: only its settings can grant it now.
      if (!granted && !before.canAskAgain) await Linking.openSettings();
      return granted;
    },
    page: (after) =>
      getAssetsAsync({ first: PAGINA_GALERIA, after, mediaType: kinds, sortBy: [['creationTime', false]] }),
    close() {},
  };
}

/** A readable address for an entry of the library, good also after the library was closed. */
export async function assetAddress(id: string, uri: string): Promise<string> {
  if (/^(file|content|blob|https?):/.test(uri)) return uri;
  const info = await getAssetInfoAsync(id);
  return info.localUri ?? info.uri;
}

/** Opens the system's picker, which needs no permission; empty when the user chooses nothing. */
export async function escolherDoAparelho(modo: ModoGaleria): Promise<MidiaEscolhida[]> {
  const { assets } = await launchImageLibraryAsync({
    mediaTypes: modo === 'video' ? ['videos'] : ['images', 'videos'],
    allowsMultipleSelection: modo === 'post',
    selectionLimit: limiteSelecao(modo),
    quality: 0.85,
    exif: false,
    preferredAssetRepresentationMode: UIImagePickerPreferredAssetRepresentationMode.Compatible,
  });
  return (assets ?? []).map((asset) => {
    const video = asset.type === 'video';
    return {
      uri: asset.uri,
      video,
      nome: asset.fileName ?? undefined,
      tipo: asset.mimeType ?? tipoDoNome(asset.fileName, video),
      dims: dimsOf(asset),
      duracao: video && asset.duration ? asset.duration / 1000 : undefined,
    };
  });
}
