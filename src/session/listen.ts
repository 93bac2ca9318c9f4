import {
  ClientEvent,
  KnownMembership,
  type MatrixEvent,
  MatrixEventEvent,
  NotificationCountType,
  type Room,
  RoomEvent,
  RoomMemberEvent,
  RoomStateEvent,
  UserEvent,
} from 'matrix-js-sdk';
import { ignore } from '../base/ignore';
import { text, texts } from '../base/json';
import { keptWith } from '../base/keptWith';
import type { ChatSession } from './ChatSession';
import { outdateSavedSync } from './connection/savedSync';
import { CHANNEL_POST_EVENT, GROUP_EVENT } from './eventTypes';
import { countUnread, decideRead, hearDecryptions, keepNewestNames, keepUnread, lastReadIn } from './matrixInternals';
import { endsUnread } from './messages/receipts';
import { IGNORED } from './people/blocking';
import { isFirstTime } from './seen';
import { FRAME_MS, type Topic } from './store';

const GREET_DELAY_MS = 400;

/**
 * Registers the session's listeners on its Matrix client: what each event invalidates, and which concern handles it.
 */
export function listen(session: ChatSession): void {
  const { client } = session;
  hearDecryptions(client);
  keepNewestNames(client);
  keepUnread(client);

  client.on(ClientEvent.Sync, (state, _previous, data) => session.syncState(state, data));
  client.on(ClientEvent.Sync, (_state, _previous, data) => {
    if (data?.nextSyncToken) session.dropOldEvents(data.nextSyncToken);
  });
  client.on(ClientEvent.ToDeviceEvent, (event) => session.onDelivered(event));
  client.on(ClientEvent.AccountData, (event) => {
    session.emit(`account:${event.getType()}`);
    const isChange = session.prepared || session.lastRun === 'here';
    if (isChange && event.getType() === IGNORED) ignore(outdateSavedSync(session));
  });
  // A room that is forgotten is gone at once, also before the sync tells that the user is out.
  client.on(ClientEvent.DeleteRoom, () => session.emit('membership'));
  client.on(ClientEvent.Room, (room) => {
    follow(session, room);
    session.emit('membership');
  });

  client.on(RoomEvent.Timeline, (event, room, toStart, _removed, { liveEvent }) => {
    if (!room) return;
    // Pages of history are announced by `loadOlder`.
    if (!toStart) session.emit(`timeline:${room.roomId}`);
    if (toStart) session.followOlder(event, room);
    else if (liveEvent) fresh(event, room);
    else if (session.lastRun === 'coming') {
      session.followClock(event);
      session.maybeRing(event, room);
      session.maybeNudge(event, room);
    }
  });
  const fresh = (event: MatrixEvent, room: Room) => {
    session.grown.add(room);
    session.followClock(event);
    if (event.getType() === CHANNEL_POST_EVENT && session.ageOf(event) < 120_000) {
      session.announceChannelPost(room.roomId, text(event.getContent().post_id));
    }
    session.maybeRing(event, room);
    session.maybeMention(event, room);
    session.maybeNudge(event, room);
    session.maybeNotifiable(event, room);
    session.maybeSpeak(event, room, true);
    session.maybeMemberSound(event, room);
    session.maybeCard(event, room);
    session.maybeDelivered(event, room);
  };
  const announceDecrypted = batched(session);
  client.on(MatrixEventEvent.Decrypted, (event) => {
    const room = client.getRoom(event.getRoomId());
    if (!room) return;
    session.lineEvents.delete(event);
    if (!session.decrypting.has(room.roomId)) announceDecrypted(room.roomId);
    countDecrypted(session, event, room);
    session.maybeRing(event, room);
    session.maybeNudge(event, room);
    session.maybeNotifiable(event, room, true);
    session.maybeSpeak(event, room);
  });

  client.on(RoomEvent.TimelineReset, (room) => {
    if (!room) return;
    session.followGap(room);
    session.emit(`timeline:${room.roomId}`);
  });
  client.on(RoomEvent.LocalEchoUpdated, (event, room) => {
    session.followEcho(event, room);
    session.emit(`timeline:${room.roomId}`, `events:${room.roomId}`);
  });
  const redacted = (_event: MatrixEvent, { roomId }: Room) => session.emit(`timeline:${roomId}`, `events:${roomId}`);
  client.on(RoomEvent.Redaction, redacted);
  client.on(RoomEvent.RedactionCancelled, redacted);
  client.on(RoomEvent.Name, (room) => session.emit(`state:${room.roomId}`));
  client.on(RoomEvent.Receipt, (_event, room) => session.emit(`receipts:${room.roomId}`));
  client.on(RoomEvent.AccountData, (event, { roomId }) => {
    session.emit(`data:${roomId}`);
    if (event.getType() === GROUP_EVENT) session.emit(`state:${roomId}`);
  });
  client.on(RoomEvent.Tags, (_event, room) => session.emit(`data:${room.roomId}`));
  client.on(UserEvent.Presence, () => session.emit('presence'));
  watchMembers(session);
}

