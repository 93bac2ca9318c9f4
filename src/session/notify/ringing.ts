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

/** Somebody calls, gives up or declines. */
interface CallSignal {
  roomId: string;
  by: string;
  byName: string;
  ts: number;
  /** By the partner of a direct conversation. */
  dm: boolean;
}
export type CallDeclined = CallSignal;

type Surroundings = Pick<
  ChatSession,
  | 'apiFriends'
  | 'callAgeMs'
  | 'callPref'
  | 'client'
  | 'dmMap'
  | 'emit'
  | 'inCall'
  | 'isFriend'
  | 'room'
  | 'subscribe'
  | 'userId'
>;

/** Sends the signals of the user's calls, hears those of others, and holds the one call that rings. */
export class Ringer {
  ring: IncomingRing | null = null;
  readonly cancelledListeners = new Set<(cancelled: CallSignal) => void>();
  readonly declinedListeners = new Set<(declined: CallDeclined) => void>();
  /** The queue of signals to send: a "cancel" that overtook its "start" would leave the others ringing. */
  readonly sending = queue();
  /** Ids of handled signals, for deduplication: an encrypted one comes again when it is decrypted. */
  readonly heard = new Set<string>();
  private readonly session: Surroundings;
  private ringTimer?: ReturnType<typeof setTimeout>;
  /**
   * When callers last gave up, or the user last declined, by room and sender: on start-up the library decrypts that
   * before the call itself.
   */
  private readonly endedAt = new Map<string, number>();
  /** When people have rung, by caller. */
  private readonly rungAt = new Map<string, number[]>();

  constructor(session: Surroundings) {
    this.session = session;
  }

  send(roomId: string, signal: { action: 'start' | 'cancel' | 'decline'; video?: boolean }): void {
    ignore(this.sending(() => this.session.client.sendEvent(roomId, CALL_EVENT as never, signal as never)));
  }

  /** Ends the ring on this device alone. */
  stop(): void {
    clearTimeout(this.ringTimer);
    if (!this.ring) return;
    this.ring = null;
    this.session.emit('account');
  }

  /** On start-up, a call waits until what came after it is decrypted: it may be over. */
  hear(event: MatrixEvent, room: Room, isOpened = false): void {
    const { session } = this;
    const [id, by, roomId] = [event.getId(), event.getSender(), room.roomId];
    if (event.getType() !== CALL_EVENT || event.isRedacted() || !id || !by) return;
    const isOld = session.callAgeMs(event) > RING_MS;
    const sealed = isOpened || isOld ? [] : sealedAfter(event, room);
    if (sealed.length) {
      const opened = Promise.all(sealed.map((later) => session.client.decryptEventIfNeeded(later)));
      ignore(opened.then(() => this.hear(event, room, true)));
      return;
    }
    // Calls in channels are open to all and ring for nobody.
    if (!isFirstTime(this.heard, id) || hasHadAlias(room) || isOld) return;
    const dm = session.dmMap().get(roomId) === by;
    const signal = { roomId, by, byName: memberNick(room, by), ts: event.getTs(), dm };
    const action = callAction(event.getContent());
    if (by === session.userId) {
      if (action === 'decline') this.ended(signal);
    } else if (action === 'start') this.started(signal, event);
    else if (action === 'cancel') this.cancelled(signal);
    else this.declined(signal);
  }

  /** On start-up a friend's call may come before the list of friends. Then it waits for that. */
  private started(signal: CallSignal, event: MatrixEvent): void {
    const { session } = this;
    const { roomId, by, byName, ts, dm } = signal;
    if (dm && !session.apiFriends && !session.isFriend(by) && session.callPref() === 'friends') {
      const unsubscribe = session.subscribe(() => {
        if (!session.apiFriends) return;
        unsubscribe();
        if (session.callAgeMs(event) <= RING_MS) this.started(signal, event);
      });
      return;
    }
    if (!this.mayRing(signal)) return;
    const { kind, name } = session.room(roomId) ?? {};
    const group = kind === 'group' ? name : undefined;
    this.stop();
    this.ring = { roomId, from: by, fromName: byName, group, video: event.getContent().video === true, ts };
    this.ringTimer = setTimeout(() => this.stop(), RING_MS - session.callAgeMs(event));
    session.emit('account');
  }

