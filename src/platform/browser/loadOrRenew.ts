import { ignore } from '../../base/ignore';
import { loadCode } from '../../base/promises';
import { renewPage } from './renewPage';

/** `loadCode` for what the user has just asked for: where a release has taken the code away, the page is renewed. */
export const loadOrRenew = <T>(load: () => Promise<T>): Promise<T> =>
  loadCode(load).catch((failure) => {
    ignore(renewPage());
    throw failure;
  });
