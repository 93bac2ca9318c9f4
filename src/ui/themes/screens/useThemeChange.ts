import { useState } from 'react';
import type { AppContext } from '../../../app/context';
import { refusalText } from '../../useAction';
import { sentence } from '../themeDraft';
import type { ThemeChoice } from '../themeSpec';

/** Changes the account's choice of theme; it shows at once, and what speaks against it stands in `error`. */
export function useThemeChange(session: AppContext['session']) {
  const [running, setRunning] = useState<'save' | 'delete'>();
  const [error, setError] = useState('');
  const apply = async (build: (choice: ThemeChoice) => ThemeChoice, key?: typeof running): Promise<boolean> => {
    setError('');
    let next: ThemeChoice;
    try {
      next = build(session.themeChoice());
    } catch (refusal) {
      setError(sentence(refusalText(refusal)));
      return false;
    }
    setRunning(key);
    try {
      await session.setThemeChoice(next);
      return true;
    } catch (failure) {
      setError(`Não deu para salvar o tema: ${refusalText(failure)}`);
      return false;
    } finally {
      setRunning(undefined);
    }
  };
  return { apply, running, error, setError };
}
