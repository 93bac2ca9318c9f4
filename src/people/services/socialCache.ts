import type { ProductApi } from '../../api/ProductApi';
import type { UserSocial } from '../../api/people';
import { keptWith } from '../../base/keptWith';

/** What each account's product API told last of people, so that menus need not wait. */
const cacheOf = keptWith((_: ProductApi) => new Map<string, UserSocial>());

/** What was last told of a person; undefined until `primeSocial` has brought something. */
export const socialOf = (api: ProductApi, userId: string): UserSocial | undefined => cacheOf(api).get(userId);

export async function loadSocial(api: ProductApi, userId: string): Promise<UserSocial> {
  const social = await api.userSocial(userId);
  cacheOf(api).set(userId, social);
  return social;
}

/** Asks anew; a failure leaves what is known. */
export function primeSocial(api: ProductApi, userId: string, onChange?: () => void): void {
  loadSocial(api, userId).then(
    () => onChange?.(),
    () => {},
  );
}
