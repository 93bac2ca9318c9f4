import { type PickedPhoto, pickPhoto } from '../platform/photo';
import { fotoError } from './photoRules';

/** Lets the user pick a square for their profile; null when they give up. Throws the text to show. */
export async function escolherFoto(): Promise<PickedPhoto | null> {
  const picked = await pickPhoto({ square: true });
  const refusal = picked && fotoError(picked.blob);
  if (refusal) throw new Error(refusal);
  return picked;
}
