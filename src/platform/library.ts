import {
  type GranularPermission,
  getAssetInfoAsync,
  getAssetsAsync,
  getPermissionsAsync,
  requestPermissionsAsync,
} from 'expo-media-library/legacy';
import { Linking } from 'react-native';
import { dimsOf, type RawFile } from './rawFile';

export type LibraryFile = RawFile & { id: string };

/** The device's photos and videos, or only its videos. */
export interface Library {
  isAllowed(): Promise<boolean>;
  /** Asks for the permission, and tells whether it was granted. */
  allow(): Promise<boolean>;
  /** The newest first. `after` is the cursor that the page before gave. */
  page(length: number, after?: string): Promise<{ files: LibraryFile[]; endCursor?: string; hasNextPage: boolean }>;
  close(): void;
}

/** `accept` has the MIME types, as for `pickFiles`. */
export function openLibrary(accept: string): Library {
  const kinds = (accept.includes('image') ? ['photo', 'video'] : ['video']) satisfies GranularPermission[];
  return {
    isAllowed: async () => (await getPermissionsAsync(false, kinds)).granted,
    async allow() {
      const before = await getPermissionsAsync(false, kinds);
      const { granted } = await requestPermissionsAsync(false, kinds);
      // The system showed no dialog, because the permission is denied for good: only its settings can grant it now.
      if (!granted && !before.canAskAgain) await Linking.openSettings();
      return granted;
    },
    async page(first, after) {
      const { assets, ...page } = await getAssetsAsync({
        first,
        after,
        mediaType: kinds,
        sortBy: [['creationTime', false]],
      });
      const files = assets.map((asset) => {
        const { id, uri, filename: nome, mediaType, duration } = asset;
        const video = mediaType === 'video';
        return { id, uri, video, nome, dims: dimsOf(asset), duracao: video ? duration : undefined };
      });
      return { ...page, files };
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
