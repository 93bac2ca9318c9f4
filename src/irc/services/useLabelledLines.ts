import { useMemo } from 'react';
import type { ChatSession } from '../../session/ChatSession';
import type { ChatLine } from '../../session/records';
import { useSession } from '../../ui/useSession';
import { type ExternalUser, externosComAutores, linhasComRotulos, rotulosDoCanal } from '../channelLinks';

const NOBODY: ExternalUser[] = [];

/** A room's lines, in which an external author who shares a nick with somebody bears the network's name too. */
export function useLabelledLines(session: ChatSession, roomId: string, externos = NOBODY): ChatLine[] {
  const lines = useSession(session, (of) => of.timeline(roomId));
  const isBridged = useMemo(() => lines.some((line) => line.externo), [lines]);
  const names = useSession(session, (of) => (isBridged ? namesIn(of, roomId) : undefined));
  return useMemo(
    () => (names ? linhasComRotulos(lines, rotulosDoCanal(names, externosComAutores(externos, lines))) : lines),
    [lines, names, externos],
  );
}

/** Memoized without presence and typing, which change all the time. */
const namesIn = (session: ChatSession, roomId: string) =>
  session.memo(`names:${roomId}`, () => session.members(roomId).map(({ id, name }) => ({ id, name })));
