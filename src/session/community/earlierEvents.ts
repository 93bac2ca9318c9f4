import {
  type EventTimeline,
  type IRoomEvent,
  type MatrixEvent,
  MatrixEventEvent,
  Method,
  type Room,
} from 'matrix-js-sdk';
import type { ChatSession } from '../ChatSession';
import { readEvent } from '../lines/lineEvent';
import { olderToken } from '../lines/timeline';
import { openedEvent } from '../messages/openedEvent';
import { timelinesOf } from '../rooms/roomEvents';

/** As many as a homeserver gives at once. */
const PAGE = 1000;

/** What lies between the loaded part of a conversation and what was read before. */
interface Gap {
  /** With which the loaded part begins. */
  timeline: EventTimeline;
  /** From where the homeserver goes on; nothing once the gap is closed. */
  from?: string | null;
  pages: number;
  ids: string[];
  /** The page that is on its way. */
  next?: Promise<void>;
}

/**
 * The events of some types that a room held before the loaded part of its conversation. They are read back once; after
 * an absence longer than one sync, only what that left out.
 */
export class EarlierEvents {
  private readonly session: ChatSession;
  private readonly room: Room;
  private readonly types: string[];
  private readonly found = new Map<string, MatrixEvent>();
  /** The ids of all that was read without a hole before it. */
  private readonly known = new Set<string>();
  private gap?: Gap;
  /** Back to the room's beginning, be it before an absence. */
  wasRead = false;

  constructor(session: ChatSession, room: Room, types: string[]) {
    this.session = session;
    this.room = room;
    this.types = types;
  }

  get events(): Iterable<MatrixEvent> {
    return this.found.values();
  }

  /** Reads back to the room's beginning, or so many pages. What fails goes on from there the next time. */
  async load(pages = Number.POSITIVE_INFINITY): Promise<void> {
    const timeline = timelinesOf(this.room)[0]!;
    if (this.gap?.timeline !== timeline) this.gap = { timeline, from: olderToken(this.room), pages: 0, ids: [] };
    const { gap } = this;
    while (gap.from && gap.pages < pages) {
      gap.next ??= this.loadPage(gap).finally(() => {
        gap.next = undefined;
      });
      await gap.next;
    }
    this.wasRead ||= !gap.from;
  }

  private async loadPage(gap: Gap): Promise<void> {
    const { client } = this.session;
    const { chunk, end } = await client.http.authedRequest<{ chunk: IRoomEvent[]; end?: string }>(
      Method.Get,
      `/rooms/${encodeURIComponent(this.room.roomId)}/messages`,
      {
        dir: 'b',
        limit: `${PAGE}`,
        filter: JSON.stringify({ types: [...this.types, 'm.room.redaction'] }),
        from: gap.from!,
      },
    );
    const events = await Promise.all(chunk.map((given) => openedEvent(client, given)));
    if (events[0]) this.session.followClock(events[0]);
    const changed = () => this.session.emit(`timeline:${this.room.roomId}`);
    for (const event of events) {
      const id = event.getId()!;
      gap.ids.push(id);
      if (event.isDecryptionFailure()) event.on(MatrixEventEvent.Decrypted, changed);
      if (isOfUse(event)) this.found.set(id, event);
      else this.found.delete(event.isRedaction() ? event.getAssociatedId()! : id);
    }
    gap.pages += 1;
    const isKnown = events.some((event) => this.known.has(event.getId()!));
    // What was sent before this device had any key stays closed, and so does all that came before it.
    const sealed = events.filter((event) => event.isEncrypted() && !event.isRedacted());
    const isClosed = sealed.length > 0 && sealed.every((event) => readEvent(event).locked === 'older');
    gap.from = isKnown || isClosed || end === gap.from ? undefined : end;
    if (!gap.from) for (const id of gap.ids) this.known.add(id);
    if (events.length) changed();
  }
}

/** The key of what can't be read yet may still come. */
function isOfUse(event: MatrixEvent): boolean {
  const { type, redacted, locked } = readEvent(event);
  return !redacted && !event.isRedaction() && (locked ? locked !== 'older' : type !== 'm.room.message');
}
