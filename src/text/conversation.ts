import { type Json, record, text } from '../base/json';
import type { ChatLine, RoomEntry } from '../session/records';
import { isOfficial } from './lookalikes';
import { localpart, nickOf, withoutRoleSign } from './nick';

/** What people call a room; a channel goes by its "#". */
export const roomLabel = ({ kind, name }: Pick<RoomEntry, 'kind' | 'name'>): string =>
  kind === 'channel' ? `#${name}` : name;

/** One reaction key on one message. */
export interface ReactionSummary {
  key: string;
  count: number;
  /** The names of those who reacted, in their order. */
  who: string[];
  /** The event id of the user's own reaction. */
  mine?: string;
}

/** A change of somebody's membership. */
export interface MemberEvent {
  type: string;
  stateKey?: string;
  ts: number;
  membership?: string;
  prevMembership?: string;
}

/** When the user last came into a channel; 0 when the history does not tell. */
export const entryTs = (events: readonly MemberEvent[], userId: string): number =>
  events
    .filter((event) => event.type === 'm.room.member' && event.stateKey === userId)
    .filter((event) => event.membership === 'join' && event.prevMembership !== 'join')
    .reduce((latest, event) => Math.max(latest, event.ts), 0);

/** A channel shows its history from the user's entry on. Dormant: the session's timeline sees to that. */
export const sinceEntry = <T extends { ts: number }>(lines: readonly T[], entry: number): T[] =>
  lines.filter((line) => entry <= 0 || line.ts >= entry);

/** Whether the loaded history already reaches back to the user's entry. */
export const reachedEntry = (isChannel: boolean, entry: number): boolean => isChannel && entry > 0;

/** What is known of the other person in a direct conversation that the user opened. */
export interface DmRequest {
  membership?: string;
  prev?: string;
  /** The sender of the last change. */
  changedBy?: string;
  other: string;
  /** Joined members of the room. */
  joined: number;
  /** Whether the other person sent anything. */
  spoke: boolean;
  /** The membership by the homeserver's own answer, where the session knows it. */
  server?: string;
}

export const dmRequestState = (request: DmRequest): 'pending' | 'refused' | undefined => {
  const { membership, prev, changedBy, other, joined, spoke, server } = request;
  if (server === 'join' || spoke || joined >= 2 || membership === 'join') return undefined;
  if (membership === 'invite') return server === undefined || server === 'invite' ? 'pending' : undefined;
  return membership === 'leave' && prev === 'invite' && changedBy === other ? 'refused' : undefined;
};

/** A race: rooms that two people open for each other within this time were meant to be one. */
const CROSSED_MS = 60_000;

/** Whether something puts `room` before `other`. */
type Rule = (room: RoomEntry, other: RoomEntry) => boolean;

/**
 * Deduplicates direct conversations, so that there is one for each partner. Of two, the first rule that holds for just one
 * of them decides.
 *
 * An `open` one gives way to an equal only when something comes in there that is encrypted or newer, so that two people
 * who write in different rooms at once end up in the same. An encrypted one never gives way to one that isn't: what is
 * being typed there may be a secret.
 */
