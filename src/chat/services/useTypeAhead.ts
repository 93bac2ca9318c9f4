import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { AppContext } from '../../app/context';
import { whenComposed } from '../../platform/browser/page';
import type { ChatSession } from '../../session/ChatSession';
import type { SubmitResult } from '../../session/commands/commandTypes';
import { useIsShown } from '../../ui/useIsShown';
import { keptUnder, swapKept, useTyped } from '../../ui/useKept';
import { broughtBack, isCommand, typedBelow, typedLine } from '../composing';
import { type Outbox, outboxOf } from './outbox';

/** How long a text waits for a command: on a bad line that may take much longer. */
const HOLD_MS = 3000;
/** Whoever types on so soon after a room has opened hasn't seen the draft that is there. */
const UNSEEN_MS = 1000;

interface Command {
  since: number;
  /** The room that it opens, once that is there. */
  room?: string;
}

const keyOf = (place: string) => `text ${place}`;
const textIn = (session: ChatSession, place: string) => keptUnder(session, keyOf(place), '');

/** While somebody types ahead: the draft that was in the field before, with a line break. Otherwise null. */
const draftIn = (session: ChatSession, place: string) => keptUnder<string | null>(session, `draft ${place}`, null);

/**
 * The text of a composer, with type-ahead: what is typed while a command opens a room is meant for that room. It can't be
 * sent before, and moves there with the user, into a line of its own below the draft that may be there.
 */
export function useTypeAhead({ session, nav }: AppContext, outbox: Outbox, place: string) {
  const [text, setText] = useTyped(session, keyOf(place), '');
  const draft = draftIn(session, place);
  const isShown = useIsShown();
  const openedAt = useRef(0);
  const [cameTyping] = useState(() => text.length > (draft.get()?.length ?? Infinity));
  /** The commands that open a room, the newest last. */
  const commands = useRef<Command[]>([]);
  useLayoutEffect(() => {
    openedAt.current = Date.now();
  }, []);
  useEffect(() => () => draft.set(null), [draft]);

  const above = draft.get();
  const line = above === null ? text : typedLine(above, text);
  return {
    text,
    setText,
    /** What is sent of the text: its end. */
    line,
    /** Whether the user was typing when the room opened. */
    cameTyping,

    write(next: string): void {
      const isUnseen = above === `${text}\n` && Date.now() - openedAt.current < UNSEEN_MS;
      setText(isUnseen && next.startsWith(text) ? above + next.slice(text.length) : next);
    },

    mustWait: (): boolean =>
      !!line.trim() && !isCommand(line) && commands.current.some(({ since }) => Date.now() - since < HOLD_MS),

    /** Removes the line from the field. The returned function puts it back. */
    take(): () => void {
      const rest = text.slice(0, text.length - line.length);
      setText(rest);
      if (!rest && !isCommand(line)) draft.set(null);
      return () => textIn(session, place).change((now) => rest + broughtBack(line, typedBelow(rest, now)));
    },

    async submit(typed: string, answered?: string): Promise<SubmitResult> {
      const command: Command = { since: Date.now() };
      if (isCommand(typed) && session.opensRoom(outbox.roomId, typed)) {
        commands.current.push(command);
        draft.change((before) => before ?? '');
      }
      try {
        const result = await session.submit(outbox.roomId, typed, answered);
        command.room = result.openRoom;
        return result;
      } finally {
        if (!command.room) commands.current = commands.current.filter((one) => one !== command);
      }
    },

    /** Goes to the room that was asked for last, unless that is still to come. */
    async follow(): Promise<void> {
      await whenComposed();
      const room = commands.current.at(-1)?.room;
      if (!room) return;
      commands.current = [];
      if (isShown() && room !== place) {
        moveTyped(session, place, room);
        const { error } = outbox.state.get();
        // That of a refused line goes where the line is now.
        if (error && outbox.isEmpty) {
          outboxOf(session, room, room).setError(error);
          outbox.setError('');
        }
      }
      nav.openRoom(room);
    },
  };
}

function moveTyped(session: ChatSession, from: string, to: string): void {
  const [here, there] = [textIn(session, from), textIn(session, to)];
  const left = draftIn(session, from).get() ?? '';
  const typed = typedBelow(left, here.get());
  const found = there.get().replace(/\n$/, '');
  const above = found && `${found}\n`;
  draftIn(session, to).set(above);
  // Until the next screen is drawn, keys still reach the field of this one.
  swapKept(session, keyOf(from), keyOf(to));
  here.set(typed ? above + typed : found);
  there.set(left.slice(0, -1));
}
