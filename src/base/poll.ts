import { backoff } from './promises';

/** What retries each poll whose last round failed. */
const failing = new Set<() => void>();

/** Retries all failing polls at once, and soon again: for when a server is back, but perhaps not yet all of it. */
export const retryPolls = (): void => {
  for (const retry of [...failing]) retry();
};

/**
 * Polls: does `work` at once, and again `ms` after it has ended, so that requests never pile up at a slow server. A
 * round that rejects or resolves to false has failed, and is retried sooner, with exponential backoff. Returns the
 * function that ends it; `stale` tells work under way that its answer is no longer wanted.
 */
export function poll(ms: number, work: (stale: () => boolean) => unknown): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let gone = false;
  let failures = 0;
  const attempt = async () => (await work(() => gone)) !== false;
  const retry = () => {
    failures = 0;
    round();
  };
  const round = async () => {
    clearTimeout(timer);
    failing.delete(retry);
    const isDone = await attempt().catch(() => false);
    if (gone) return;
    const hadFailed = failures > 0;
    failures = isDone ? 0 : failures + 1;
    timer = setTimeout(round, isDone ? ms : Math.min(ms, backoff(failures)));
    if (!isDone) failing.add(retry);
    else if (hadFailed) retryPolls();
  };
  round();
  return () => {
    gone = true;
    clearTimeout(timer);
    failing.delete(retry);
  };
}
