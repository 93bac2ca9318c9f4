import { useState } from 'react';
import { useRun } from '../../../ui/settings/SettingsScreen';
import { refusalText } from '../../../ui/useAction';

/** Sets values, and never counts on from them: it may be applied to a record that has it already. */
export type Change<T> = (prefs: T) => T;

/** For a `catch`: says what it was that failed. */
export const failedTo =
  (what: string) =>
  (failure: unknown): never => {
    throw new Error(`${what}${refusalText(failure)}`);
  };

/** The stored preferences with every change that is on its way, and the way to make one. A failed one drops out. */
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
