import type * as native from './fileHash';

/** None: the app's own SHA-256 is fast where scripts are compiled. */
export const fileHash: typeof native.fileHash = undefined;
