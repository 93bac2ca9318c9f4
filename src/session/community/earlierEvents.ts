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

/** Page size: the most events that a homeserver gives at once. */
const PAGE = 1000;

/** The hole between the loaded timeline and what was read before it, which pagination closes from its newer end. */
interface Gap {
  /** The oldest loaded timeline, before which the gap lies. */
  timeline: EventTimeline;
  /** The event types to ask for. */
  types: string[];
  /** Pagination token for the next page; empty once the gap is closed. */
  from?: string | null;
  pages: number;
  ids: string[];
  /** The running request for a page, which all callers share. */
  next?: Promise<void>;
}

/**
 * The events of some types that are older than the loaded timeline. They are paginated backwards once; after an absence
 * longer than one sync, only the gap that the sync left.
 */
export class EarlierEvents {
  private readonly session: ChatSession;
  private readonly room: Room;
  private readonly types: string[];
  private readonly found = new Map<string, MatrixEvent>();
  /** Ids of events before which nothing is missing: a page that holds one of them closes the gap. */
  private readonly known = new Set<string>();
  private gap?: Gap;
  /** Whether the room was once read back to its beginning. A newer gap may be open since. */
  wasRead = false;

  constructor(session: ChatSession, room: Room, types: string[]) {
    this.session = session;
    this.room = room;
    this.types = types;
  }

  get events(): Iterable<MatrixEvent> {
    return this.found.values();
  }

  /**
   * Paginates back to the room's beginning, or for so many pages. After a failure the next call resumes at that page.
   */
  async load(pages = Number.POSITIVE_INFINITY): Promise<void> {
    const timeline = timelinesOf(this.room)[0]!;
    if (this.gap?.timeline !== timeline) {
      // The room has dropped the old timeline. Its events are kept, in case that the gap can't be loaded now.
      for (const event of this.gap?.timeline.getEvents() ?? []) {
        if (!event.isRedaction() && !this.types.includes(event.getWireType())) continue;
        this.take(event);
        if (!this.gap!.from) this.known.add(event.getId()!);
      }
      // What is read now comes without the removed events; what was read before may have been removed since.
      const types = this.found.size ? [...this.types, 'm.room.redaction'] : this.types;
      // The loaded timeline of somebody who has just come in holds all that they may see.
      const from = this.session.entryOf(this.room) ? undefined : olderToken(this.room);
      this.gap = { timeline, types, from, pages: 0, ids: [] };
    }
    const { gap } = this;
    while (gap.from && gap.pages < pages) {
      gap.next ??= this.loadPage(gap).finally(() => {
        gap.next = undefined;
      });
      await gap.next;
    }
    // Race: the room has dropped its timeline meanwhile, which leaves another gap.
    if (timelinesOf(this.room)[0] !== timeline) return this.load(pages);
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
        // Some homeservers take a page by the filter's own limit, and filter it only then.
        filter: JSON.stringify({ types: gap.types, limit: PAGE }),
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
      this.take(event);
    }
    gap.pages += 1;
    const isKnown = events.some((event) => this.known.has(event.getId()!));
    // Nothing encrypted on this page can be read, because this device had no keys at that time. Neither can anything
    // older.
    const sealed = events.filter((event) => event.isEncrypted() && !event.isRedacted());
    const isClosed = sealed.length > 0 && sealed.every((event) => readEvent(event).locked === 'older');
    gap.from = isKnown || isClosed || end === gap.from ? undefined : end;
    if (!gap.from) for (const id of gap.ids) this.known.add(id);
    if (events.length) changed();
  }

  private take(event: MatrixEvent): void {
    const id = event.getId()!;
    if (isOfUse(event)) this.found.set(id, event);
    else this.found.delete(event.isRedaction() ? event.getAssociatedId()! : id);
  }
}

/** Whether to keep an event. One that can't be decrypted yet is kept while its key may still come. */
function isOfUse(event: MatrixEvent): boolean {
  const { type, redacted, locked } = readEvent(event);
  return !redacted && !event.isRedaction() && (locked ? locked !== 'older' : type !== 'm.room.message');
}
