import { useCallback, useState } from 'react';

export type Question<About, Answer> = About & { answer(given: Answer): void };

/** Lets async work put a question to the user: `ask` shows it, and resolves with the answer. */
export function useQuestion<About extends object, Answer>() {
  const [question, setQuestion] = useState<Question<About, Answer> | null>(null);
  const ask = useCallback(
    (about: About) =>
      new Promise<Answer>((resolve) => {
        const answer = (given: Answer) => {
          setQuestion(null);
          resolve(given);
        };
        setQuestion({ ...about, answer });
      }),
    [],
  );
  return [question, ask] as const;
}
