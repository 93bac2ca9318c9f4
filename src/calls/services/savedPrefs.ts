import { parseJson } from '../../base/json';
import { queue } from '../../base/promises';
import { secureStore } from '../../platform/secureStore';
import { type CallPrefs, normalizePrefs } from '../prefs';

const KEY = 'bv.calls';

const inTurn = queue();

/** How the user wants calls on this device. */
export const loadPrefs = async (): Promise<CallPrefs> =>
  normalizePrefs(parseJson((await inTurn(() => secureStore.get(KEY)).catch(() => null)) ?? ''));

export const savePrefs = (prefs: CallPrefs): void =>
  void inTurn(() => secureStore.set(KEY, JSON.stringify(prefs))).catch(() => {});

/** They name people, whom the next account need not know. */
export const forgetPrefs = (): Promise<void> => inTurn(() => secureStore.remove(KEY)).catch(() => {});