/**
 * Batches the announcements of decrypted events, one batch a frame. The library decrypts each event in a task of its
 * own, and a page of history would otherwise fold the timeline anew for every single one.
 */
function batched(session: ChatSession): (roomId: string) => void {
  const rooms = new Set<string>();
  const flush = () => {
    session.emit(...[...rooms].flatMap((id): Topic[] => [`timeline:${id}`, `events:${id}`]));
    rooms.clear();
  };
  return (roomId) => {
    if (!rooms.size) session.after(FRAME_MS, flush);
    rooms.add(roomId);
  };
}

/** Who comes, goes or types, the user included, and the rest of a room's state. */
function watchMembers(session: ChatSession): void {
  const { client } = session;
  const greet = (roomId: string) => session.after(GREET_DELAY_MS, () => session.greet(roomId));
  client.on(RoomEvent.MyMembership, (room, membership, previous) => {
    if (membership === KnownMembership.Join) session.dismissed.delete(room.roomId);
    if (membership === KnownMembership.Join && previous) ignore(session.followReturn(room));
    session.emit('membership', `state:${room.roomId}`);
    // What the first sync changes happened while the app was closed.
    if (!session.notifiableLive) return;
    session.maybeRejoin(room, membership, previous);
    session.maybeInviteSound(room, membership, previous);
    if (membership === KnownMembership.Join && previous && previous !== KnownMembership.Join) greet(room.roomId);
  });

  // The library counts a room's people anew only after all events of a sync. Until then, whoever has just left a
  // conversation of two would pass for a third person in it. What happened before the room's last event, and is learned
  // late, was counted then.
  client.on(RoomMemberEvent.Membership, (event, { roomId, membership }, before) => {
    const room = client.getRoom(roomId);
    if (!before || room?.getMyMembership() !== KnownMembership.Join) return;
    if (event.getTs() < room.getLastActiveTimestamp()) return;
    const { currentState: state } = room;
    const change = (kind: KnownMembership) => Number(membership === kind) - Number(before === kind);
    state.setJoinedMemberCount(state.getJoinedMemberCount() + change(KnownMembership.Join));
    state.setInvitedMemberCount(state.getInvitedMemberCount() + change(KnownMembership.Invite));
  });
  client.on(RoomMemberEvent.Typing, (_event, member) => session.emit(`typing:${member.roomId}`));
  client.on(RoomMemberEvent.Membership, (event, member) => {
    const joined = member.membership === KnownMembership.Join && event.getPrevContent().membership !== 'join';
    if (session.lastRun === 'coming' || member.userId !== session.userId) return;
    if (!joined || session.ageOf(event) >= 60_000) return;
    session.greetMe(event.getId(), member.roomId);
    // `MyMembership` gives no previous membership for a room that is new to the client, so its greeting starts here. In
    // the first sync all rooms are new.
    if (session.notifiableLive) greet(member.roomId);
  });
  // Each sync repeats the member events of those who speak in it, which changes nothing.
  const repeated = new WeakSet<MatrixEvent>();
  client.on(RoomStateEvent.Events, (event, { roomId }, before) => {
    // The few events that come with an invitation have no id.
    const id = event.getId();
    if (id && id === before?.getId() && !event.isRedacted()) repeated.add(event);
    else session.emit(`state:${roomId}`);
  });
  client.on(RoomStateEvent.Members, (event, { roomId }, { userId }) => {
    if (repeated.delete(event)) return;
    // A direct conversation goes by its partner's nick, of which only other rooms tell once the partner has left it.
    const talks = texts(session.accountData('m.direct')[userId]);
    session.emit(`state:${roomId}`, ...talks.map((id): Topic => `state:${id}`));
  });
}

