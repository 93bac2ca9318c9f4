import { useEffect } from 'react';
import { forgetSeenMarks } from './forumSeen';

/**
 * Clears the marks when an account starts, not when the last one ends: its screens may still set some as they unmount.
 */
export const useOwnSeenMarks = (): void => useEffect(forgetSeenMarks, []);
