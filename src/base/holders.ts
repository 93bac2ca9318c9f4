import { addListener } from './listeners';

const holders = new Set<() => boolean>();

/**
 * Until the returned function is called, nobody signs out and no other tab takes the account over unasked whenever
 * `holds` tells of something that would be lost: a call, a recording, typed text, or what did not go out.
 */
export const addHolder = (holds: () => boolean): (() => void) => addListener(holders, holds);

export const holdsSomething = (): boolean => [...holders].some((holds) => holds());
