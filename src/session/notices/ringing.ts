import type { MatrixEvent, Room } from 'matrix-js-sdk';
import { MINUTE } from '../../base/calendar';
import { ignore } from '../../base/ignore';
import { addListener } from '../../base/listeners';
import { queue } from '../../base/promises';
import {
  CALL_PREF_ROOM_EVENT,
  CALL_PREFS_EVENT,
  type CallPref,
  callBlockedReason,
  callPref,
  canCallPrivately,
} from '../../calls/privateCalls';
import type { ChatSession } from '../ChatSession';
import { CALL_EVENT, callAction } from '../eventTypes';
import { members } from '../members';
import { tellFriends } from '../people/tellFriends';
import { memberNick } from '../rooms/names';
import { hasHadAlias } from '../rooms/roomState';
import { isFirstTime } from '../seen';

/** How long a call rings, from the moment in which it was made. */
export const RING_MS = 40_000;
/** Rate limit: how often somebody's calls ring within a minute. Any further one shows only as a line. */
const RINGS_MAX = 6;

export interface IncomingRing {
  roomId: string;
  from: string;
  fromName: string;
  /** The name of the group that is called. */
  group?: string;
  video: boolean;
  ts: number;
}

/** The caller has given up. */
export interface CallCancelled {
  roomId: string;
  by: string;
  byName: string;
  ts: number;
}

export interface CallDeclined extends CallCancelled {
  /** By the partner of a direct conversation. */
  dm: boolean;
}

export const ringingState = () => ({
  ring: null as IncomingRing | null,
  ringTimer: undefined as ReturnType<typeof setTimeout> | undefined,
  /** The queue of calls' signals: a "cancel" that overtook its "start" would leave the others ringing. */
  callSignals: queue(),
  declinedListeners: new Set<(declined: CallDeclined) => void>(),
  cancelledListeners: new Set<(cancelled: CallCancelled) => void>(),
  /** Ids of handled call events, for deduplication: an encrypted one comes again when it is decrypted. */
  callsSeen: new Set<string>(),
  /**
   * When callers last gave up, or the user last declined, by room and sender: on start-up the library decrypts that
   * before the call itself.
   */
  cancelledAt: new Map<string, number>(),
  /** When people have rung, by caller. */
  rungAt: new Map<string, number[]>(),
  /** From whom partners of direct conversations take calls, as far as they have told. */
  peerCallPref: new Map<string, CallPref>(),
});

