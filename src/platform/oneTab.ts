/**
 * Runs what only one tab of a browser may run at a time; on a phone there is but one. `run` gives what ends it.
 * `mayTake` is asked, once, when that would lose what another tab holds; without it, that tab goes on.
 */
export const inOneTab = (_name: string, run: () => () => void, _mayTake?: () => Promise<boolean>): (() => void) =>
  run();
