import { KnownMembership, type MatrixEvent, type Room } from 'matrix-js-sdk';
import { text } from '../../base/json';
import { addListener } from '../../base/listeners';
import { POLL_START, parsePoll } from '../../community/polls';
import { NUDGE_EVENT } from '../../notify/nudge';
import { classifyPush } from '../../notify/push';
import { memberSoundEvent, type SoundCue } from '../../notify/sounds';
import type { ChatSession } from '../ChatSession';
import { members } from '../members';
import type { Mention } from '../records';
import { memberNick, roomNameOf } from '../rooms/names';
import { aliasOf } from '../rooms/roomState';
import { isFirstTime } from '../seen';

/** An event that is older when it arrives is no news. */
const NEWS_MS = 30_000;
/** Timeout of an event's decryption, after which the event is announced without its text. */
const TEXT_WAIT_MS = 8000;

/** A fresh event that may deserve a notification. */
export interface Notifiable {
  roomId: string;
  roomName: string;
  eventId: string;
  /** "dm" covers groups too. */
  kind: 'dm' | 'mention' | 'message';
  sender: string;
  senderName: string;
  /** Empty while it can't be read. */
  body: string;
  encrypted: boolean;
  decrypted: boolean;
  ts: number;
}

export const liveHooksState = () => ({
  mentionListeners: new Set<(mention: Mention) => void>(),
  notifiableListeners: new Set<(event: Notifiable) => void>(),
  soundListeners: new Set<(cue: SoundCue) => void>(),
  /** On from the first complete sync, whose events are no news. */
  notifiableLive: false,
  notifiableSeen: new Set<string>(),
  /** Timeouts of encrypted events that arrived live and are not decrypted yet, by event id. */
  notifiableWait: new Map<string, ReturnType<typeof setTimeout>>(),
});

/** Tells listeners of what arrives while the app runs. */
export const liveHooks = members({
  /** Dormant, like `onNotifiable`: the app listens for sounds alone. */
  onMention(listener: (mention: Mention) => void): () => void {
    return addListener(this.mentionListeners, listener);
  },

  onNotifiable(listener: (event: Notifiable) => void): () => void {
    return addListener(this.notifiableListeners, listener);
  },

  onSound(listener: (cue: SoundCue) => void): () => void {
    return addListener(this.soundListeners, listener);
  },

  emitSound(cue: SoundCue): void {
    for (const listener of this.soundListeners) listener(cue);
  },

  maybeMention(event: MatrixEvent, room: Room): void {
    if (!this.mentionListeners.size || event.getType() !== 'm.room.message' || !isNews(this, event)) return;
    const line = this.toLine(room, event);
    const entry = line?.mention ? this.room(room.roomId) : undefined;
    if (!line || !entry || entry.notify === 'mute') return;
    const mention = { roomId: entry.id, roomName: entry.name, kind: entry.kind, line };
    for (const listener of this.mentionListeners) listener(mention);
  },

  /**
   * Announces an event once: as it arrives, or, when it is encrypted, after its decryption or the timeout. `settled`
   * says that one of these two has come.
   */
  maybeNotifiable(event: MatrixEvent, room: Room, settled = false): void {
    const id = event.getId();
    if (!this.notifiableLive || !(this.notifiableListeners.size || this.soundListeners.size)) return;
    if (!id || this.notifiableSeen.has(id) || !isNews(this, event) || !isIn(room)) return;
    const wait = this.notifiableWait.get(id);
    if (settled && !wait) return;
    if (!settled && event.getType() === 'm.room.encrypted' && !event.isDecryptionFailure()) {
      const giveUp = () => this.client.clientRunning && this.maybeNotifiable(event, room, true);
      if (!wait) this.notifiableWait.set(id, setTimeout(giveUp, TEXT_WAIT_MS));
      return;
    }
    clearTimeout(wait);
    this.notifiableWait.delete(id);
    if (isFirstTime(this.notifiableSeen, id)) announce(this, event, room);
  },

  /** The sounds of people who come and go. */
  maybeMemberSound(event: MatrixEvent, room: Room): void {
    if (!this.soundListeners.size || !this.notifiableLive || event.getType() !== 'm.room.member') return;
    const [sender, target] = [event.getSender() ?? '', event.getStateKey() ?? ''];
    if (this.ageOf(event) > NEWS_MS || this.client.isUserIgnored(sender)) return;
    if (target !== this.userId && !isIn(room)) return;
    const { membership, reason } = event.getContent();
    const change = {
      membership: text(membership),
      prev: text(event.getPrevContent().membership),
      reason: text(reason),
    };
    const cue = memberSoundEvent({ ...change, sender, target, me: this.userId });
    if (cue) this.emitSound({ event: cue, roomId: room.roomId, ts: event.getTs() });
  },

  maybeInviteSound(room: Room, membership: string, previous?: string): void {
    if (membership !== KnownMembership.Invite || previous === membership) return;
    const event = room.currentState.getStateEvents('m.room.member', this.userId);
    if (!event || !isNews(this, event)) return;
    const cue = event.getContent().is_direct === true ? 'contact' : 'invite';
    this.emitSound({ event: cue, roomId: room.roomId, ts: event.getTs() });
  },
});

/** Whether an event is fresh and from somebody else whom the user has not blocked. */
function isNews(session: ChatSession, event: MatrixEvent): boolean {
  const { client, userId } = session;
  const sender = event.getSender();
  return !!sender && sender !== userId && session.ageOf(event) <= NEWS_MS && !client.isUserIgnored(sender);
}

const isIn = (room: Room): boolean => room.getMyMembership() === KnownMembership.Join;

function announce(session: ChatSession, event: MatrixEvent, room: Room): void {
  const { userId: me, notifiableListeners } = session;
  const { roomId } = room;
  const [type, sender, ts] = [event.getType(), event.getSender()!, event.getTs()];
  if (event.isRedacted() || type === NUDGE_EVENT) return;
  if (type === POLL_START) {
    const isNew = !event.isRelation('m.replace') && parsePoll(event.getOriginalContent());
    if (isNew) session.emitSound({ event: 'poll', roomId, ts });
    return;
  }
  const dm = !aliasOf(room) || session.dmMap().has(roomId);
  const decrypted = type !== 'm.room.encrypted' && !event.isDecryptionFailure();
  const line = decrypted ? session.toLine(room, event) : null;
  if (!classifyPush({ type, sender, content: event.getContent() }, { me, dm }) || (decrypted && !line)) return;
  const kind = dm ? 'dm' : line?.mention ? 'mention' : 'message';
  session.emitSound({ event: kind, roomId, mention: line?.mention, ts });
  if (!notifiableListeners.size) return;
  const notifiable = {
    roomId,
    roomName: session.room(roomId)?.name ?? roomNameOf(room),
    eventId: event.getId()!,
    kind,
    sender,
    senderName: memberNick(room, sender),
    body: line?.body ?? '',
    encrypted: event.isEncrypted() || session.isEncrypted(roomId),
    decrypted,
    ts,
  } as const;
  for (const listener of notifiableListeners) listener(notifiable);
}
