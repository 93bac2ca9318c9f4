/** Sanitizes a text for file names and for keys of the secure store. */
export const nomeSeguro = (text: string): string => text.replace(/[^A-Za-z0-9._-]/g, '_');

/** The folder of the engine's store, under the documents folder that `address` names as a `file:` address. */
export function pastaDoCofre(address: string, storeName: string): string {
  const documents = decodeURI(address.replace(/^file:\/\//, '')).replace(/\/$/, '');
  return `${documents}/cifra/${nomeSeguro(storeName)}`;
}
