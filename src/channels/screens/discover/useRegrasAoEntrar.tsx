import { type ReactNode, useCallback } from 'react';
import { useQuestion } from '../../../ui/useQuestion';
import type { RulesGate } from '../../settings';
import { RegrasAoEntrar } from './RegrasAoEntrar';

/** Shows a channel's rules in a dialog. `ask(canal)` makes the callback that the session's `joinWithRules` takes. */
export function useRegrasAoEntrar(): {
  ask(canal?: string): (gate: RulesGate) => Promise<boolean>;
  dialog: ReactNode;
} {
  const [question, put] = useQuestion<{ canal: string; gate: RulesGate }, boolean>();
  const ask = useCallback(
    (canal = '') =>
      (gate: RulesGate) =>
        put({ canal, gate }),
    [put],
  );
  return {
    ask,
    dialog: question && (
      <RegrasAoEntrar
        {...question}
        onAccept={async () => question.answer(true)}
        onCancel={() => question.answer(false)}
      />
    ),
  };
}
