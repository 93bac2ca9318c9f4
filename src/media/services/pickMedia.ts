import { assetAddress } from '../../platform/library';
import type { PickedMedia } from '../../platform/pickFiles';
import { release } from '../../platform/tempFiles';
import { safeFileName } from '../fileNames';
import { type MidiaEscolhida, stampedName, tipoDoNome } from '../galleryItems';
import { blobDeUri, readPhoto } from './localFiles';

/** Reads what was chosen or captured. The caller releases the result's `uri`; a failure releases it here. */
export async function lerMidia({ id, uri: given, video, nome, tipo, dims }: MidiaEscolhida): Promise<PickedMedia> {
  const uri = id ? await assetAddress(id, given) : given;
  const type = tipo ?? tipoDoNome(nome, video);
  try {
    const blob = await (video ? blobDeUri : readPhoto)(uri, type, safeFileName(nome ?? stampedName(video), type));
    return { blob, uri, dims };
  } catch (failure) {
    release(uri);
    throw failure;
  }
}
