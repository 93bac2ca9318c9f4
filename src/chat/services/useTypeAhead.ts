import { useEffect, useRef, useState } from 'react';
import type { AppContext } from '../../app/context';
import type { ChatSession } from '../../session/ChatSession';
import type { SubmitResult } from '../../session/commands/commandTypes';
import { useIsShown } from '../../ui/useIsShown';
import { keptUnder } from '../../ui/useKept';
import { broughtBack, cutBelow, isCommand, isSaid, lineToSend, NOTHING_ABOVE } from '../composing';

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

const textIn = (session: ChatSession, place: string) => keptUnder(session, textKey(place), '');

const aboveIn = (session: ChatSession, place: string) => keptUnder(session, `above ${place}`, NOTHING_ABOVE);

/**
 * Type-ahead: what is typed while a command opens a room is meant for that room. It can't be sent before, and goes along into
 * the field there, below the draft that may be there.
 */
export function useTypeAhead({ session, nav }: AppContext, roomId: string, place: string) {
  const isShown = useIsShown();
  const [field, above] = [textIn(session, place), aboveIn(session, place)];
  useEffect(() => () => above.set(NOTHING_ABOVE), [above]);
  const [openedAt] = useState(Date.now);
  const [cameTyping] = useState(() => above.get() !== NOTHING_ABOVE && field.get().startsWith(above.get().draft));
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
    lineOf: (text: string) => lineToSend(above.get(), text),
    mustWait: (line: string) => isSaid(line) && commands.current.some(({ since }) => Date.now() - since < HOLD_MS),

    /**
     * What stands in the field after a key has made `next` of its text. An unseen draft keeps a line of its own; one that
     * was seen becomes a part of the text that is typed on.
     */
    typedOn(text: string, next: string): string {
      const { draft } = above.get();
      if (text !== draft && `${text}\n` !== draft) return next;
      const [, typed] = cutBelow(text, next);
      if (Date.now() - openedAt < UNSEEN_MS) return next.startsWith(text) ? draft + typed : next;
      if (!commands.current.length && !isCommand(typed)) above.set(NOTHING_ABOVE);
      return next;
    },

    /** Leaves `rest` in the field, where the next text begins on a new line. */
    leave(rest: string): void {
      const lines = rest.trim() && `${rest.trimEnd()}\n`;
      const [draft, held] = cutBelow(above.get().draft, lines);
      above.set({ draft, held });
      field.set(lines);
    },

    /** Puts a refused line back, above the lines that wait. */
    takeBack(line: string): void {
      const { draft, held } = above.get();
      // Who comes back to a room types nothing ahead there.
      if (isShown()) above.set({ draft, held: `${line}\n${held}` });
      field.change((now) => broughtBack(line, now, draft));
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
  const above = aboveIn(session, from).get();
  const [stays, typed] = cutBelow(above.draft, here.get());
  const found = there.get().trimEnd();
  const draft = found && `${found}\n`;
  if (found || typed) aboveIn(session, to).set({ draft, held: above.held });
  here.set(stays.trimEnd());
  there.set(typed ? draft + typed : found);
}
