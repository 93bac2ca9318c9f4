import { useEffect, useState } from 'react';
import type { ChatSession } from '../../session/ChatSession';
import { type Row, rowOf } from '../timelineRows';
import { findLine } from './findLine';

/**
 * The id of the row that leads to a line, for the list to scroll to. History is loaded back to it, but only until it was
 * found once: a later gap in the sync must not take the reader back there.
 */
export function useGoal(
  session: ChatSession,
  roomId: string,
  rows: readonly Row[],
  lineId?: string,
): string | undefined {
  const [goal, setGoal] = useState<string>();
  const found = lineId && !goal ? rowOf(rows, session.timeline(roomId), lineId) : undefined;
  if (found) setGoal(found);
  const isWanted = !!lineId && !goal;
  useEffect(() => (isWanted ? findLine(session, roomId, lineId) : undefined), [session, roomId, lineId, isWanted]);
  return goal;
}
