// Dormant: keeps the draft of a post in a browser's storage. The publish screen keeps its draft in memory.

import { DAY } from '../base/calendar';
import { isRecord, type Json, number, parseJson } from '../base/json';

const KEY = 'bv.createDraft';
const WEEK = 7 * DAY;

interface Store {
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
  removeItem(key: string): void;
}

export const saveDraft = (store: Store, draft: object, saved = Date.now()): void =>
  store.setItem(KEY, JSON.stringify({ ...draft, saved }));

/** Null for a draft that is missing, unreadable or a week old. */
export function loadDraft(store: Store, now = Date.now()): Json | null {
  const draft = parseJson(store.getItem(KEY) ?? '');
  return isRecord(draft) && now - number(draft.saved, Number.NaN) < WEEK ? draft : null;
}

export const clearDraft = (store: Store): void => store.removeItem(KEY);
