/*
 * Assembles the object that the rows of a conversation share, from the caller's values, the theme,
 * the message options and the app. It is made anew only when one of these changes.
 */
import { useMemo } from 'react';
import type { AppContext } from '../../app/context';
import { useTheme } from '../../ui/theme';
import type { RowContext } from '../rowContext';
import { useMessageOptions } from './useMessageOptions';

type Given = Pick<
  RowContext,
  'roomId' | 'encrypted' | 'openSheet' | 'openImage' | 'openPerson' | 'doubleTap' | 'quoteHidden'
>;

/** The context of a conversation's rows, memoized: the functions that are passed in need a stable identity. */
export function useRowContext(app: AppContext, given: Given): RowContext {
  // Taken apart so that the memo compares each value, since the given object itself may be new at
  // every render.
  const { roomId, encrypted, openSheet, openImage, openPerson, doubleTap, quoteHidden } = given;
  const t = useTheme();
  const opts = useMessageOptions(app.session);
  return useMemo(() => {
    const openThread = (lineId: string) => {
      // A press that leads to the line in quoteHidden does nothing.
      if (lineId !== quoteHidden) app.nav.push({ k: 'thread', roomId, lineId });
    };
    const me = app.session.userId;
    return {
      app,
      roomId,
      t,
      me,
      encrypted,
      opts,
      openSheet,
      openThread,
      openImage,
      openPerson,
      doubleTap,
      quoteHidden,
    };
  }, [app, roomId, t, encrypted, opts, openSheet, openImage, openPerson, doubleTap, quoteHidden]);
}
