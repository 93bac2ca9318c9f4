import { keptWith } from '../../base/keptWith';
import { Followed } from '../../base/listeners';
import { cut } from '../../base/strings';
import type { ChatSession } from '../../session/ChatSession';

/** What an app answered to the user alone; it stays on this device. */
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

/** Lists are replaced, never changed, so a listener can compare them. */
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

/** Those of one account: the next one finds none, also when an answer comes late. */
export const privateReplies = keptWith((_: ChatSession) => new PrivateReplies());
