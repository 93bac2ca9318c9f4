import { useEffect, useState } from 'react';
import type { ChatSession } from '../../session/ChatSession';
import { type Row, rowOf } from '../timelineRows';
import { findLine } from './findLine';

/**
 * The id of the row that leads to a line, for the list to scroll to. History is loaded back to it, but only until it was
 * found once: a later gap in the sync must not take the reader back there. Once the user writes (`written` is the id of
 * a message that is being sent), they stay with that, and there is no goal any more.
 */
export function useGoal(
  session: ChatSession,
  roomId: string,
  rows: readonly Row[],
  lineId?: string,
  written?: string,
): string | undefined {
  const [goal, setGoal] = useState<string>();
  const [writtenBefore] = useState(written);
  const isWanted = !!lineId && goal === undefined;
  const found = isWanted ? rowOf(rows, session.timeline(roomId), lineId) : undefined;
  if (lineId && goal !== '' && written && written !== writtenBefore) setGoal('');
  else if (found) setGoal(found);
  useEffect(() => (isWanted ? findLine(session, roomId, lineId) : undefined), [session, roomId, lineId, isWanted]);
  return goal;
}
