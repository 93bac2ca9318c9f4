import { isRecord, record, text, texts } from '../base/json';
import type { NotifyLevel } from '../session/records';
import { type NotifyPrefs, notifyPrefs } from './prefs';

export const SHOWN_MAX = 400;

/** What the running app leaves behind for the pushes that come while it is closed. */
export interface NotifyMirror {
  me: string;
  names: string[];
  /** Direct conversations and groups. */
  dm: string[];
  /** The name of each room. */
  rooms: Record<string, string>;
  /** Of the rooms that don't notify of everything. */
  levels: Record<string, NotifyLevel>;
  /** Until when rooms are muted that have another level afterwards. */
  mutes: Record<string, number>;
  encrypted: string[];
  /** The homeserver holds back its own blocked accounts, but not what the bridge says for people of partner networks. */
  blocked: string[];
  prefs: NotifyPrefs | null;
  /** Keys of what was announced, oldest first. */
  shown: string[];
  /** When the alarm of each key goes off. */
  alarms: Record<string, number>;
  pusher?: { appId: string; pushkey: string };
}

const tableOf = <T>(stored: unknown, fits: (value: unknown) => boolean) =>
  Object.fromEntries(Object.entries(record(stored)).filter(([, value]) => fits(value))) as Record<string, T>;

/** The stored mirror, whole, whatever was stored. */
export function notifyMirror(stored: unknown): NotifyMirror {
  const mirror = record(stored);
  const { appId, pushkey } = record(mirror.pusher);
  return {
    me: text(mirror.me),
    names: texts(mirror.names),
    dm: texts(mirror.dm),
    rooms: tableOf(mirror.rooms, (name) => typeof name === 'string'),
    levels: tableOf(mirror.levels, (level) => level === 'mentions' || level === 'mute'),
    mutes: tableOf(mirror.mutes, Number.isFinite),
    encrypted: texts(mirror.encrypted),
    blocked: texts(mirror.blocked),
    prefs: isRecord(mirror.prefs) ? notifyPrefs(mirror.prefs) : null,
    shown: texts(mirror.shown).slice(-SHOWN_MAX),
    alarms: tableOf(mirror.alarms, Number.isFinite),
    ...(text(pushkey) && { pusher: { appId: text(appId), pushkey: text(pushkey) } }),
  };
}
