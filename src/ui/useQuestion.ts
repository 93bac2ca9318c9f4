import { useCallback, useState } from 'react';

export type Question<About, Answer> = About & { answer(given: Answer): void };

/** A question that work under way puts to the user: `ask` shows it, and resolves once it is answered and gone. */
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
