import { record } from '../base/json';
import type { NavActions, RouteEntry, SheetEntry, TabKey } from './context';

/** Where the user is. */
export interface Place {
  tab: TabKey;
  stack: RouteEntry[];
}

export type Move = (change: (place: Place) => Place) => void;

/**
 * A screen's React key: it mounts anew when the same route is about something else. A record counts by its id, as its
 * other fields change.
 */
export const routeKey = (entry: RouteEntry | SheetEntry): string =>
  JSON.stringify(Object.values(entry).map((about) => record(about).id ?? about));

/** The screens of a conversation, which all close when one is opened. */
const OF_ROOM = new Set<RouteEntry['k']>(['room', 'thread', 'photos']);

const roomOf = (entry: RouteEntry): string | undefined =>
  entry.k === 'room' ? entry.id : 'roomId' in entry ? entry.roomId : undefined;

export function navActions(move: Move): NavActions {
  const restack = (change: (stack: RouteEntry[]) => RouteEntry[]) =>
    move(({ tab, stack }) => ({ tab, stack: change(stack) }));
  const isOnTop = (entry: RouteEntry, top?: RouteEntry) => !!top && routeKey(top) === routeKey(entry);
  return {
    // Idempotent, for double taps: a screen that is already on top is not pushed again. The copy is the identity of
    // this one `Visit`.
    push: (entry) => restack((stack) => (isOnTop(entry, stack.at(-1)) ? stack : [...stack, { ...entry }])),
    back: () => restack((stack) => stack.slice(0, -1)),
    openRoom: (id, lineId) =>
      restack((stack) => [...stack.filter(({ k }) => !OF_ROOM.has(k)), { k: 'room', id, lineId }]),
    closeRoom: (id) => restack((stack) => stack.filter((entry) => roomOf(entry) !== id)),
    tab: (tab) => move(() => ({ tab, stack: [] })),
  };
}

/** The room whose conversation or thread the user is looking at. */
export function activeRoom(top?: RouteEntry): string | undefined {
  if (top?.k === 'room') return top.id;
  return top?.k === 'thread' ? top.roomId : undefined;
}
