import { fotoError } from '../media/profilePhoto';
import { type PickedPhoto, pickPhoto } from '../platform/photo';

/**
 * Lets the user pick a photo for their profile, or a `square` of one; null when they cancel. Throws the error message
 * to show.
 */
export async function escolherFoto(options?: { square: boolean }): Promise<PickedPhoto | null> {
  const picked = await pickPhoto(options);
  const refusal = picked && fotoError(picked.blob);
  if (refusal) throw new Error(refusal);
  return picked;
}
