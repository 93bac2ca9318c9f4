/*
 * Gives null for both exports in a browser, so callers must check.
 */
import type * as native from './appBundle';

export const installed: typeof native.installed = null;
export const bundleService: typeof native.bundleService = null;