/** What was counted as unread. */
const countedIn = keptWith((_: Room) => new Set<string>());
const countKey = (type: NotificationCountType | undefined, event: MatrixEvent) => `${type} ${event.getId()}`;

/**
 * Corrects the count after a decryption. The library takes what it can't decrypt for a message, but with its key it may be
 * none, such as the signal of a call. And it never counts an answer in a thread, since it follows no threads here.
 */
function countDecrypted(session: ChatSession, event: MatrixEvent, room: Room): void {
  const [counted, key] = [countedIn(room), countKey(NotificationCountType.Total, event)];
  const isMessage = session.client.getPushActionsForEvent(event)?.notify;
  if (isMessage ? event.threadRootId && isFirstTime(counted, key) : counted.delete(key)) recount(session, room);
}

/**
 * The library only adds to the count of an encrypted room, or clears it: another device may have read a part. It also
 * leaves out what came unencrypted, such as all that was said before the encryption was switched on.
 */
function recount(session: ChatSession, room: Room): void {
  if (!room.hasEncryptionStateEvent()) return;
  const { Total } = NotificationCountType;
  const events = room.getLiveTimeline().getEvents();
  const unread = events.slice(events.findLastIndex(endsUnread(room, session.userId)) + 1);
  const places = new Map(unread.map((event, place) => [event.getId(), place]));
  const isReadInThread = ({ threadRootId }: MatrixEvent, place: number) =>
    !!threadRootId && place <= (places.get(lastReadIn(room, threadRootId)) ?? -1);
  const counts = (event: MatrixEvent, place: number) =>
    event.isEncrypted()
      ? countedIn(room).has(countKey(Total, event)) && !isReadInThread(event, place)
      : !event.isRedacted() && session.client.getPushActionsForEvent(event)?.notify;
  room.setUnreadNotificationCount(Total, unread.filter(counts).length);
}

function follow(session: ChatSession, room: Room): void {
  followCounts(session, room);
  decideRead(room, (userId, eventId) => {
    const events = room.getLiveTimeline().getEvents();
    return events.findLastIndex(endsUnread(room, userId)) >= events.findIndex((event) => event.getId() === eventId);
  });
  countUnread(room, (type, event) => isFirstTime(countedIn(room), countKey(type, event)));
  recount(session, room);
  room.on(RoomEvent.Receipt, () => recount(session, room));
  // After a gap in the sync the library clones the members, and re-emits no events of the clones.
  room.on(RoomEvent.CurrentStateUpdated, (_room, _before, state) => {
    for (const member of state.getMembers()) {
      session.client.reEmitter.reEmit(member, [RoomMemberEvent.Typing, RoomMemberEvent.Membership]);
    }
  });
}

/** Deduplicates the library's announcements of a room's counts, which come with every sync that names the room. */
function followCounts(session: ChatSession, room: Room): void {
  const { Total, Highlight } = NotificationCountType;
  const announce = (topic: Topic, count: () => unknown) => {
    let known = count();
    return () => {
      if (known === count()) return;
      known = count();
      session.emit(topic);
    };
  };
  const counts = () =>
    [
      room.getUnreadNotificationCount(Total),
      room.getUnreadNotificationCount(Highlight),
      room.getJoinedMemberCount(),
      room.getEventReadUpTo(session.userId, true),
    ].join();
  const counted = announce(`counts:${room.roomId}`, counts);
  room.on(RoomEvent.UnreadNotifications, counted);
  room.on(RoomEvent.Summary, counted);
  room.on(RoomEvent.Receipt, counted);
  // With a third person a conversation is a group. How many more there are changes nothing.
  const people = () => Math.min(room.getInvitedAndJoinedMemberCount(), 3);
  room.on(RoomEvent.Summary, announce(`state:${room.roomId}`, people));
}
