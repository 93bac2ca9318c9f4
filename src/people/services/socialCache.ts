import type { ProductApi } from '../../api/ProductApi';
import type { UserSocial } from '../../api/people';

/** What each account's product API told last of people, so that menus need not wait. */
const caches = new WeakMap<ProductApi, Map<string, UserSocial>>();

const cacheOf = (api: ProductApi): Map<string, UserSocial> => {
  const cache = caches.get(api) ?? new Map();
  caches.set(api, cache);
  return cache;
};

/** What was last told of a person; undefined until `primeSocial` has brought something. */
export const socialOf = (api: ProductApi, userId: string): UserSocial | undefined => cacheOf(api).get(userId);

/** Asks anew; a failure leaves what is known. */
export function primeSocial(api: ProductApi, userId: string, onChange?: () => void): void {
  api.userSocial(userId).then(
    (social) => {
      cacheOf(api).set(userId, social);
      onChange?.();
    },
    () => {},
  );
}
