/*
 * Keeps the state of a live as one record and carries its chat, reactions and host signals over
 * the room's data messages. What the user sends is checked, encoded and published, and also
 * applied here, because the room doesn't send a participant's own data back. Incoming bytes enter
 * through `receive`, which sorts them by topic, applies the rate limits and hands the decoded
 * result to the state or to the listeners. State changes go through `set`, which replaces the
 * record and then tells the subscribers.
 */
import type { Participant, Room } from 'livekit-client';
import { ignore } from '../../base/ignore';
import { isRecord, type Json, parseJson } from '../../base/json';
import { addListener } from '../../base/listeners';
import {
  appendChat,
  canReact,
  LIVE_REACTION_PER_SEC,
  LIVE_REACTION_TOPIC,
  LIVE_STAGE_TOPIC,
  type LiveReaction,
  type LiveState,
  liveReactionDecode,
  liveReactionEncode,
} from '../live';
import { LIVE_CHAT_TOPIC, liveChatDecode, liveChatEncode } from '../liveChat';

const CHAT_ERROR = 'Não foi possível mandar no chat ao vivo';
export const KEPT_QUIET = 'Agora você só pode assistir a esta live.';

/** Rate limit for received messages: twice what an honest sender may send, because the network delivers in bursts. */
const HEARD_PER_SEC = 2 * LIVE_REACTION_PER_SEC;
/**
 * Checked before any decoding, so an oversized message costs no more than a look at its length.
 */
const DATA_MAX_BYTES = 4096;

/**
 * `randomUUID` is missing in some runtimes; the time and random digits in base 36 take its place,
 * with `slice(2)` cutting the leading "0.".
 */
const newMessageId = (): string =>
  globalThis.crypto?.randomUUID?.() ?? Date.now().toString(36) + Math.random().toString(36).slice(2);

/** The state of a live, and its data messages: chat, reactions and signals. */
export class LiveMessages {
  /**
   * A function and not a constant, so that each call gives arrays of its own.
   */
  static blank = (): LiveState => ({
    status: 'idle',
    host: false,
    viewers: 0,
    stage: false,
    onStage: false,
    chatOn: false,
    chat: [],
    tiles: [],
    mic: false,
    cam: false,
  });

  current = LiveMessages.blank();

  protected room?: Room;
  private readonly listeners = new Set<(state: LiveState) => void>();
  private readonly reactionListeners = new Set<(reaction: LiveReaction) => void>();
  private readonly signalListeners = new Set<(signal: Json) => void>();
  /** Times of the latest messages, by kind and sender, for the rate limits. */
  protected readonly recent = new Map<string, number[]>();

  /**
   * Calls the listener with the current state before adding it, so it needn't wait for the next
   * change.
   */
  readonly subscribe = (listener: (state: LiveState) => void): (() => void) => {
    listener(this.current);
    return addListener(this.listeners, listener);
  };

  /** Includes the user's own reactions. */
  onReaction(listener: (reaction: LiveReaction) => void): () => void {
    return addListener(this.reactionListeners, listener);
  }

  onSignal(listener: (signal: Json) => void): () => void {
    return addListener(this.signalListeners, listener);
  }

  async sendChat(typed: string, name: string): Promise<boolean> {
    const text = typed.trim();
    const me = this.room?.localParticipant;
    if (!me || !text || !this.current.chatOn) return false;
    const message = { id: newMessageId(), name, text, at: Date.now() };
    try {
      await me.publishData(liveChatEncode(message), { reliable: true, topic: LIVE_CHAT_TOPIC });
    } catch {
      if (this.current.status === 'live') this.set({ error: CHAT_ERROR });
      return false;
    }
    // Read again after the await: `set` replaces the record, so a list taken before publishing
    // would lose messages that came in meanwhile.
    const { chat, error } = this.current;
    this.set({
      chat: appendChat(chat, { ...message, from: me.identity }),
      error: error === CHAT_ERROR ? undefined : error,
    });
    return true;
  }

  async sendReaction(emoji: string): Promise<boolean> {
    const me = this.room?.localParticipant;
    const bytes = liveReactionEncode(emoji);
    // The user's own bytes pass through the decoder for received ones, so an emoji that it refuses
    // is neither shown nor sent.
    const reaction = me && this.current.status === 'live' && liveReactionDecode(me.identity, bytes);
    // The empty kind can't collide with the keys of received messages, which hold a topic and a
    // sender.
    if (!reaction || !this.isWithin(LIVE_REACTION_PER_SEC, '')) return false;
    // Without this right the server drops the reaction silently.
    if (me.permissions?.canPublishData === false) {
      this.set({ error: KEPT_QUIET });
      return false;
    }
    for (const listener of this.reactionListeners) listener(reaction);
    ignore(me.publishData(bytes, { reliable: false, topic: LIVE_REACTION_TOPIC }));
    return true;
  }

  /** Sends the host's signal to one person, or to everybody. Never rejects. */
  async signal(signal: Json, identity?: string): Promise<void> {
    if (!this.current.host) return;
    const to = { reliable: true, topic: LIVE_STAGE_TOPIC, destinationIdentities: identity ? [identity] : undefined };
    await this.room?.localParticipant.publishData(new TextEncoder().encode(JSON.stringify(signal)), to).catch(() => {});
  }

  /** Stage signals are accepted from the `author` alone. */
  protected receive(bytes: Uint8Array, sender?: Participant, topic?: string, author?: string): void {
    const from = sender?.identity ?? '?';
    if (bytes.length > DATA_MAX_BYTES) return;
    if (topic === LIVE_REACTION_TOPIC && this.isWithin(HEARD_PER_SEC, `${topic} ${from}`)) {
      const reaction = liveReactionDecode(from, bytes);
      if (reaction) for (const listener of this.reactionListeners) listener(reaction);
    }
    // `isWithin` comes last because it counts the message: while the chat is off, nothing is
    // counted.
    if (
      topic === LIVE_CHAT_TOPIC &&
      sender &&
      this.current.chatOn &&
      this.isWithin(HEARD_PER_SEC, `${topic} ${from}`)
    ) {
      const message = liveChatDecode(from, bytes);
      // The name known to the room replaces the one written in the message, which its sender could
      // choose freely.
      if (message) this.set({ chat: appendChat(this.current.chat, { ...message, name: sender.name || from }) });
    }
    if (topic === LIVE_STAGE_TOPIC && sender?.identity === author) {
      const signal = parseJson(new TextDecoder().decode(bytes));
      if (!isRecord(signal)) return;
      if (signal.t === 'ended') this.set({ endedByHost: true });
      for (const listener of this.signalListeners) listener(signal);
    }
  }

  protected set(patch: Partial<LiveState>): void {
    this.current = { ...this.current, ...patch };
    // Goes through a copy, so a listener that subscribes another during the round doesn't extend
    // it.
    for (const listener of [...this.listeners]) listener(this.current);
  }

  /** Rate limit: counts one more message of that kind, unless there were `limit` in the last second. */
  private isWithin(limit: number, kind: string): boolean {
    const now = Date.now();
    const times = this.recent.get(kind) ?? [];
    if (!canReact(times, now, limit)) return false;
    // Refused messages aren't recorded. With a limit of 3, the times 100, 400 and 800 and a
    // message at 1500 leave 400, 800 and 1500.
    this.recent.set(kind, [...times, now].slice(-limit));
    return true;
  }
}
