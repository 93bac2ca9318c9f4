import { keptWith } from '../../base/keptWith';
import { Followed } from '../../base/listeners';
import { cut } from '../../base/strings';
import type { ChatSession } from '../../session/ChatSession';

/** An app's reply that only the user sees; it stays on this device. */
export interface PrivateReply {
  id: string;
  roomId: string;
  app: string;
  text: string;
  ts: number;
  /** The card that the user pressed. */
  eventId?: string;
}

const MAX_REPLIES = 20;
const NONE: PrivateReply[] = [];

/** The lists are immutable: each change makes a new one, so listeners can compare them by identity. */
export class PrivateReplies extends Followed {
  private count = 0;
  private readonly rooms = new Map<string, PrivateReply[]>();

  /** Keeps a reply; a room holds its latest 20. */
  add(roomId: string, app: string, text: string, eventId?: string, ts = Date.now()): PrivateReply | undefined {
    const words = cut(text.trim(), 1000);
    if (!roomId || !words) return;
    this.count += 1;
    const reply = {
      id: `pr${this.count}`,
      roomId,
      app: cut(app, 40) || 'App',
      text: words,
      ts,
      ...(eventId && { eventId }),
    };
    this.rooms.set(roomId, [...this.list(roomId), reply].slice(-MAX_REPLIES));
    this.emit();
    return reply;
  }

  /** Oldest first. */
  list(roomId: string): PrivateReply[] {
    return this.rooms.get(roomId) ?? NONE;
  }

  dismiss(roomId: string, id: string): void {
    if (!this.rooms.has(roomId)) return;
    this.rooms.set(
      roomId,
      this.list(roomId).filter((reply) => reply.id !== id),
    );
    this.emit();
  }
}

/** One store for each account: the next account finds none of its replies, not even one that comes late. */
export const privateReplies = keptWith((_: ChatSession) => new PrivateReplies());
