import { createContext, type Dispatch, type SetStateAction, use } from 'react';
import { type Cell, cell } from '../base/cell';
import { addHolder } from '../base/holders';
import { keptWith } from '../base/keptWith';
import { useCell } from './useCell';

type Kept<T> = Cell<T> & { change: Dispatch<SetStateAction<T>> };

const valuesOf = keptWith((_: object) => new Map<string, unknown>());

function keep<T>(initial: T): Kept<T> {
  const value = cell(initial);
  return { ...value, change: (next) => value.set(next instanceof Function ? next(value.get()) : next) };
}

/**
 * State that outlives its screen: it stays under its key for as long as the owner does,
 * mostly the session. It can still be set when the screen is gone.
 */
export function useKept<T>(owner: object, key: string, initial: T): [T, Dispatch<SetStateAction<T>>] {
  const values = valuesOf(owner) as Map<string, Kept<T>>;
  if (!values.has(key)) values.set(key, keep(initial));
  const kept = values.get(key)!;
  return [useCell(kept), kept.change];
}

/** The blank forms of what is typed, by its keys. */
const blanksOf = keptWith((session: { atEnd(free: () => void): void }) => {
  const blanks = new Map<string, unknown>();
  const values = valuesOf(session) as Map<string, Kept<unknown>>;
  const isTyped = ([key, blank]: [string, unknown]) => JSON.stringify(values.get(key)?.get()) !== JSON.stringify(blank);
  session.atEnd(addHolder(() => [...blanks].some(isTyped)));
  return blanks;
});

/** `useKept` for what somebody writes: nobody signs out, and no other tab gets the account, unasked before it is sent or
 * dropped. */
export function useTyped<T>(session: Parameters<typeof blanksOf>[0], key: string, blank: T) {
  const state = useKept(session, key, blank);
  blanksOf(session).set(key, blank);
  return state;
}

/** Stands for one stay on a screen: from opening it to leaving it, whatever is opened over it meanwhile. */
export const Visit = createContext<object>({});

/** State that the user finds again on coming back to the screen, and that begins anew when it is opened anew. */
export const useVisitState = <T>(key: string, initial: T) => useKept(use(Visit), key, initial);
