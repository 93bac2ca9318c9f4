/*
 * Gives browsers no file store, so there is nothing to clear.
 */
import type * as native from './mediaStore';

export const freshMediaStore: typeof native.freshMediaStore = () => null;
