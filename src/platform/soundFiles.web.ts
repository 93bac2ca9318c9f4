/*
 * Gives blob addresses to sounds, from bytes or from a file that the user chooses.
 */
import { chooseFiles } from './chooseFiles.web';
import type * as native from './soundFiles';

export const writeCache: typeof native.writeCache = async (_name, bytes, type) =>
  URL.createObjectURL(new Blob([bytes as BlobPart], { type }));

export const pickSoundFile: typeof native.pickSoundFile = async () => {
  const [file] = await chooseFiles('audio/*');
  // An empty choice leaves `file` undefined, which gives null.
  return file ? { uri: URL.createObjectURL(file), name: file.name, type: file.type, size: file.size } : null;
};