  private cancelled(signal: CallSignal): void {
    this.ended(signal);
    for (const listener of this.cancelledListeners) listener(signal);
  }

  private declined(signal: CallSignal): void {
    for (const listener of this.declinedListeners) listener(signal);
  }

  /** The caller gave up, or the user declined, maybe on another device. */
  private ended({ roomId, by, ts }: CallSignal): void {
    const key = `${roomId} ${by}`;
    this.endedAt.set(key, Math.max(ts, this.endedAt.get(key) ?? 0));
    const { ring, session } = this;
    if (ring?.roomId === roomId && (by === session.userId || (by === ring.from && ts >= ring.ts))) this.stop();
  }

  /** In groups everybody's calls ring, in a direct conversation those that the user takes. */
  private mayRing({ roomId, by, ts, dm }: CallSignal): boolean {
    const { session } = this;
    if (roomId === session.inCall) return false;
    // One that had to wait takes no newer one's place.
    if (this.ring && this.ring.ts > ts) return false;
    if (dm && !canCallPrivately({ friend: session.isFriend(by), pref: session.callPref() })) return false;
    if ([by, session.userId].some((ender) => ts <= (this.endedAt.get(`${roomId} ${ender}`) ?? 0))) return false;
    const lately = (this.rungAt.get(by) ?? []).filter((at) => ts - at < MINUTE);
    if (lately.length >= RINGS_MAX) return false;
    this.rungAt.set(by, [...lately, ts]);
    return true;
  }
}

/** What a call's sender and the user have sent after it and is still to be decrypted. */
function sealedAfter(event: MatrixEvent, room: Room): MatrixEvent[] {
  const events = room.getLiveTimeline().getEvents();
  const senders = [event.getSender(), room.myUserId];
  const later = events.slice(events.indexOf(event) + 1).filter((one) => senders.includes(one.getSender()));
  return later.filter((one) => one.getType() === 'm.room.encrypted');
}

export const ringingState = () => ({
  /** From whom partners of direct conversations take calls, as far as they have told. */
  peerCallPref: new Map<string, CallPref>(),
});

/** Tells the people of a conversation of calls, and rings for theirs. */
export const ringing = members({
  announceCall(roomId: string, video: boolean): void {
    this.ringer.send(roomId, { action: 'start', video });
  },

  cancelCall(roomId: string): void {
    this.ringer.send(roomId, { action: 'cancel' });
  },

  declineCall(roomId: string): void {
    this.ringer.send(roomId, { action: 'decline' });
    if (this.ringing()?.roomId === roomId) this.dismissRing();
  },

  ringing(): IncomingRing | null {
    return this.ringer.ring;
  },

  /** Ends the ring on this device alone. */
  dismissRing(): void {
    this.ringer.stop();
  },

  onCallDeclined(listener: (declined: CallDeclined) => void): () => void {
    return addListener(this.ringer.declinedListeners, listener);
  },

  onCallCancelled(listener: (cancelled: CallSignal) => void): () => void {
    return addListener(this.ringer.cancelledListeners, listener);
  },

  /** Never negative, whatever the clocks say. */
  callAgeMs(event: MatrixEvent): number {
    return Math.max(0, this.ageOf(event));
  },

  /** Handles calls, and what partners of direct conversations tell of taking them. */
  maybeRing(event: MatrixEvent, room: Room): void {
    this.ringer.hear(event, room);
    if (event.getType() !== CALL_PREF_ROOM_EVENT) return;
    const partner = this.dmMap().get(room.roomId);
    if (partner && event.getSender() === partner) this.peerCallPref.set(partner, callPref(event.getContent()));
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
    const reason = callBlockedReason({ friend: this.isFriend(partner), pref: pref ?? this.peerCallPref.get(partner) });
    return reason ? { ok: false, reason } : { ok: true };
  },
});
