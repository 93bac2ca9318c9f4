import { communitySettings } from '../../community/features';
import { channelSocialSettings } from '../../social/channelSocial';
import { members } from '../members';
import type { ChatLine, MemberEntry, RoomEntry } from '../records';

export const PREFIXO_SALA_EXTERNA = 'irc:';
export const REFUSED = 'Não disponível nesta rede.';

export const idSalaExterna = (network: string, name: string): string =>
  `${PREFIXO_SALA_EXTERNA}${network}:${name.toLowerCase()}`;

export const ehSalaExterna = (id: unknown): boolean => typeof id === 'string' && id.startsWith(PREFIXO_SALA_EXTERNA);

/** The network to name beside a partner's room: only where another one has a room of the same name. */
export function networkShown({ id, partner }: RoomEntry, rooms: readonly RoomEntry[]): string | undefined {
  const nameIn = (roomId: string) => roomId.replace(/^irc:[^:]+:/, '');
  const isSame = (other: RoomEntry) => !!other.partner && other.id !== id && nameIn(other.id) === nameIn(id);
  return partner && rooms.some(isSame) ? partner : undefined;
}

/** The rooms of partner networks, as the service that is connected to them holds them. */
export interface ExternalRooms {
  summaries(): RoomEntry[];
  timeline(id: string): ChatLine[];
  members(id: string): MemberEntry[];
  /** Why the user may not send this line now; empty when they may. */
  refusal?(text: string): Promise<string>;
  /** Sends a typed line; the answer is an error text, empty when all went well. */
  submit(id: string, text: string): string;
  resend?(id: string, lineId: string): Promise<void>;
  /** The device seems to have a network again: connections that were lost are tried now. */
  religaTodas?(): void;
  markRead(id: string): void;
  close(id: string): void;
  openDm?(personId: string): string | undefined | Promise<string | undefined>;
  subscribe(listener: () => void): () => void;
}

export const externalRoomsState = () => ({
  externas: null as ExternalRooms | null,
  offExternas: null as (() => void) | null,
});

export const externalRooms = members({
  setSalasExternas(rooms: ExternalRooms | null): void {
    this.offExternas?.();
    this.externas = rooms;
    this.offExternas = rooms?.subscribe(() => this.emit('timeline', 'state')) ?? null;
    this.emit();
  },

  /** The provider, for a room that is its own. */
  ext(roomId: string): ExternalRooms | null {
    return ehSalaExterna(roomId) ? this.externas : null;
  },
});

/** The same object for every call, because screens compare what they read by identity. */
const always = (value: unknown) => () => value;
const nothing = () => {};

/** Stubs: what the session's members answer for a room of a partner network, in the place of the Matrix client. */
const ANSWERS: [value: (...args: string[]) => unknown, names: string][] = [
  [nothing, 'roomHideOffline mutedUntil announceCall cancelCall declineCall'],
  [
    always(false),
    'hidesOffline liveChannel isEncrypted canRemove rulesPending canEditChannel autoRole canSetTv canSetRadio canSetProgramacao canPin canScheduleEvents canPostForum canStartVoice isChannelStaff',
  ],
  [always(0), 'nudgeWait clearedAt slowWait shownPower levelIn minAge'],
  [always([]), 'roles bannedUsers topicLines pinnedIds programacao installedApps'],
  [always(null), 'colorBlocked tvSource radioSource resolveUser'],
  [always('all'), 'notifyLevel'],
  [always({}), 'modesState'],
  [always({ ok: false, reason: REFUSED }), 'nudgeCheck callCheck'],
  [
    always({
      m: false,
      t: false,
      i: false,
      c: false,
      M: false,
      C: false,
      V: false,
      N: false,
      k: false,
      limit: 0,
      slow: 0,
    }),
    'modeFlags',
  ],
  [
    always({ items: [], version: 0, welcome: '', showOnJoin: false, welcomeMode: 'card', welcomeMessages: [] }),
    'channelRules',
  ],
  [always({ kick: false, ban: false, mute: false }), 'rights'],
  [always(channelSocialSettings({})), 'channelSocial'],
  [always(communitySettings({}, false)), 'community'],
  [always({ registered: true, expireDays: null, system: false }), 'expiryInfo'],
  [(_room, userId = '') => userId.split(':').at(-1), 'memberName'],
  [always(nothing), 'watchApps onChannelPost'],
  [async () => false, 'isListed'],
  [async () => '', 'modes'],
  [async () => [], 'pinnedLines scheduledMessages forum communityEvents'],
  [async () => null, 'rulesGate channelEventItem cardRound fetchLine'],
  [async () => ({ upcoming: [], past: [] }), 'channelEvents channelEventsRsvp'],
  [
    async () => {
      throw new Error(REFUSED);
    },
    'returnTo setRoomHideOffline setLiveChannel nudge setFavorite setNotify setRole whois clear setModes greet reply editMessage removeMessage react setChannelPhoto setChannelCover setRulesOnJoin acceptRulesAndJoin joinWithRules setRules setWelcome acceptRules setChannelLocale enableEncryption sendFile sendVoice setAutoRole setMinAge setTvSource setRadioSource setProgramacao setPinned scheduleMessage setChannelApp forumPost forumReply forumResolve uploadAttachment createChannelEvent sendAppCard answerCard sendPoll votePoll endPoll rsvpEvent setChannelSocial removeCommunity setCommunity showInfo findPerson kick ban invite unban setMuted acceptContact refuseContact joinRoomId setTopic sendLocation sendContact forward saveChannelAlias removeChannelAlias writeRules writeState changeState setRoomData sendText upload toggleSaveMessage askBack',
  ],
];

/** Wraps the session's members so that rooms of partner networks never reach the Matrix client. */
export function protegeSalasExternas(prototype: object): void {
  const target = prototype as Record<string, (...args: unknown[]) => unknown>;
  for (const [answer, names] of ANSWERS) {
    for (const name of names.split(' ')) {
      const member = target[name];
      if (!member) throw new Error(`ChatSession.${name} não existe`);
      target[name] = function (this: unknown, ...args: unknown[]) {
        return ehSalaExterna(args[0]) ? answer(...(args as string[])) : member.apply(this, args);
      };
    }
  }
}
