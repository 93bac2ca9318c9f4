import { addListener } from './listeners';

const holders = new Set<() => boolean>();

/**
 * Registers a guard for unsaved work, such as a call, a recording, typed text or an unsent message. While `holds`
 * returns true, signing out and moving the account to another tab ask the user first. Returns the function that removes
 * the guard.
 */
export const addHolder = (holds: () => boolean): (() => void) => addListener(holders, holds);

export const holdsSomething = (): boolean => [...holders].some((holds) => holds());
