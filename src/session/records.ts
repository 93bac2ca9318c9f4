import type { ApprovalRequest } from '../channels/approval';
import type { BotCard } from '../community/botCards';
import type { ChannelEvent } from '../community/events';
import type { GameCard } from '../community/gameCards';
import type { PollTally } from '../community/polls';
import type { ExternalUser } from '../irc/channelLinks';
import type { ReactionSummary } from '../text/conversation';
import type { ModeChange } from '../text/modeTable';

/** The saved sign-in. */
export interface Credentials {
  baseUrl: string;
  userId: string;
  accessToken: string;
  deviceId: string;
}

export type PresenceState = 'online' | 'unavailable' | 'busy' | 'offline';

export type NotifyLevel = 'all' | 'mentions' | 'mute';

/** The Matrix record of an encrypted attachment, version "v2". */
export interface EncryptedFile {
  url: string;
  key: { kty: string; key_ops: string[]; alg: string; k: string; ext: boolean };
  iv: string;
  hashes: { sha256: string };
  v: string;
}

export interface LineMedia {
  url: string;
  /** Milliseconds; 0 when it has none. */
  duration: number;
  mimetype: string;
  name?: string;
  size?: number;
  w?: number;
  h?: number;
  waveform?: number[];
  file?: EncryptedFile;
}

export interface SharedLocation {
  lat: number;
  lon: number;
  /** Metres. */
  accuracy?: number;
  label: string;
}

export interface SharedContact {
  userId: string;
  name: string;
  /** How the person describes themselves. */
  vorla?: string;
}

/** What a line about the forum points at. */
export type ForumNotice =
  | { kind: 'post'; postId: string; title: string; body: string }
  | {
      kind: 'reply';
      postId: string;
      title: string;
      replyId: string;
      body: string;
      to?: { id: string; senderName: string; body: string; isReply: boolean };
    };

export type LineKind =
  'text' | 'emote' | 'notice' | 'image' | 'file' | 'audio' | 'service' | 'mode' | 'join' | 'leave' | 'topic' | 'call';

/** One display line of a conversation. A flag of type `true` is absent when it does not hold. */
export interface ChatLine {
  /** The event id ("$…"), the id of a local echo ("~…"), or of a line the app made ("local:", "offline:", "clear:", "…:modo"). */
  id: string;
  /** The user id that the line stands under: on membership lines whose membership changed, on bridged ones "irc:network:nick". */
  sender: string;
  senderName: string;
  /** Milliseconds since the epoch, by the server's clock except on local lines and those of partner networks. */
  ts: number;
  kind: LineKind;
  /** Message bodies keep their format codes and rich-text marks. */
  body: string;
  pending: boolean;
  failed: boolean;
  mention: boolean;
  undecryptable?: true;
  removed?: true;
  media?: LineMedia;
  forwarded?: true;
  forwardedFrom?: { place: string; author: string };
  /** What kind of machine wrote it: "integração", "agente", "Rede parceira" or "bot". */
  bot?: string;
  /** A bot's copy in place of a removed message, under the name of its author. */
  censored?: true;
  approval?: ApprovalRequest;
  externo?: ExternalUser;
  question?: true;
  clip?: true;
  forum?: ForumNotice;
  settings?: true;
  modeChanges?: ModeChange[];
  /** The role letter that somebody holds when joining. */
  joinMode?: string;
  /** Whom a moderation line concerns. */
  subject?: { id: string; name: string };
  nudge?: true;
  /** On call lines: video or voice. */
  video?: boolean;
  edited?: true;
  replyTo?: { id: string; senderName: string; body: string };
  reactions?: ReactionSummary[];
  poll?: PollTally;
  location?: SharedLocation;
  contact?: SharedContact;
  gameCard?: GameCard;
  cardChoice?: string;
  event?: ChannelEvent & { going: { id: string; name: string }[]; mine: boolean };
  card?: BotCard;
  encryptedRoom?: true;
}

/** A line that mentions the user, with its room. */
export interface Mention {
  roomId: string;
  roomName: string;
  kind: RoomEntry['kind'];
  line: ChatLine;
}

/** Why the user is out of a room that stays listed. */
export interface LeftInfo {
  by: string;
  banned: boolean;
  reason?: string;
  ts: number;
  unbanned?: true;
  canReturn: boolean;
}

/** One conversation of the lists. */
export interface RoomEntry {
  /** The Matrix room id, or "irc:network:name". */
  id: string;
  kind: 'dm' | 'channel' | 'group';
  name: string;
  /** "#name:server", empty when the room has none. */
  alias: string;
  topic: string;
  unread: number;
  highlight: number;
  lastBody: string;
  lastSender: string;
  lastSenderId: string;
  lastTs: number;
  /** Joined members. */
  joined: number;
  encrypted: boolean;
  system: boolean;
  registered: boolean;
  favorite: boolean;
  notify: NotifyLevel;
  /** The network staff closed the channel. */
  block?: { reason: string; until?: number };
  /** Modes that the network staff locked. */
  locked: Record<string, unknown>;
  minAge: number;
  avatar?: string;
  cover?: string;
  timezone?: string;
  language?: string;
  dmUserId?: string;
  live: boolean;
  left?: LeftInfo;
  dmPending?: true;
  dmRefused?: true;
  /** The partner network's name, on its rooms only. */
  partner?: string;
}

/** A joined member of a room. */
export interface MemberEntry {
  id: string;
  name: string;
  presence: PresenceState;
  power: number;
  typing: boolean;
  muted: boolean;
  /** Apps that the person is connected with, when the product API knows any. */
  apps?: string[];
}

/** The power levels that gate actions in a room. */
export interface RoomLevels {
  kick: number;
  ban: number;
  /** To change roles, +m, +t and mutes. */
  powers: number;
  /** To change the channel record or the modes. */
  state: number;
  talk: number;
}
