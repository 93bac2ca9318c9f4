import { parseJson } from '../../base/json';
import { queue } from '../../base/promises';
import { secureStore } from '../../platform/secureStore';
import type { CallPrefs } from '../prefs';

const KEY = 'bv.calls';

const inTurn = queue();

/** The stored call preferences, not validated yet. */
export const storedPrefs = async (): Promise<unknown> =>
  parseJson((await inTurn(() => secureStore.get(KEY)).catch(() => null)) ?? '');

export const savePrefs = (prefs: CallPrefs): void =>
  void inTurn(() => secureStore.set(KEY, JSON.stringify(prefs))).catch(() => {});

/** At sign-out: the preferences name people, whom the next account need not know. */
export const forgetPrefs = (): Promise<void> => inTurn(() => secureStore.remove(KEY)).catch(() => {});
