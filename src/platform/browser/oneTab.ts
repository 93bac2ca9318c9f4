/**
 * Runs what only one tab of a browser may run at a time; a phone has but one. `run` returns what ends it. When taking
 * over would lose something that another tab holds, `mayTake` is asked, once; without it, that tab goes on.
 */
export const inOneTab = (_name: string, run: () => () => void, _mayTake?: () => Promise<boolean>): (() => void) =>
  run();
