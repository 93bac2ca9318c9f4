export const pause = (ms = 0): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

/** A server that is silent for longer counts as out of reach: others may wait behind the answer. */
export const ANSWER_MS = 45_000;

/** What `work` gives, or nothing when that takes longer. */
export async function within<T>(ms: number, work: Promise<T>): Promise<T | undefined> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<undefined>((resolve) => {
    timer = setTimeout(() => resolve(undefined), ms);
  });
  try {
    return await Promise.race([work, late]);
  } finally {
    clearTimeout(timer);
  }
}

/** How long to leave something alone that has failed so many times: 2 s, 4 s, 8 s, … up to an hour. */
export const backoff = (failures: number): number => 1000 * 2 ** Math.min(failures, 12);

/** Asks again after each failure, less and less often, until an answer comes. What it gives ends that. */
export function untilAnswered<T>(ask: () => Promise<T>, take: (answer: T) => void, failed = () => {}): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let wanted = true;
  const attempt = (failures: number) =>
    ask().then(
      (answer) => wanted && take(answer),
      () => {
        if (!wanted) return;
        failed();
        timer = setTimeout(attempt, backoff(failures), failures + 1);
      },
    );
  attempt(1);
  return () => {
    wanted = false;
    clearTimeout(timer);
  };
}

/** The answer that is kept for `key`, shared by all who want it. A failure is forgotten. */
export function kept<K, T>(answers: Map<K, Promise<T>>, key: K, ask: () => Promise<T>): Promise<T> {
  const known = answers.get(key);
  if (known) return known;
  const answer = ask();
  answers.set(key, answer);
  answer.catch(() => answers.delete(key));
  return answer;
}

/** Makes a call once more when it fails for that reason. */
export const insist = <T>(call: () => Promise<T>, reason: new (...args: never[]) => Error): Promise<T> =>
  call().catch((error) => (error instanceof reason ? call() : Promise.reject(error)));

/** Takes work and does it one after the other, each when the one before has ended, well or not. */
export function queue(): <T>(work: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const done = last.then(work);
    last = done.catch(() => {});
    return done;
  };
}

/** Numbers the questions for one thing, so that a late answer does not take the place of a newer one. */
export function questions() {
  let asked = 0;
  let answered = 0;
  return {
    /** What it gives is called when the answer has come, and tells whether that still counts. */
    ask(): () => boolean {
      asked += 1;
      const turn = asked;
      return () => {
        if (turn <= answered) return false;
        answered = turn;
        return true;
      };
    },
    /** No answer that is still on its way counts. */
    void(): void {
      answered = asked;
    },
  };
}
