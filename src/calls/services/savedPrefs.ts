import { parseJson, record } from '../../base/json';
import { queue } from '../../base/promises';
import { secureStore } from '../../platform/secureStore';
import type { CallPrefs } from '../prefs';

const KEY = 'bv.calls';

const inTurn = queue();

/** Of the call preferences, only the volumes by participant are stored. They are not validated yet. */
export const storedVolumes = async (): Promise<unknown> =>
  record(parseJson((await inTurn(() => secureStore.get(KEY))) ?? '')).peopleVolume;

export const saveVolumes = (peopleVolume: CallPrefs['peopleVolume']): void =>
  void inTurn(() => secureStore.set(KEY, JSON.stringify({ peopleVolume }))).catch(() => {});

/** At sign-out: the volumes name people, whom the next account need not know. */
export const forgetPrefs = (): Promise<void> => inTurn(() => secureStore.remove(KEY)).catch(() => {});