/** Tells the people of a conversation of calls, and rings for theirs. */
export const ringing = members({
  announceCall(roomId: string, video: boolean): void {
    signal(this, roomId, { action: 'start', video });
  },

  cancelCall(roomId: string): void {
    signal(this, roomId, { action: 'cancel' });
  },

  declineCall(roomId: string): void {
    signal(this, roomId, { action: 'decline' });
    if (this.ring?.roomId === roomId) this.dismissRing();
  },

  ringing(): IncomingRing | null {
    return this.ring;
  },

  /** Ends the ring on this device alone. */
  dismissRing(): void {
    clearTimeout(this.ringTimer);
    if (!this.ring) return;
    this.ring = null;
    this.emit('account');
  },

  onCallDeclined(listener: (declined: CallDeclined) => void): () => void {
    return addListener(this.declinedListeners, listener);
  },

  onCallCancelled(listener: (cancelled: CallCancelled) => void): () => void {
    return addListener(this.cancelledListeners, listener);
  },

  /** Never negative, whatever the clocks say. */
  callAgeMs(event: MatrixEvent): number {
    return Math.max(0, this.ageOf(event));
  },

  /** On start-up, a call waits until what came after it is decrypted: it may be over. */
  maybeRing(event: MatrixEvent, room: Room, isOpened = false): void {
    const [id, sender] = [event.getId(), event.getSender()];
    if (event.getType() !== CALL_EVENT || event.isRedacted() || !id || !sender) return;
    const sealed = isOpened || this.callAgeMs(event) > RING_MS ? [] : sealedAfter(event, room);
    if (sealed.length) {
      const opened = Promise.all(sealed.map((later) => this.client.decryptEventIfNeeded(later)));
      ignore(opened.then(() => this.maybeRing(event, room, true)));
      return;
    }
    if (!isFirstTime(this.callsSeen, id)) return;
    // Calls in channels are open to all and ring for nobody.
    if (hasHadAlias(room) || this.callAgeMs(event) > RING_MS) return;
    const action = callAction(event.getContent());
    const held = this.ring?.roomId === room.roomId ? this.ring : null;
    if (action === (sender === this.userId ? 'decline' : 'cancel')) {
      const key = `${room.roomId} ${sender}`;
      this.cancelledAt.set(key, Math.max(event.getTs(), this.cancelledAt.get(key) ?? 0));
    }
    if (sender === this.userId) {
      if (held && action === 'decline') this.dismissRing();
    } else if (action !== 'start') {
      const told = { roomId: room.roomId, by: sender, byName: memberNick(room, sender), ts: event.getTs() };
      if (action === 'cancel') {
        if (held?.from === sender && held.ts <= event.getTs()) this.dismissRing();
        for (const listener of this.cancelledListeners) listener(told);
      } else {
        const dm = this.dmMap().get(room.roomId) === sender;
        for (const listener of this.declinedListeners) listener({ ...told, dm });
      }
    } else if (room.roomId !== this.inCall && mayRing(this, room, sender, event.getTs())) {
      ring(this, room, event);
    }
  },

  callPref(): CallPref {
    return callPref(this.accountData(CALL_PREFS_EVENT));
  },

  /** Dormant: no screen offers the choice yet. */
  async setCallPref(allow: CallPref): Promise<void> {
    await this.writeAccountData(CALL_PREFS_EVENT, { allow });
    tellFriends(this, CALL_PREF_ROOM_EVENT, { allow });
  },

  /** Whether the user may call in this room; `pref` is the partner's, where more is known than the partner has told. */
  callCheck(roomId: string, pref?: CallPref): { ok: true } | { ok: false; reason: string } {
    const partner = this.dmMap().get(roomId);
    if (!partner) return { ok: true };
    const reason = callBlockedReason({
      friend: this.isFriend(partner),
      pref: pref ?? this.peerCallPref.get(partner),
    });
    return reason ? { ok: false, reason } : { ok: true };
  },
});

function ring(session: ChatSession, room: Room, event: MatrixEvent): void {
  const from = event.getSender()!;
  const { kind, name } = session.room(room.roomId) ?? {};
  session.dismissRing();
  session.ring = {
    roomId: room.roomId,
    from,
    fromName: memberNick(room, from),
    group: kind === 'group' ? name : undefined,
    video: event.getContent().video === true,
    ts: event.getTs(),
  };
  session.ringTimer = setTimeout(() => session.dismissRing(), RING_MS - session.callAgeMs(event));
  session.emit('account');
}

/** What a call's sender and the user have sent after it and is still to be decrypted. */
function sealedAfter(event: MatrixEvent, room: Room): MatrixEvent[] {
  const events = room.getLiveTimeline().getEvents();
  return events
    .slice(events.indexOf(event) + 1)
    .filter((later) => [event.getSender(), room.myUserId].includes(later.getSender()))
    .filter((later) => later.getType() === 'm.room.encrypted');
}

/** In groups everybody's calls ring, in a direct conversation those that the user takes. */
function mayRing(session: ChatSession, room: Room, caller: string, ts: number): boolean {
  const isPrivate = session.dmMap().get(room.roomId) === caller;
  if (isPrivate && !canCallPrivately({ friend: session.isFriend(caller), pref: session.callPref() })) return false;
  const isOver = (by: string) => ts <= (session.cancelledAt.get(`${room.roomId} ${by}`) ?? 0);
  if (isOver(caller) || isOver(session.userId)) return false;
  const lately = (session.rungAt.get(caller) ?? []).filter((at) => ts - at < MINUTE);
  if (lately.length >= RINGS_MAX) return false;
  session.rungAt.set(caller, [...lately, ts]);
  return true;
}

const signal = (session: ChatSession, roomId: string, content: object): void =>
  ignore(session.callSignals(() => session.client.sendEvent(roomId, CALL_EVENT as never, content as never)));
