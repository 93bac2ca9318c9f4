import type { ProductApi } from '../../api/ProductApi';
import type { Scrap } from '../../api/people';
import type { AppContext } from '../../app/context';
import { withChanges } from '../../base/json';
import { keptWith } from '../../base/keptWith';
import { queue } from '../../base/promises';
import { useAnswer } from '../../ui/useAnswer';
import { useKept } from '../../ui/useKept';
import { useLastAnswer } from '../../ui/useLastAnswer';
import { EMPTY_EXTRAS, type ProfileExtras, parseExtras } from '../extras';
import { EMPTY_BIO, type ProfileBio, parseBio } from '../profile';

/** A part of the profile that is saved whole. */
interface Part<T extends object> {
  name: string;
  empty: T;
  read(api: ProductApi, userId: string): Promise<T>;
  write(api: ProductApi, value: T): Promise<T>;
}

export const BIO: Part<ProfileBio> = {
  name: 'bio',
  empty: EMPTY_BIO,
  read: (api, userId) => api.userBio(userId),
  write: (api, bio) => api.setMyBio(bio).then(parseBio),
};

export const EXTRAS: Part<ProfileExtras> = {
  name: 'extras',
  empty: EMPTY_EXTRAS,
  read: (api, userId) => api.profileExtras(userId),
  write: (api, extras) => api.setMyExtras(extras).then(parseExtras),
};

const savesOf = keptWith((_: ProductApi) => queue());

/**
 * Waits for the queue of saves, which may outlast their editor: a read that overtakes one would show, and let edit, a
 * stale record.
 */
async function readAfterSaves<T extends object>(part: Part<T>, api: ProductApi, userId: string): Promise<T> {
  await savesOf(api)(async () => {});
  return part.read(api, userId);
}

/** For showing only: what failed to load counts as empty, and an editor would save that. */
function useShown<T extends object>(part: Part<T>, api: ProductApi, userId: string, round?: string): T | undefined {
  const { value, error } = useLastAnswer(api, `${part.name} ${userId}`, () => readAfterSaves(part, api, userId), round);
  return value ?? (error ? part.empty : undefined);
}

export const useBio = (api: ProductApi, userId: string, round?: string) => useShown(BIO, api, userId, round);

export const useExtras = (api: ProductApi, userId: string, round?: string) => useShown(EXTRAS, api, userId, round);

/**
 * Loads and saves a part of the user's own profile. A save writes only the fields that were changed, over what another
 * device may have stored meanwhile, and updates the cache, so that the profile shows it at once.
 */
export function useOwn<T extends object>(part: Part<T>, { api, session: { userId } }: AppContext) {
  const [, keep] = useKept<T | undefined>(api, `${part.name} ${userId}`, undefined);
  const save = async (value: T, before: T) => {
    const stored = await savesOf(api)(async () =>
      part.write(api, withChanges(await part.read(api, userId), before, value)),
    );
    keep(stored);
    return stored;
  };
  return { load: () => readAfterSaves(part, api, userId), save };
}

/** What waits for the user's approval, on the own profile. */
export function usePendingScraps(
  api: ProductApi,
  isOwn: boolean,
  round?: string,
): [pending: Scrap[], reload: () => Promise<unknown>] {
  const { value = [], load } = useAnswer(async () => (isOwn ? api.pendingScraps() : []), `${isOwn} ${round}`);
  return [value, load];
}
