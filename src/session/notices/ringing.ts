import type { MatrixEvent, Room } from 'matrix-js-sdk';
import { MINUTE } from '../../base/calendar';
import { ignore } from '../../base/ignore';
import { type Json, number } from '../../base/json';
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
import { CALL_EVENT, callAction, QUIET_CALLERS_EVENT } from '../eventTypes';
import { members } from '../members';
import { tellFriends } from '../people/tellFriends';
import { memberNick } from '../rooms/names';
import { isConversation } from '../rooms/roomState';
import { isFirstTime } from '../seen';

/** How long a call rings, from the moment in which it was made. */
export const RING_MS = 40_000;
/**
 * Rate limit: a caller rings at most RINGS_MAX times within this time, and not at all for this long after a refusal.
 * Any further call shows only as a line.
 */
const REST_MS = MINUTE;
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
  /** Up to when calls don't ring, by caller: an optimistic copy, until the sync brings the account data. */
  quietCallers: new Map<string, number>(),
  /** When callers last gave up, by room and caller: on start-up the library decrypts that before the call itself. */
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
    if (this.ring?.roomId === roomId) this.refuseRing();
  },

  ringing(): IncomingRing | null {
    const { ring } = this;
    return ring && ring.ts > quietUntil(this, ring.from) ? ring : null;
  },

  /** The user answers in the room, or calls there. Whom they had refused may ring again. */
  answerRing(roomId: string): void {
    const { ring } = this;
    const until = Math.max(this.serverNow(), ring?.ts ?? 0);
    const room = this.client.getRoom(roomId);
    const isTalk = !!room && isConversation(room);
    const known = [...this.quietCallers.keys(), ...Object.keys(this.accountData(QUIET_CALLERS_EVENT))];
    const refused = known.filter((id) => quietUntil(this, id) > until && room?.getMember(id)?.membership === 'join');
    this.dismissRing();
    setQuiet(this, [...(ring ? [ring.from] : []), ...(isTalk ? refused : [])], until);
  },

  /** The caller can't ring again at once. */
  refuseRing(): void {
    const { ring } = this;
    this.dismissRing();
    if (ring) setQuiet(this, [ring.from], this.serverNow() + REST_MS);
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

  /** On start-up, a call waits until what its caller sent after it is decrypted: they may have given up. */
  maybeRing(event: MatrixEvent, room: Room, isOpened = false): void {
    const [id, sender] = [event.getId(), event.getSender()];
    if (event.getType() !== CALL_EVENT || event.isRedacted() || !id || !sender) return;
    const sealed = isOpened || this.ageOf(event) > RING_MS ? [] : sealedAfter(event, room);
    if (sealed.length) {
      const opened = Promise.all(sealed.map((later) => this.client.decryptEventIfNeeded(later)));
      ignore(opened.then(() => this.maybeRing(event, room, true)));
      return;
    }
    if (!isFirstTime(this.callsSeen, id)) return;
    // Calls in channels are open to all and ring for nobody.
    if (!isConversation(room) || this.ageOf(event) > RING_MS) return;
    const action = callAction(event.getContent());
    const held = this.ring?.roomId === room.roomId ? this.ring : null;
    if (sender === this.userId) {
      if (held && action === 'decline') this.dismissRing();
    } else if (action !== 'start') {
      const told = { roomId: room.roomId, by: sender, byName: memberNick(room, sender), ts: event.getTs() };
      if (action === 'cancel') {
        const caller = `${room.roomId} ${sender}`;
        this.cancelledAt.set(caller, Math.max(event.getTs(), this.cancelledAt.get(caller) ?? 0));
        if (held?.from === sender && held.ts <= event.getTs()) this.dismissRing();
        for (const listener of this.cancelledListeners) listener(told);
      } else {
        const dm = this.dmMap().get(room.roomId) === sender;
        for (const listener of this.declinedListeners) listener({ ...told, dm });
      }
    } else if (mayRing(this, room, sender, event.getTs())) {
      // This device is in the call already, so the user's other devices have to stop ringing.
      if (room.roomId === this.inCall) setQuiet(this, [sender], event.getTs());
      else ring(this, room, event);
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
  session.ringTimer = setTimeout(() => session.dismissRing(), RING_MS - Math.max(0, session.ageOf(event)));
  session.emit('account');
}

/** What the sender of an event has sent after it and is still to be decrypted. */
function sealedAfter(event: MatrixEvent, room: Room): MatrixEvent[] {
  const events = room.getLiveTimeline().getEvents();
  return events
    .slice(events.indexOf(event) + 1)
    .filter((later) => later.getSender() === event.getSender() && later.getType() === 'm.room.encrypted');
}

/** In groups everybody's calls ring, in a direct conversation those that the user takes. */
function mayRing(session: ChatSession, room: Room, caller: string, ts: number): boolean {
  const isPrivate = session.dmMap().get(room.roomId) === caller;
  if (isPrivate && !canCallPrivately({ friend: session.isFriend(caller), pref: session.callPref() })) return false;
  if (ts <= (session.cancelledAt.get(`${room.roomId} ${caller}`) ?? 0)) return false;
  const lately = (session.rungAt.get(caller) ?? []).filter((at) => ts - at < REST_MS);
  if (ts <= quietUntil(session, caller) || lately.length >= RINGS_MAX) return false;
  session.rungAt.set(caller, [...lately, ts]);
  return true;
}

const quietUntil = (session: ChatSession, caller: string): number =>
  session.quietCallers.get(caller) ?? number(session.accountData(QUIET_CALLERS_EVENT)[caller]);

/** Silences these callers up to that time on all of the account's devices, also on one that starts only now. */
function setQuiet(session: ChatSession, callers: string[], until: number): void {
  if (!callers.length) return;
  const { quietCallers } = session;
  for (const id of callers) quietCallers.set(id, until);
  const isOver = session.serverNow() - RING_MS;
  const withCallers = (content: Json) => ({
    ...Object.fromEntries(Object.entries(content).filter(([, quiet]) => number(quiet) > isOver)),
    ...Object.fromEntries(callers.map((id) => [id, until])),
  });
  const forget = () => {
    for (const id of callers) if (quietCallers.get(id) === until) quietCallers.delete(id);
  };
  ignore(session.changeAccountData(QUIET_CALLERS_EVENT, withCallers).then(forget));
}

const signal = (session: ChatSession, roomId: string, content: object): void =>
  ignore(session.callSignals(() => session.client.sendEvent(roomId, CALL_EVENT as never, content as never)));
