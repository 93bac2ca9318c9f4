import type * as native from './fileHash';

/** A browser compiles the app's own. */
export const fileHash: typeof native.fileHash = undefined;
