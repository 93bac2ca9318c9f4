import { useEffect, useRef, useState } from 'react';
import type { AppContext } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import type { SubmitResult } from '../../session/commands/commandTypes';
import { useIsShown } from '../../ui/useIsShown';
import { keptUnder, swapKept } from '../../ui/useKept';
import { isCommand, isSaid, lineToSend, NOTHING_ABOVE, typedBelow } from '../composing';

/** How long a text waits for a command: on a bad line that may take much longer. */
const HOLD_MS = 3000;
/** Whoever types on so soon after a room has opened hasn't seen the draft that is there. */
const UNSEEN_MS = 1000;

interface Command {
  since: number;
  /** The room that it opens, once that is there. */
  room?: string;
}

export const textKey = (place: string): string => `text ${place}`;

/** The text in the field of a room or a thread, for whoever outlives its screen. */
export const textIn = (session: ChatSession, place: string) => keptUnder(session, textKey(place), '');

const aboveIn = (session: ChatSession, place: string) => keptUnder(session, `above ${place}`, NOTHING_ABOVE);

/**
 * Type-ahead: what is typed while a command opens a room is meant for that room. It can't be sent before, and goes along into
 * the field there, below the draft that may be there.
 */
export function useTypeAhead({ session, nav }: AppContext, roomId: string, place: string) {
  const isShown = useIsShown();
  const above = aboveIn(session, place);
  useEffect(() => () => above.set(NOTHING_ABOVE), [above]);
  const [openedAt] = useState(Date.now);
  const [cameTyping] = useState(
    () => above.get() !== NOTHING_ABOVE && textIn(session, place).get().startsWith(above.get().draft),
  );
  /** Those under way that open a room, the newest last. */
  const commands = useRef<Command[]>([]);

  const lineOf = (text: string) => lineToSend(above.get(), text);
  const mustWait = (line: string) => isSaid(line) && commands.current.some(({ since }) => Date.now() - since < HOLD_MS);
  /** Goes to the room that was asked for last, unless that is still to come. */
  const follow = () => {
    const room = commands.current.at(-1)?.room;
    if (!room) return;
    commands.current = [];
    if (isShown() && room !== place) moveTyped(session, place, room);
    nav.openRoom(room);
  };
  return {
    /** Whether the user was typing when the room opened. */
    cameTyping,
    lineOf,
    mustWait,

    /** What stands in the field after a key has made `next` of its text: an unseen draft keeps a line of its own. */
    typedOn(text: string, next: string): string {
      const { draft } = above.get();
      const isUnseen = draft === `${text}\n` && Date.now() - openedAt < UNSEEN_MS;
      return isUnseen && next.startsWith(text) ? draft + next.slice(text.length) : next;
    },

    /** Whether Enter begins a new line, because the text has to wait. */
    breaksLine(text: string): boolean {
      if (!mustWait(lineOf(text))) return false;
      above.set({ ...above.get(), held: `${text}\n` });
      return true;
    },

    async submit(line: string, answered?: string): Promise<SubmitResult> {
      if (!isCommand(line) || !session.opensRoom(roomId, line)) return session.submit(roomId, line, answered);
      const command: Command = { since: Date.now() };
      commands.current.push(command);
      try {
        const result = await session.submit(roomId, line, answered);
        command.room = result.openRoom;
        return result;
      } finally {
        if (!command.room) commands.current = commands.current.filter((one) => one !== command);
        follow();
      }
    },
  };
}

function moveTyped(session: ChatSession, from: string, to: string): void {
  const [here, there] = [textIn(session, from), textIn(session, to)];
  const { draft: stays, held } = aboveIn(session, from).get();
  const typed = typedBelow(stays, here.get());
  const found = there.get().trimEnd();
  const draft = found && `${found}\n`;
  if (found || typed) aboveIn(session, to).set({ draft, held: draft + typedBelow(stays, held) });
  // Until the next screen is drawn, keys still reach the field of this one.
  swapKept(session, textKey(from), textKey(to));
  here.set(typed ? draft + typed : found);
  there.set(stays.trimEnd());
}
