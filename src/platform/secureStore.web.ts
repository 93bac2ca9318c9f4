import type { secureStore as native } from './secureStore';

/** A browser has no secure store: whoever uses this browser profile can read what stands here. */
export const secureStore: typeof native = {
  isShared: true,
  get: async (key) => localStorage.getItem(key),
  set: async (key, value) => localStorage.setItem(key, value),
  remove: async (key) => localStorage.removeItem(key),
};
