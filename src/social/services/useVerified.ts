import { useEffect, useSyncExternalStore } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import { keptWith } from '../../base/keptWith';
import { inBatches, VerifiedStore } from './socialStores';

const BATCH = 500;

const verifiedOf = keptWith((api: ProductApi) => ({
  store: new VerifiedStore(async (ids) => (await inBatches(ids, BATCH, (some) => api.verified(some))).flat()),
  wanted: [] as string[],
}));

/** Tells which of these people are verified. What all components of one render ask for is batched into one request. */
export function useVerified(api: ProductApi, userIds: string[]): (userId: string) => boolean {
  const { store, wanted } = verifiedOf(api);
  useSyncExternalStore(store.subscribe, () => userIds.filter(store.is).join());
  useEffect(() => {
    wanted.push(...userIds);
    queueMicrotask(() => store.load(wanted.splice(0)));
  });
  return store.is;
}

/** Updates the cache, and so every post on the screen, after a badge was given or taken. */
export const setVerifiedLocal = (api: ProductApi, userId: string, isVerified: boolean): void =>
  verifiedOf(api).store.set(userId, isVerified);
