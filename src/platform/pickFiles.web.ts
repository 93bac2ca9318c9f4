import { ATTACH_ACCEPT } from '../media/attachments';
import { lerMidia } from '../media/services/pickMedia';
import { chooseFiles } from './chooseFiles.web';
import { describeChosen } from './library.web';
import type * as native from './pickFiles';

export const pickAttachment: typeof native.pickAttachment = async (kind) => {
  const [file] = await chooseFiles(ATTACH_ACCEPT[kind], { capture: kind === 'camera' });
  if (!file) return null;
  // A photo whose type the browser doesn't know carries GPS data too, and has to be read as one to lose it.
  const isPhoto = (kind === 'photo' || kind === 'camera') && (!file.type || file.type.startsWith('image/'));
  return isPhoto ? lerMidia(await describeChosen(file)) : { blob: file };
};
