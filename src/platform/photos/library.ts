import {
  type GranularPermission,
  getAssetInfoAsync,
  getAssetsAsync,
  getPermissionsAsync,
  requestPermissionsAsync,
} from 'expo-media-library/legacy';
import { Linking } from 'react-native';
import { deAsset, type ItemGaleria, type ModoGaleria, PAGINA_GALERIA } from '../../media/galleryItems';

/** The device's photos and videos, or only its videos. */
export interface Library {
  isAllowed(): Promise<boolean>;
  /** Asks for the permission, and tells whether it was granted. */
  allow(): Promise<boolean>;
  /** The newest first. `after` is the cursor that the page before gave. */
  page(after?: string): Promise<{ itens: ItemGaleria[]; endCursor?: string; hasNextPage: boolean }>;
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
    async page(after) {
      const { assets, ...page } = await getAssetsAsync({
        first: PAGINA_GALERIA,
        after,
        mediaType: kinds,
        sortBy: [['creationTime', false]],
      });
      return { ...page, itens: assets.map(deAsset) };
    },
    close() {},
  };
}

/** A readable address for a file of the library, good also after the library was closed. */
export async function assetAddress(id: string, uri: string): Promise<string> {
  if (/^(file|content|blob|https?):/.test(uri)) return uri;
  const info = await getAssetInfoAsync(id);
  return info.localUri ?? info.uri;
}
