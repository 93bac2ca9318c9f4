import type { ProductApi } from '../../api/ProductApi';
import type { AgeInfo } from '../age';

/** Fetches the account's age with a timeout: a server that takes longer than `limitMs` counts as unreachable. */
export const askAge = (api: Pick<ProductApi, 'myAge'>, limitMs: number): Promise<AgeInfo> =>
  new Promise((resolve, reject) => {
    setTimeout(reject, limitMs);
    api.myAge().then(resolve, reject);
  });
