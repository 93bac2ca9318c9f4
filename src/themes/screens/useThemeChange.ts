/*
 * Runs a theme change in two steps, a local trial and then the session's own update, and turns a
 * failure of either into one message and `false`.
 */
import { useState } from 'react';
import type { AppContext } from '../../app/context';
import { refusalOf } from '../../base/failures';
import { useRefusal } from '../../ui/useAction';
import { sentence } from '../themeDraft';
import type { ThemeChoice } from '../themeSpec';

/** Changes the account's theme with an optimistic update: it shows at once. `error` tells why it was refused. */
export function useThemeChange(session: AppContext['session']) {
  const [error, setError] = useState('');
  const refusal = useRefusal();
  const apply = async (change: (choice: ThemeChoice) => ThemeChoice): Promise<boolean> => {
    setError('');
    try {
      // A trial whose result is dropped: a refusal, such as a missing name, shows before the
      // session is asked. `change` should therefore have no side effects.
      change(session.themeChoice());
    } catch (failure) {
      setError(sentence(refusalOf(failure)));
      return false;
    }
    try {
      await session.setThemeChoice(change);
      return true;
    } catch (failure) {
      // An empty answer leaves `error` blank, yet the caller still gets `false`.
      const told = refusal(failure);
      if (told) setError(`Não deu para salvar o tema: ${told}`);
      return false;
    }
  };
  return { apply, error, setError };
}
