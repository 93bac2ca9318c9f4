import type { ProductApi } from '../../api/ProductApi';
import type { UserSocial } from '../../api/people';
import { keptWith } from '../../base/keptWith';
import { questions } from '../../base/promises';

/** What each account's product API told last of people, so that menus need not wait. */
const cacheOf = keptWith((_: ProductApi) => new Map<string, UserSocial>());

const questionsOf = keptWith((_: ProductApi) => new Map<string, ReturnType<typeof questions>>());

/** What was last told of a person; undefined until `primeSocial` has brought something. */
export const socialOf = (api: ProductApi, userId: string): UserSocial | undefined => cacheOf(api).get(userId);

export async function loadSocial(api: ProductApi, userId: string): Promise<UserSocial> {
  const asked = questionsOf(api).get(userId) ?? questions();
  questionsOf(api).set(userId, asked);
  const isNewest = asked.ask();
  const social = await api.userSocial(userId);
  if (isNewest()) cacheOf(api).set(userId, social);
  return social;
}

/** Asks anew; a failure leaves what is known. */
export function primeSocial(api: ProductApi, userId: string, onChange?: () => void): void {
  loadSocial(api, userId).then(
    () => onChange?.(),
    () => {},
  );
}
