import type * as native from './tempFiles';

export const saveTemp: typeof native.saveTemp = async (bytes) =>
  URL.createObjectURL(new Blob([bytes as BlobPart], { type: 'image/jpeg' }));

export const release: typeof native.release = (uri) => {
  if (uri) URL.revokeObjectURL(uri);
};
