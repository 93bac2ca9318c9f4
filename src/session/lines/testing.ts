/*
 * Fixtures for tests of the line rules: events with ready defaults, a channel as one user sees it,
 * and a conversation built on that channel. The answers are fixed, so a test needs to change only
 * the fields that it is about.
 */
import { lineWithContents } from './decorations';
import type { Conversation } from './foldTimeline';
import type { LineEvent } from './lineEvent';
import type { LineRoom } from './lineRoom';

/**
 * Months count from 0 here, so 2 is March.
 */
export const NOW = Date.UTC(2026, 2, 3, 12);

/** A fixture: an event of bia in #sala, as the Matrix client would give it. */
export const event = (type: string, content: unknown = {}, more: Partial<LineEvent> = {}): LineEvent => ({
  id: '$1',
  type,
  sender: '@bia:vorla',
  senderName: '',
  ts: NOW,
  content: content as LineEvent['content'],
  before: {},
  redacted: false,
  status: 'sent',
  ...more,
});

export const message = (body: string, more?: Partial<LineEvent>, content?: object): LineEvent =>
  event('m.room.message', { msgtype: 'm.text', body, ...content }, more);

/** A fixture: #sala as ana sees it. */
export const sala: LineRoom = {
  me: '@ana:vorla',
  nick: (userId, fallback) => fallback || userId.slice(1).split(':')[0]!,
  level: (userId) => (userId === '@bia:vorla' ? 50 : 0),
  channel: () => '#sala',
  isDirect: () => false,
  isEncrypted: () => false,
  createdAt: () => NOW - 3_600_000,
  showsForum: () => true,
  isBot: (userId) => userId === '@bot:vorla',
  isAppBot: (userId) => userId === '@app:vorla',
  isInvisible: (userId) => /^@(chanserv|vorlabridge):/.test(userId),
  hasBlocked: (personId) => ['irc:outra:chato', '@chato:vorla'].includes(personId),
  partner: () => 'bia',
  event: () => undefined,
  place: () => 'outra conversa',
  startText: () => 'hoje 20h',
};

/** A fixture: the same channel, with all its history. */
export const conversation: Conversation = {
  ...sala,
  // Uses `sala` and not this object, whose `channel` and `isDirect` are plain values where a
  // `LineRoom` has functions.
  lineOf: (one) => lineWithContents(one, sala),
  fullName: sala.nick,
  start: 0,
  channel: '#sala',
  topic: 'gatos',
  isDirect: false,
  founders: new Set(),
  autoRole: false,
  gaps: [],
  isLive: false,
  localStart: 0,
  mayEndPolls: () => false,
  choices: new Map(),
  now: NOW,
  hasLeft: () => false,
};