export const uniqueDms = (
  entries: readonly RoomEntry[],
  recorded?: ReadonlyMap<string, string>,
  createdAt: (id: string) => number = () => 0,
  open?: { id: string; since: number },
): RoomEntry[] => {
  // What the account has recorded goes before what only looks direct.
  const rank = ({ id, dmRefused, dmPending }: RoomEntry) =>
    dmRefused ? 4 : (recorded?.has(id) ? 0 : 2) + (dmPending ? 1 : 0);
  const isOver = ({ left, joined, dmPending }: RoomEntry) => !!left || (joined === 1 && !dmPending);
  // An encrypted message counts as unread before it is decrypted, and only then as the last one.
  const isWritten = ({ lastSenderId, unread }: RoomEntry) => !!lastSenderId || unread > 0;
  // A muted room counts nothing as unread, and what is unread in a room that the user is out of stays so for good.
  const isWaiting = ({ id, unread, left, lastTs, lastSenderId, dmUserId }: RoomEntry) =>
    id === open?.id || (!left && (open ? lastSenderId === dmUserId && lastTs > open.since : unread > 0));
  const openedAt = (room: RoomEntry) => (room.dmRefused || isOver(room) ? 0 : createdAt(room.id));
  /** Whether two were opened in a race. They count as one until both are written in. */
  const areOne: Rule = (one, other) =>
    !(isWritten(one) && isWritten(other)) &&
    !!openedAt(one) &&
    !!openedAt(other) &&
    Math.abs(openedAt(one) - openedAt(other)) < CROSSED_MS;

  const rules: Rule[] = [
    (room, other) => areOne(room, other) && isWritten(room) && rank(room) <= rank(other),
    // Both people's apps agree on the age.
    (room, other) => areOne(room, other) && openedAt(room) < openedAt(other),
    (room, other) => areOne(room, other) && room.id < other.id,
    (room, other) => rank(room) < rank(other),
    (room) => !isOver(room),
    // Else something unread would stay behind the other.
    isWaiting,
    (room) => isWaiting(room) && room.encrypted,
    (room, other) => room.lastTs > other.lastTs,
    // Two apps may sort what came in the same millisecond differently.
    (room, other) => room.id < other.id,
  ];
  const goesFirst: Rule = (room, other) =>
    !!rules.find((rule) => rule(room, other) !== rule(other, room))?.(room, other);

  const secret = entries.find(({ id, encrypted }) => id === open?.id && encrypted);
  const kept = new Map<string, RoomEntry>();
  const partner = ({ kind, dmUserId }: RoomEntry) => (kind === 'dm' ? dmUserId : undefined);
  for (const entry of entries) {
    const id = partner(entry);
    if (!id || (id === secret?.dmUserId && !entry.encrypted)) continue;
    const best = kept.get(id);
    if (!best || goesFirst(entry, best)) kept.set(id, entry);
  }
  return entries.filter((entry) => !partner(entry) || kept.get(partner(entry)!) === entry);
};

/** The other person of a direct conversation: one of the two made it, and nobody else was ever in it. Else null. */
export const directPartner = ({
  me,
  members,
  marked,
  alias,
  creator = me,
}: {
  me: string;
  members: readonly { userId: string; membership?: string; direct?: boolean }[];
  marked?: boolean;
  alias?: string;
  creator?: string;
}): string | null => {
  const present = members.filter(({ membership }) => membership === 'join' || membership === 'invite');
  const others = present.filter(({ userId }) => userId !== me);
  const two =
    others.length === 1 &&
    present.length === 2 &&
    members.length === 2 &&
    members.some(({ userId }) => userId === creator);
  return !alias && two && (marked || members.some(({ direct }) => direct)) ? others[0]!.userId : null;
};

/** The user id that a typed name stands for: of somebody known, else one made from the name. */
export const dmTarget = (
  text: string,
  serverName: string,
  people: readonly { userId: string; name?: string }[],
): string => {
  const typed = withoutRoleSign(text.trim());
  const lower = typed.toLowerCase();
  const server = typed.indexOf(':');
  if (server >= 0) {
    const known =
      people.find(({ userId }) => userId === `@${typed}`) ??
      people.find(({ userId }) => userId.toLowerCase() === `@${lower}`);
    return known?.userId ?? `@${lower.slice(0, server)}${typed.slice(server)}`;
  }
  // What is written to NickServ may be a password. In a room, or on another server, anybody can have that name.
  if (isOfficial(lower)) return `@${lower}:${serverName}`;
  const namesakes = people.filter(({ userId }) => localpart(userId).toLowerCase() === lower);
  const byId = namesakes.find(({ userId }) => userId.endsWith(`:${serverName}`)) ?? namesakes[0];
  if (byId) return byId.userId;
  const named = new Set(people.filter(({ name }) => name?.trim().toLowerCase() === lower).map(({ userId }) => userId));
  return named.size === 1 ? [...named][0]! : `@${lower}:${serverName}`;
};

export const dmInviteAction = ({ ask, friend }: { ask: boolean; friend: boolean }): 'ask' | 'accept' =>
  ask && !friend ? 'ask' : 'accept';

/** Whether a direct conversation shows no line for this change. */
export const hiddenInDm = (membership: string, prevMembership?: string): boolean =>
  membership === 'invite' || (membership === 'join' && prevMembership !== 'join');

export interface Reaction {
  id: string;
  /** The event reacted to. */
  target: string;
  key: string;
  sender: string;
  senderName: string;
}

