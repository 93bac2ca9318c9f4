export const pause = (ms = 0): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));

/** Request timeout. Others may be queued behind the answer, so a silent server soon counts as unreachable. */
export const ANSWER_MS = 45_000;

/** Races `work` against a timeout: its result, or undefined when it takes longer. The work itself is not cancelled. */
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

/** Exponential backoff: the delay after so many failures in a row, 2 s, 4 s, 8 s, … up to about an hour. */
export const backoff = (failures: number): number => 1000 * 2 ** Math.min(failures, 12);

/** Retries with exponential backoff until `ask` succeeds. Returns the function that cancels it. */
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

/** Caches the promise for each `key`, so that concurrent callers share one request. A failure is not cached. */
export function kept<K, T>(answers: Map<K, Promise<T>>, key: K, ask: () => Promise<T>): Promise<T> {
  const known = answers.get(key);
  if (known) return known;
  const answer = ask();
  answers.set(key, answer);
  answer.catch(() => answers.delete(key));
  return answer;
}

/** Retries a call once when it fails with an error of the class `reason`. */
export const insist = <T>(call: () => Promise<T>, reason: new (...args: never[]) => Error): Promise<T> =>
  call().catch((error) => (error instanceof reason ? call() : Promise.reject(error)));

const CODE_RETRY_MS = 500;

/** Loads code with one retry: a screen is made of many files, and a single one that fails would keep it closed. */
export const loadCode = <T>(load: () => Promise<T>): Promise<T> => load().catch(() => pause(CODE_RETRY_MS).then(load));

/** Makes a queue (mutex) for async work: each task starts when the one before has settled, even if that failed. */
export function queue(): <T>(work: () => Promise<T>) => Promise<T> {
  let last: Promise<unknown> = Promise.resolve();
  return (work) => {
    const done = last.then(work);
    last = done.catch(() => {});
    return done;
  };
}

/** Guards against responses that arrive out of order: a stale one never replaces a newer one. */
export function questions() {
  let asked = 0;
  let answered = 0;
  return {
    /** Call the returned function when the response is there; it returns false if that is stale. */
    ask(): () => boolean {
      asked += 1;
      const turn = asked;
      return () => {
        if (turn <= answered) return false;
        answered = turn;
        return true;
      };
    },
    /** Makes all pending responses stale. */
    void(): void {
      answered = asked;
    },
  };
}
