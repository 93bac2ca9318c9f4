import { useEffect, useRef, useState } from 'react';
import type { AppContext } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import type { SubmitResult } from '../../session/commands/commandTypes';
import { useIsShown } from '../../ui/useIsShown';
import { keptUnder, swapKept } from '../../ui/useKept';
import { isCommand, typedBelow, typedLine } from '../composing';

/** How long a text waits for a command: on a bad line that may take much longer. */
const HOLD_MS = 3000;

interface Command {
  since: number;
  /** The room that it opens, once that is there. */
  room?: string;
}

export const textKey = (place: string): string => `text ${place}`;

const textIn = (session: ChatSession, place: string) => keptUnder(session, textKey(place), '');

/** While somebody types ahead: the draft that was in the field before, with a line break. Otherwise null. */
const draftIn = (session: ChatSession, place: string) => keptUnder<string | null>(session, `draft ${place}`, null);

/**
 * Type-ahead: what is typed while a command opens a room is meant for that room. It can't be sent before, and goes along into
 * the field there, below the draft that may be there.
 */
export function useTypeAhead({ session, nav }: AppContext, roomId: string, place: string) {
  const isShown = useIsShown();
  const draft = draftIn(session, place);
  useEffect(() => () => draft.set(null), [draft]);
  const [cameTyping] = useState(() => textIn(session, place).get().length > (draft.get()?.length ?? Infinity));
  /** Those under way that open a room, the newest last. */
  const commands = useRef<Command[]>([]);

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

    /** What Enter sends of the text: its end. */
    lineOf(text: string): string {
      const above = draft.get();
      return above === null ? text : typedLine(above, text);
    },

    mustWait: (line: string): boolean =>
      !!line.trim() && !isCommand(line) && commands.current.some(({ since }) => Date.now() - since < HOLD_MS),

    async submit(line: string, answered?: string): Promise<SubmitResult> {
      if (!isCommand(line) || !session.opensRoom(roomId, line)) {
        // With the field empty, nothing of what was typed ahead is left.
        if (!commands.current.length && !textIn(session, place).get()) draft.set(null);
        return session.submit(roomId, line, answered);
      }
      const command: Command = { since: Date.now() };
      commands.current.push(command);
      draft.change((before) => before ?? '');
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
  const stays = draftIn(session, from).get() ?? '';
  const typed = typedBelow(stays, here.get());
  const found = there.get().trimEnd();
  const above = found && `${found}\n`;
  draftIn(session, to).set(above);
  // Until the next screen is drawn, keys still reach the field of this one.
  swapKept(session, textKey(from), textKey(to));
  here.set(above + typed);
  there.set(stays.trimEnd());
}
