import type { ProductApi } from '../api/ProductApi';
import type { AgeInfo } from './age';

/** The account's age; a server that takes longer than `limitMs` counts as away. */
export const askAge = (api: Pick<ProductApi, 'myAge'>, limitMs: number): Promise<AgeInfo> =>
  new Promise((resolve, reject) => {
    setTimeout(reject, limitMs);
    api.myAge().then(resolve, reject);
  });
