import type { ProductApi } from '../../api/ProductApi';
import type { UserSocial } from '../../api/people';
import { keptWith } from '../../base/keptWith';
import { questions } from '../../base/promises';

/** Cache of what each account's product API told of people, so that menus need not wait. */
const cacheOf = keptWith((_: ProductApi) => new Map<string, UserSocial>());

const questionsOf = keptWith((_: ProductApi) => new Map<string, ReturnType<typeof questions>>());

/** The cached answer about a person; undefined until `primeSocial` has brought one. */
export const socialOf = (api: ProductApi, userId: string): UserSocial | undefined => cacheOf(api).get(userId);

/** Reloads a person and caches the answer, unless a newer request was made meanwhile (race). */
export async function loadSocial(api: ProductApi, userId: string): Promise<UserSocial> {
  const asked = questionsOf(api).get(userId) ?? questions();
  questionsOf(api).set(userId, asked);
  const isNewest = asked.ask();
  const social = await api.userSocial(userId);
  if (isNewest()) cacheOf(api).set(userId, social);
  return social;
}

/** Refreshes the cache in the background; a failure leaves the old entry. */
export function primeSocial(api: ProductApi, userId: string, onChange?: () => void): void {
  loadSocial(api, userId).then(
    () => onChange?.(),
    () => {},
  );
}
