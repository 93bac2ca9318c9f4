import { EventStatus, EventTimeline, type MatrixEvent, type Room } from 'matrix-js-sdk';
import { NUDGE_EVENT } from '../../notify/nudge';
import type { ChatSession } from '../ChatSession';
import { CALL_EVENT } from '../eventTypes';
import { members } from '../members';

/** Their lines tell of what happened, and have no way to show that it didn't. */
const SIGNALS = [CALL_EVENT, NUDGE_EVENT];

export const roomEventsState = () => ({
  /** What the user sent and the sync has not brought yet, by room. */
  echoes: new Map<string, Set<MatrixEvent>>(),
});

export const roomEvents = members({
  /** All that is loaded of a room without a gap up to now, the oldest first and what the user is sending last. */
  eventsOf(room: Room): MatrixEvent[] {
    const loaded = timelinesOf(room).map((timeline) => timeline.getEvents());
    // Read after every message, and `flat` takes many times as long.
    return ([] as MatrixEvent[]).concat(...loaded, ...(this.echoes.get(room.roomId) ?? []));
  },

  /** Whether something that the user sent has not reached the server. */
  hasUnsent(): boolean {
    return [...this.echoes.values()].some((echoes) => [...echoes].some(({ status }) => status !== EventStatus.SENT));
  },

  /** Follows something that the user sends until the sync brings it. */
  followEcho(event: MatrixEvent, room: Room): void {
    this.lineEvents.delete(event);
    const echoes = this.echoes.get(room.roomId) ?? new Set();
    this.echoes.set(room.roomId, echoes);
    if (event.status && event.status !== EventStatus.CANCELLED) echoes.add(event);
    else echoes.delete(event);
    if (event.status !== EventStatus.NOT_SENT) this.unsayOf(event.getTxnId(), room.roomId);
    // The user can send a failed line again; a failed signal, reaction or removal is taken back.
    else if (SIGNALS.includes(event.getType()) || !this.toLine(room, event)) this.client.cancelPendingEvent(event);
    // What the library knows as failed would hold back all that follows.
    else room.removePendingEvent(event.getId()!);
  },

  /** The sync has left a gap. What the server took lies in there, or else comes with the next answer. */
  followGap(room: Room): void {
    dropEchoes(this, room, ({ status }) => status === EventStatus.SENT);
  },

  /**
   * The user has come back to a room. The sync tells its state as it was some events ago, and the library passes over those
   * of these events that it knows, and whatever lies between them.
   */
  async followReturn(room: Room): Promise<void> {
    takeUp(room, room.getLiveTimeline().getEvents());
    const state = await this.client.roomState(room.roomId);
    takeUp(room, state.map(this.client.getEventMapper()));
  },

  /** Does for an event that comes from further back what the library does only for those that the sync brings. */
  followOlder(event: MatrixEvent, room: Room): void {
    if (event.isRedaction()) room.tryApplyRedaction(event);
    if (event.getSender() !== this.userId) return;
    dropEchoes(this, room, (echo) => echo.getId() === event.getId() || txnIdOf(echo) === txnIdOf(event));
  },
});

/**
 * Changes a room's state by those of these events that are newer than what it holds. What came with an invitation has no
 * time.
 */
function takeUp({ currentState }: Room, events: MatrixEvent[]): void {
  const isNewer = (event: MatrixEvent) => {
    const held = currentState.getStateEvents(event.getType(), event.getStateKey() ?? '');
    return event.isState() && (held?.getTs() ?? 0) < event.getTs();
  };
  currentState.setStateEvents(events.filter(isNewer));
}

/** What this device called an event when it sent it. */
export const txnIdOf = (event: MatrixEvent): string | undefined =>
  event.getTxnId() ?? event.getUnsigned().transaction_id;

function dropEchoes(session: ChatSession, room: Room, hasArrived: (echo: MatrixEvent) => boolean): void {
  const echoes = session.echoes.get(room.roomId);
  for (const echo of [...(echoes ?? [])].filter(hasArrived)) {
    echoes?.delete(echo);
    room.removePendingEvent(echo.getId()!);
    session.unsayOf(echo.getTxnId(), room.roomId);
    // An answer that is still on its way can no longer make it a failed one.
    if (echo.status === EventStatus.SENDING) echo.setStatus(null);
  }
}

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
