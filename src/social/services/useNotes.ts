import { useRef, useSyncExternalStore } from 'react';
import type { ProductApi } from '../../api/ProductApi';
import { keptWith } from '../../base/keptWith';
import { useEvery } from '../../ui/useEvery';
import type { SocialPost } from '../posts';
import { inBatches, NOTES_EVERY, NotesStore } from './socialStores';

const BATCH = 200;

const notesOf = keptWith(
  (api: ProductApi) =>
    new NotesStore(async (ids) => Object.assign({}, ...(await inBatches(ids, BATCH, (some) => api.notes(some))))),
);

/** Gives the current note of each of these people, polled while they show. */
export function useNotes(api: ProductApi, userIds: string[]): (userId: string) => SocialPost | undefined {
  const store = notesOf(api);
  const key = [...new Set(userIds)].sort().join();
  useSyncExternalStore(store.subscribe, () => userIds.map((id) => store.get(id)?.id).join());
  const loaded = useRef('');
  const load = () => {
    const isAgain = loaded.current === key;
    loaded.current = key;
    return store.load(userIds, isAgain);
  };
  useEvery(NOTES_EVERY, load, key || false);
  return store.get;
}

/** Updates the cache with a note that was just published, or with null after a deletion. */
export const setNoteLocal = (api: ProductApi, userId: string, note: SocialPost | null): void =>
  notesOf(api).set(userId, note);
