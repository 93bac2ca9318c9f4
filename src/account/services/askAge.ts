import type { ProductApi } from '../../api/ProductApi';
import type { AgeInfo } from '../age';

/** Fetches the account's age. A server that takes longer than `limitMs`, or tells none, counts as unreachable. */
export const askAge = (api: Pick<ProductApi, 'myAge'>, limitMs: number): Promise<AgeInfo> =>
  new Promise((resolve, reject) => {
    setTimeout(reject, limitMs);
    api.myAge().then((age) => (age?.band ? resolve(age) : reject()), reject);
  });