/** A reaction without the variation selector, which some clients add to an emoji and others leave out. */
export const bareReaction = (key: string): string => key.replaceAll('\ufe0f', '');

/** Counts the reactions of each message; who reacts twice with the same key counts once. */
export const aggregateReactions = (
  reactions: readonly Reaction[],
  myUserId: string,
): Map<string, ReactionSummary[]> => {
  const targets = new Map<string, Map<string, ReactionSummary>>();
  const counted = new Set<string>();
  for (const { id, target, key, sender, senderName } of reactions) {
    const bare = bareReaction(key);
    const once = JSON.stringify([target, bare, sender]);
    if (counted.has(once)) continue;
    counted.add(once);
    const keys = targets.get(target) ?? new Map<string, ReactionSummary>();
    const summary = keys.get(bare) ?? { key, count: 0, who: [] };
    summary.count += 1;
    summary.who.push(senderName);
    if (sender === myUserId) summary.mine = id;
    keys.set(bare, summary);
    targets.set(target, keys);
  }
  return new Map([...targets].map(([target, keys]) => [target, [...keys.values()]]));
};

/** A mention in the plain text of some clients: "[@ana:servidor](https://matrix.to/#/@ana:servidor)". */
const MENTION_LINK = /\[([^[\]\n]{1,200})\]\(https:\/\/matrix\.to\/#\/(?:@|%40)[^()\s]{1,500}\)/gi;

/** The text of a message, where only the label stays of a mention that was written as a link. */
export const messageBody = (content: Json): string => text(content.body).replace(MENTION_LINK, '$1');

/** Matrix's reply fallback, for clients that know no replies: the answered message as quoted lines before the reply. */
export const replyFallback = (senderId: string, quotedBody: string, replyBody: string): string => {
  const quoted = quotedBody.split('\n').slice(0, 3);
  const lines = quoted.map((line, index) => `> ${index === 0 ? `<${senderId}> ` : ''}${line}`);
  return [...lines, '', replyBody].join('\n');
};

export const stripReplyFallback = (body: string): string => {
  if (!body.startsWith('> ')) return body;
  const lines = body.split('\n');
  const reply = lines.findIndex((line) => !line.startsWith('>'));
  if (reply < 0) return '';
  return lines.slice(lines[reply] === '' ? reply + 1 : reply).join('\n');
};

const GROUP_MS = 300_000;

/** Whether a line goes under the name that the previous one shows. */
export const continuesGroup = (
  prev: Pick<ChatLine, 'sender' | 'ts'> | undefined,
  line: Pick<ChatLine, 'sender' | 'ts'>,
): boolean => prev?.sender === line.sender && line.ts >= prev.ts && line.ts - prev.ts < GROUP_MS;

export const displayNameOr = nickOf;

export const showsRoles = (kind: RoomEntry['kind']): boolean => kind !== 'dm';

/** Equal levels never allow acting on each other. */
export const canModerate = (myLevel: number, targetLevel: number, neededLevel: number): boolean =>
  myLevel >= neededLevel && myLevel > targetLevel;

/** Reads the account's choice; it is on until switched off. */
export const autoRejoinOn = (content: unknown): boolean => record(content).on !== false;

/** Whether to go back into a channel that somebody else took the user out of. */
export const shouldRejoin = ({
  membership,
  prev,
  by,
  me,
  channel,
  enabled,
}: {
  membership: string;
  prev?: string;
  by: string;
  me: string;
  channel: boolean;
  enabled: boolean;
}): boolean => channel && enabled && prev === 'join' && membership === 'leave' && by !== '' && by !== me;

/** How many messages wait for the user. Dormant, like the blinking below: no window's title shows it yet. */
export const attentionCount = (entries: readonly Pick<RoomEntry, 'notify' | 'highlight' | 'unread'>[]): number =>
  entries.reduce(
    (sum, { notify, highlight, unread }) => sum + { mute: 0, mentions: highlight, all: unread }[notify],
    0,
  );

/** Reads the device's choice; waiting messages blink until it is switched off. */
export const parseBlinkPref = (text?: string): boolean => text !== '0' && text !== 'false';

export const shouldBlink = (enabled: boolean, unread: number, focused: boolean): boolean =>
  enabled && unread > 0 && !focused;
