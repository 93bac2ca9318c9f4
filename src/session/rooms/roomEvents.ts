import { EventStatus, EventTimeline, type MatrixEvent, type Room } from 'matrix-js-sdk';
import { members } from '../members';

export const roomEventsState = () => ({
  /** What the user sent and the sync has not brought yet, by room. */
  echoes: new Map<string, Set<MatrixEvent>>(),
});

export const roomEvents = members({
  /** All that is loaded of a room without a gap up to now, the oldest first and what the user is sending last. */
  eventsOf(room: Room): MatrixEvent[] {
    return [...timelinesOf(room).flatMap((timeline) => timeline.getEvents()), ...(this.echoes.get(room.roomId) ?? [])];
  },

  /** Follows something that the user sends until the sync brings it. */
  followEcho(event: MatrixEvent, room: Room): void {
    this.lineEvents.delete(event);
    const echoes = this.echoes.get(room.roomId) ?? new Set();
    this.echoes.set(room.roomId, echoes);
    if (event.status && event.status !== EventStatus.CANCELLED) echoes.add(event);
    else echoes.delete(event);
    if (event.status !== EventStatus.NOT_SENT) return;
    // The user can send a failed line again; a failed reaction or removal is taken back.
    if (!this.toLine(room, event)) this.client.cancelPendingEvent(event);
    // What the library knows as failed would hold back all that follows.
    else room.removePendingEvent(event.getId()!);
  },
});

/**
 * The timelines that lead up to now, the oldest first. After an absence longer than one sync the library starts a new
 * one, which joins those before as soon as the gap has been loaded.
 */
export function timelinesOf(room: Room): EventTimeline[] {
  const timelines: EventTimeline[] = [];
  let timeline: EventTimeline | null = room.getLiveTimeline();
  while (timeline) {
    timelines.unshift(timeline);
    timeline = timeline.getNeighbouringTimeline(EventTimeline.BACKWARDS);
  }
  return timelines;
}
