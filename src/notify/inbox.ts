import { number, record, texts } from '../base/json';
import type { ChatLine } from '../session/records';
import type { InboxItem, InboxKind } from './inboxItems';

/** The account data that holds `InboxState`. */
export const INBOX_EVENT = 'app.vorla.inbox';

export const INBOX_DONE_MAX = 300;
export const INBOX_EXCL_MAX = 400;

export interface InboxState {
  /** When the inbox was last seen: later items are fresh. */
  seen: number;
  /** Keys of archived items, oldest first. */
  done: string[];
  /** Keys of deleted items, oldest first. */
  excluidos: string[];
}

export type InboxFilter = 'all' | 'mentions' | 'requests' | 'apps' | 'events';

export const INBOX_FILTERS: { k: InboxFilter; label: string; kinds: InboxKind[] }[] = [
  { k: 'all', label: 'Tudo', kinds: ['mention', 'invite', 'contact', 'friend', 'event', 'app', 'update'] },
  { k: 'mentions', label: 'Menções', kinds: ['mention', 'contact'] },
  { k: 'requests', label: 'Pedidos e convites', kinds: ['invite', 'contact', 'friend'] },
  { k: 'apps', label: 'Apps', kinds: ['app', 'update'] },
  { k: 'events', label: 'Eventos', kinds: ['event'] },
];

/** Normalizes the stored state, whatever it holds. */
export function inboxState(stored: unknown): InboxState {
  const { seen, done, excluidos } = record(stored);
  return {
    seen: number(seen),
    done: texts(done).slice(-INBOX_DONE_MAX),
    excluidos: texts(excluidos).slice(-INBOX_EXCL_MAX),
  };
}

/** The items of a filter: archived ones, or those still to deal with. */
export function inboxView(
  items: InboxItem[],
  { done, excluidos }: InboxState,
  filter: InboxFilter = 'all',
  archived = false,
): InboxItem[] {
  const kinds = INBOX_FILTERS.find(({ k }) => k === filter)?.kinds ?? [];
  const [isDone, isDeleted] = [new Set(done), new Set(excluidos)];
  return items.filter(({ kind, key, pending }) => {
    if (!kinds.includes(kind) || isDeleted.has(key)) return false;
    return archived ? isDone.has(key) : !isDone.has(key) || pending;
  });
}

export const inboxCounts = (items: InboxItem[], state: InboxState): Record<InboxFilter, number> =>
  Object.fromEntries(INBOX_FILTERS.map(({ k }) => [k, inboxView(items, state, k).length])) as Record<
    InboxFilter,
    number
  >;

const putAway = ({ done, excluidos }: InboxState) => new Set([...done, ...excluidos]);

export const inboxFresh = ({ key, ts }: InboxItem, state: InboxState): boolean =>
  ts > state.seen && !putAway(state).has(key);

/** Requests and running events count until they are over, seen or not. */
export function inboxUnread(items: InboxItem[], state: InboxState): number {
  const hidden = putAway(state);
  return items.filter(({ key, ts, pending, live }) => !hidden.has(key) && (ts > state.seen || pending || live)).length;
}

export const inboxDeletable = ({ pending }: InboxItem): boolean => !pending;

export const inboxSelectable = (items: InboxItem[]): string[] => items.filter(inboxDeletable).map(({ key }) => key);

/** Idempotent: `seen` only moves forward, and an unchanged state is returned as it is. */
export function inboxMarkAllRead(state: InboxState, now: number): InboxState {
  return now > state.seen ? { ...state, seen: now } : state;
}

export function inboxArchive(state: InboxState, key: string, archive = true): InboxState {
  const others = state.done.filter((other) => other !== key);
  return { ...state, done: archive ? [...others, key].slice(-INBOX_DONE_MAX) : others };
}

export function inboxArchiveMany(state: InboxState, keys: string[]): InboxState {
  const added = [...new Set(keys)].filter((key) => !state.done.includes(key));
  return added.length ? { ...state, done: [...state.done, ...added].slice(-INBOX_DONE_MAX) } : state;
}

/** Ignores keys without a deletable item in `items`. */
export function inboxDelete(state: InboxState, keys: string[], items: InboxItem[]): InboxState {
  const deleted = inboxSelectable(items).filter((key) => keys.includes(key));
  if (!deleted.length) return state;
  const without = (list: string[]) => list.filter((key) => !deleted.includes(key));
  return {
    ...state,
    done: without(state.done),
    excluidos: [...without(state.excluidos), ...deleted].slice(-INBOX_EXCL_MAX),
  };
}

/** Keys of the mentions that the user read in the room itself, open since `since`. */
export function inboxSeenMentionKeys(
  lines: Pick<ChatLine, 'id' | 'sender' | 'ts' | 'mention'>[],
  since: number,
  me: string,
  state: InboxState,
): string[] {
  const hidden = putAway(state);
  return lines
    .filter(({ id, sender, ts, mention }) => mention && sender !== me && ts >= since && id.startsWith('$'))
    .map(({ id }) => `mention:${id}`)
    .filter((key) => !hidden.has(key));
}
