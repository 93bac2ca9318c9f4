import { useCallback, useState } from 'react';

/** Lets async work put a question to the user: `ask` shows it, and resolves with the answer. */
export function useQuestion<About extends object, Answer>() {
  const [question, setQuestion] = useState<(About & { answer(given: Answer): void }) | null>(null);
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
