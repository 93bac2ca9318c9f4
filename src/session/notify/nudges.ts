import { MatrixError, type MatrixEvent, type Room } from 'matrix-js-sdk';
import { refusalOf } from '../../base/failures';
import { addListener } from '../../base/listeners';
import {
  canSendNudge,
  NUDGE_EVENT,
  NUDGE_PREF_ROOM_EVENT,
  NUDGE_PREFS_EVENT,
  type NudgeAnswer,
  nudgeReceiveOn,
  nudgeWait,
  shouldShake,
} from '../../notify/nudge';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import { tellFriends } from '../people/tellFriends';
import { memberNick } from '../rooms/names';
import { isFirstTime } from '../seen';

/** A friend asks for attention. */
export interface Nudge {
  roomId: string;
  from: string;
  fromName: string;
  ts: number;
}

export const nudgesState = () => ({
  nudgeListeners: new Set<(nudge: Nudge) => void>(),
  /** When the user last sent a nudge, by room, for the rate limit. */
  nudgeSent: new Map<string, number>(),
  nudgeSeen: new Set<string>(),
  /** When the last nudge that shook the screen was sent, by its sender. */
  nudgeShaken: new Map<string, number>(),
  /** Whether partners of direct conversations receive nudges, as far as they have told. */
  peerNudge: new Map<string, boolean>(),
});

export const nudges = members({
  onNudge(listener: (nudge: Nudge) => void): () => void {
    return addListener(this.nudgeListeners, listener);
  },

  /** Handles nudges, and what partners of direct conversations tell of receiving them. */
  maybeNudge(event: MatrixEvent, room: Room): void {
    const type = event.getType();
    if (type === NUDGE_EVENT && this.lastRun !== 'coming') shake(this, event, room);
    if (type !== NUDGE_PREF_ROOM_EVENT) return;
    const partner = this.dmMap().get(room.roomId);
    if (partner && event.getSender() === partner) this.peerNudge.set(partner, nudgeReceiveOn(event.getContent()));
  },

  nudgeCheck(roomId: string, now = Date.now()): NudgeAnswer {
    const room = this.client.getRoom(roomId);
    const partner = this.dmMap().get(roomId);
    const { dmPending, dmRefused } = room && partner ? this.dmState(room, partner) : {};
    return canSendNudge({
      dm: !!room && !!partner,
      pending: !!dmPending || !!dmRefused,
      friend: !!partner && this.isFriend(partner),
      targetReceive: partner ? this.peerNudge.get(partner) : undefined,
      lastSent: this.nudgeSent.get(roomId),
      now,
    });
  },

  /** Dormant: a refused nudge tells how long to wait. */
  nudgeWait(roomId: string, now = Date.now()): number {
    return nudgeWait(this.nudgeSent.get(roomId), now);
  },

  /**
   * Asks the partner for attention. The wait for the next nudge starts optimistically and is rolled back on failure; a
   * refusal comes back as `error`.
   */
  async nudge(roomId: string): Promise<{ error?: string }> {
    const now = Date.now();
    const check = this.nudgeCheck(roomId, now);
    if (!check.ok) return { error: check.reason };
    this.nudgeSent.set(roomId, now);
    this.emit('account');
    try {
      await this.client.sendEvent(roomId, NUDGE_EVENT as never, { v: 1 } as never);
      return {};
    } catch (error) {
      this.nudgeSent.delete(roomId);
      this.emit('account');
      return { error: (error instanceof MatrixError && refusalOf(error)) || 'não deu para chamar atenção agora' };
    }
  },

  nudgeReceive(): boolean {
    return nudgeReceiveOn(this.accountData(NUDGE_PREFS_EVENT));
  },

  async setNudgeReceive(receive: boolean): Promise<void> {
    await this.writeAccountData(NUDGE_PREFS_EVENT, { receive });
    tellFriends(this, NUDGE_PREF_ROOM_EVENT, { receive });
  },
});

function shake(session: ChatSession, event: MatrixEvent, room: Room): void {
  const [id, from, ts] = [event.getId(), event.getSender(), event.getTs()];
  if (!id || !from || event.isRedacted() || !isFirstTime(session.nudgeSeen, id)) return;
  const shakes = shouldShake({
    mine: from === session.userId,
    dm: session.dmMap().get(room.roomId) === from,
    friend: session.isFriend(from),
    receive: session.nudgeReceive(),
    ts,
    // By the server's clock: that of the device may be wrong.
    now: ts + session.ageOf(event),
    lastShake: session.nudgeShaken.get(from),
  });
  if (!shakes) return;
  session.nudgeShaken.set(from, ts);
  if (session.notifiableLive) session.emitSound({ event: 'nudge', roomId: room.roomId, ts });
  const nudge = { roomId: room.roomId, from, fromName: memberNick(room, from), ts };
  for (const listener of session.nudgeListeners) listener(nudge);
}
