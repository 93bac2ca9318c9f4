import { useState } from 'react';
import { refusalOf } from '../../../base/failures';
import { useRun } from '../../../ui/settings/SettingsScreen';

/** Must be idempotent (set values, never increment them): it may be applied to a record that has the change already. */
export type Change<T> = (prefs: T) => T;

/** For a `catch`: rethrows the refusal with `what` in front. */
export const failedTo =
  (what: string) =>
  (failure: unknown): never => {
    throw new Error(`${what}${refusalOf(failure)}`);
  };

/** Optimistic update: the stored preferences with all unsaved changes applied. A failed change is rolled back. */
export function usePrefs<T>(
  stored: T,
  store: (change: Change<T>) => Promise<void>,
): [shown: T, save: (change: Change<T>) => Promise<boolean>] {
  const [unsettled, setUnsettled] = useState<Change<T>[]>([]);
  const run = useRun();
  const save = async (change: Change<T>) => {
    setUnsettled((others) => [...others, change]);
    const isSaved = await run(() => store(change).catch(failedTo('Não deu para salvar: ')));
    setUnsettled((all) => all.filter((one) => one !== change));
    return isSaved;
  };
  return [unsettled.reduce((prefs, change) => change(prefs), stored), save];
}
