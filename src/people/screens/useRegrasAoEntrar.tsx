/*
 * Turns a dialog into a promise: the function that `ask` returns stores a question together with
 * the promise's resolver, the caller renders `dialog`, and accepting or cancelling resolves with
 * true or false.
 */
import { type ReactNode, useCallback, useState } from 'react';
import type { RulesGate } from '../../channels/settings';
import { RegrasAoEntrar } from './RegrasAoEntrar';

interface Question {
  canal: string;
  gate: RulesGate;
  answer(accepted: boolean): void;
}

/** Asks for a channel's rules in a dialog: `ask` makes the question that `joinWithRules` of the session puts. */
export function useRegrasAoEntrar(): {
  ask(canal?: string): (gate: RulesGate) => Promise<boolean>;
  dialog: ReactNode;
} {
  const [question, setQuestion] = useState<Question | null>(null);
  const ask = useCallback(
    (canal = '') =>
      (gate: RulesGate) =>
        new Promise<boolean>((answer) => setQuestion({ canal, gate, answer })),
    [],
  );
  // `question` is still this render's value after setQuestion(null), so the answer reaches the
  // promise that was waiting.
  const close = (accepted: boolean) => {
    setQuestion(null);
    question?.answer(accepted);
  };
  return {
    ask,
    dialog: question && (
      <RegrasAoEntrar {...question} onAccept={async () => close(true)} onCancel={() => close(false)} />
    ),
  };
}
