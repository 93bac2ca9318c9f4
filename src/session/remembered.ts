interface Answer {
  ask: string;
  args: unknown[];
  answer: unknown;
}

type Questions = Record<string, (...args: unknown[]) => unknown>;

/**
 * Memoizes `make` for each subject, and tracks its dependencies: it records every call to the source's functions, and
 * runs `make` again only when one of them returns something else. The source's other fields must never change.
 */
export function remembered<Subject extends object, Source extends object, Result>(
  make: (subject: Subject, source: Source) => Result,
): (subject: Subject, source: Source) => Result {
  const made = new WeakMap<Subject, { result: Result; answers: Answer[] }>();
  return (subject, source) => {
    const questions = source as Questions;
    const before = made.get(subject);
    if (before?.answers.every(({ ask, args, answer }) => Object.is(questions[ask]!(...args), answer))) {
      return before.result;
    }
    const answers: Answer[] = [];
    const listening =
      (ask: string) =>
      (...args: unknown[]) => {
        const answer = questions[ask]!(...args);
        answers.push({ ask, args, answer });
        return answer;
      };
    const asked = Object.entries(source).map(([name, value]) => [
      name,
      typeof value === 'function' ? listening(name) : value,
    ]);
    const result = make(subject, Object.fromEntries(asked));
    made.set(subject, { result, answers });
    return result;
  };
}
