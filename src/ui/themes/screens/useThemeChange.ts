/*
 * Applies a change to the theme choice in two passes. The first is a trial on the current choice:
 * its result is dropped, and if it throws, the session is not asked to set anything. The second
 * hands the session the function itself, so `change` should have no side effects.
 */
import { useState } from 'react';
import type { AppContext } from '../../../app/context';
import { refusalText, useRefusal } from '../../useAction';
import { sentence } from '../themeDraft';
import type { ThemeChoice } from '../themeSpec';

/** Changes the account's theme with an optimistic update: it shows at once. `error` tells why it was refused. */
export function useThemeChange(session: AppContext['session']) {
  const [running, setRunning] = useState<'save' | 'delete'>();
  const [error, setError] = useState('');
  const refusalOf = useRefusal();
  const apply = async (change: (choice: ThemeChoice) => ThemeChoice, key?: typeof running): Promise<boolean> => {
    setError('');
    try {
      change(session.themeChoice());
    } catch (refusal) {
      setError(sentence(refusalText(refusal)));
      return false;
    }
    setRunning(key);
    try {
      await session.setThemeChoice(change);
      return true;
    } catch (failure) {
      const told = refusalOf(failure);
      // Empty when the screen is gone by now: `useRefusal` has then sent the message to the bar
      // above the app.
      if (told) setError(`Não deu para salvar o tema: ${told}`);
      return false;
    } finally {
      setRunning(undefined);
    }
  };
  return { apply, running, error, setError };
}
