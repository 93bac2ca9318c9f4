import { EventTimeline, type MatrixEvent, type Room } from 'matrix-js-sdk';
import type { ChatSession } from '../ChatSession';
import { LINES } from '../lines/timeline';
import { forgetRelations } from '../matrixInternals';
import { members } from '../members';
import { timelinesOf } from './roomEvents';

/** Where a timeline can be cut: the newest event of an earlier sync, and the pagination token that the sync gave. */
interface Cut {
  newest: MatrixEvent;
  token: string;
}

export const oldEventsState = () => ({
  /**
   * How many of its newest events a room keeps at least: what it shows when it opens, and where the inbox looks for
   * mentions. The older ones go once there are twice as many.
   */
  eventsKept: LINES,
  /** Rooms with new events since the last sync. */
  grown: new Set<Room>(),
  cuts: new WeakMap<Room, Cut>(),
  /** How many screens show a room. */
  viewers: new Map<string, number>(),
});

/**
 * Evicts old events from memory, since the Matrix library keeps all that it ever received. Whoever scrolls back there
 * gets them by pagination, as after a restart.
 */
export const oldEvents = members({
  /** Keeps what is loaded of a room, until the returned function is called. */
  keepLoaded(roomId: string): () => void {
    const count = (change: number) => this.viewers.set(roomId, (this.viewers.get(roomId) ?? 0) + change);
    count(1);
    return () => void count(-1);
  },

  /** After a sync, whose `token` leads back to all that it has brought. */
  dropOldEvents(token: string): void {
    for (const room of this.grown) {
      const events = room.getLiveTimeline().getEvents();
      const cut = this.cuts.get(room);
      // After a gap in the sync the cut lies in an earlier timeline, and is of no use.
      const index = cut ? events.lastIndexOf(cut.newest) : -1;
      const newer = events.slice(index + 1);
      if (newer.length < this.eventsKept) continue;
      if (cut && index >= 0 && !isInUse(this, room)) startAt(room, cut.token, newer);
      this.cuts.set(room, { newest: newer.at(-1)!, token });
    }
    this.grown.clear();
  },
});

function isInUse({ viewers, echoes }: ChatSession, room: Room): boolean {
  const isPaginating = timelinesOf(room).some(({ paginationRequests }) => paginationRequests[EventTimeline.BACKWARDS]);
  return isPaginating || !!viewers.get(room.roomId) || !!echoes.get(room.roomId)?.size;
}

/** Replaces all timelines of a room by one of these events, before which pagination goes on at `token`. */
function startAt(room: Room, token: string, events: MatrixEvent[]): void {
  // Those of `events` are indexed again below.
  forgetRelations(room);
  room.resetLiveTimeline(token);
  const timeline = room.getLiveTimeline();
  // `fromCache` marks them as not live, so that nothing sounds or rings again.
  const options = { toStartOfTimeline: false, fromCache: true, addToState: false };
  for (const event of events) room.getUnfilteredTimelineSet().addEventToTimeline(event, timeline, options);
}
