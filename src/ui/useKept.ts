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

/** What `useKept` gives, for whoever reads or sets it from elsewhere. */
export function keptUnder<T>(owner: object, key: string, initial: T): Kept<T> {
  const values = valuesOf(owner) as Map<string, Kept<T>>;
  if (!values.has(key)) values.set(key, keep(initial));
  return values.get(key)!;
}

/**
 * `useState` that survives unmounting: the value stays under its key for as long as its owner does, usually the
 * session. It can still be set when the screen is gone.
 */
export function useKept<T>(owner: object, key: string, initial: T): [T, Dispatch<SetStateAction<T>>] {
  const kept = keptUnder(owner, key, initial);
  return [useCell(kept), kept.change];
}

/** The empty values of what is typed, by key. Whatever differs from its empty value is unsaved work. */
const blanksOf = keptWith((session: { atEnd(free: () => void): void }) => {
  const blanks = new Map<string, unknown>();
  const values = valuesOf(session) as Map<string, Kept<unknown>>;
  const isTyped = ([key, blank]: [string, unknown]) => JSON.stringify(values.get(key)?.get()) !== JSON.stringify(blank);
  session.atEnd(addHolder(() => [...blanks].some(isTyped)));
  return blanks;
});

/**
 * `useKept` for drafts. Until the text is sent or dropped, signing out and moving the account to another tab ask the
 * user first.
 */
export function useTyped<T>(session: Parameters<typeof blanksOf>[0], key: string, blank: T) {
  const state = useKept(session, key, blank);
  blanksOf(session).set(key, blank);
  return state;
}

/** Identifies one stay on a screen: from opening it to leaving it, whatever is opened over it meanwhile. */
export const Visit = createContext<object>({});

/** `useState` that the user finds again on coming back to the screen, and that starts afresh when it is opened anew. */
export const useVisitState = <T>(key: string, initial: T) => useKept(use(Visit), key, initial);
