import { parseJson } from '../../base/json';
import { queue } from '../../base/promises';
import { secureStore } from '../../platform/secureStore';
import type { CallPrefs } from '../prefs';

const KEY = 'bv.calls';

const inTurn = queue();

/** How the user wants calls on this device, as it was stored. */
export const storedPrefs = async (): Promise<unknown> =>
  parseJson((await inTurn(() => secureStore.get(KEY)).catch(() => null)) ?? '');

export const savePrefs = (prefs: CallPrefs): void =>
  void inTurn(() => secureStore.set(KEY, JSON.stringify(prefs))).catch(() => {});

/** They name people, whom the next account need not know. */
export const forgetPrefs = (): Promise<void> => inTurn(() => secureStore.remove(KEY)).catch(() => {});
