import { EventStatus, EventTimeline, type MatrixEvent, type Room } from 'matrix-js-sdk';
import { NUDGE_EVENT } from '../../notify/nudge';
import type { ChatSession } from '../ChatSession';
import { CALL_EVENT } from '../eventTypes';
import { members } from '../members';

/** Event types that are never shown as failed: their lines tell what happened, and can't say that it didn't. */
const SIGNALS = [CALL_EVENT, NUDGE_EVENT];

export const roomEventsState = () => ({
  /** Local echoes by room: events that the user sent and the sync has not brought yet. */
  echoes: new Map<string, Set<MatrixEvent>>(),
});

export const roomEvents = members({
  /** All events of a room that are loaded without a gap up to now: the oldest first, and the local echoes last. */
  eventsOf(room: Room): MatrixEvent[] {
    const loaded = timelinesOf(room).map((timeline) => timeline.getEvents());
    // Hot path: this runs after every message, and `flat` takes many times as long.
    return ([] as MatrixEvent[]).concat(...loaded, ...(this.echoes.get(room.roomId) ?? []));
  },

  /** Whether something that the user sent has not reached the server. In a room that is gone it can't be found again. */
  hasUnsent(): boolean {
    const waits = ({ status }: MatrixEvent) => status !== EventStatus.SENT;
    return [...this.echoes].some(([roomId, echoes]) => this.room(roomId) && [...echoes].some(waits));
  },

  /** Whether the sync has yet to bring something that the user sent into a room. */
  isSending(roomId: string): boolean {
    return [...(this.echoes.get(roomId) ?? [])].some(({ status }) => status !== EventStatus.NOT_SENT);
  },

  /** Tracks a local echo until the sync brings its event. */
  followEcho(event: MatrixEvent, room: Room): void {
    this.lineEvents.delete(event);
    const echoes = this.echoes.get(room.roomId) ?? new Set();
    this.echoes.set(room.roomId, echoes);
    if (event.status && event.status !== EventStatus.CANCELLED) echoes.add(event);
    else echoes.delete(event);
    if (event.status !== EventStatus.NOT_SENT) this.unsayOf(event.getTxnId(), room.roomId);
    // A failed message stays, to be retried; a failed signal, reaction or removal is rolled back.
    else if (SIGNALS.includes(event.getType()) || !this.toLine(room, event)) this.client.cancelPendingEvent(event);
    // The library would hold back all later events behind a failed one that it knows of.
    else room.removePendingEvent(event.getId()!);
  },

  /**
   * After a limited sync, which leaves a gap in the timeline. Echoes that the server has accepted lie in that gap, or
   * else come with the next sync, so they are dropped.
   */
  followGap(room: Room): void {
    dropEchoes(this, room, ({ status }) => status === EventStatus.SENT);
  },

  /**
   * Refreshes the stale state of a room that the user has rejoined. The sync gives the state as it was some events ago,
   * and the library skips those of these events that it knows, and whatever lies between them.
   */
  async followReturn(room: Room): Promise<void> {
    takeUp(room, room.getLiveTimeline().getEvents());
    const state = await this.client.roomState(room.roomId);
    takeUp(room, state.map(this.client.getEventMapper()));
  },

  /**
   * For an event that pagination brings: applies it if it is a removal, and drops its local echo. The library does so
   * only for events of the sync.
   */
  followOlder(event: MatrixEvent, room: Room): void {
    if (event.isRedaction()) room.tryApplyRedaction(event);
    if (event.getSender() !== this.userId) return;
    dropEchoes(this, room, (echo) => echo.getId() === event.getId() || txnIdOf(echo) === txnIdOf(event));
  },
});

/**
 * Applies those of the state events that are newer than what the room holds. What came with an invitation has no
 * timestamp, and counts as the oldest.
 */
function takeUp({ currentState }: Room, events: MatrixEvent[]): void {
  const isNewer = (event: MatrixEvent) => {
    const held = currentState.getStateEvents(event.getType(), event.getStateKey() ?? '');
    return event.isState() && (held?.getTs() ?? 0) < event.getTs();
  };
  currentState.setStateEvents(events.filter(isNewer));
}

/** The transaction id with which this device sent an event. It matches a local echo with its event. */
export const txnIdOf = (event: MatrixEvent): string | undefined =>
  event.getTxnId() ?? event.getUnsigned().transaction_id;

function dropEchoes(session: ChatSession, room: Room, hasArrived: (echo: MatrixEvent) => boolean): void {
  const echoes = session.echoes.get(room.roomId);
  for (const echo of [...(echoes ?? [])].filter(hasArrived)) {
    echoes?.delete(echo);
    room.removePendingEvent(echo.getId()!);
    session.unsayOf(echo.getTxnId(), room.roomId);
    // Race: a request that is still running must not mark the event as failed any more.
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
