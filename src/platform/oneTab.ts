/** Runs what only one tab of a browser may run at a time; on a phone there is but one. */
export const inOneTab = (_name: string, run: () => () => void): (() => void) => run();
