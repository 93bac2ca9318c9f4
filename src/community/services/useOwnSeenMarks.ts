import { useEffect } from 'react';
import { forgetSeenMarks } from './forumSeen';

/** Each account begins without the marks of the last, whose screens may still set some as they close. */
export const useOwnSeenMarks = (): void => useEffect(forgetSeenMarks, []);
