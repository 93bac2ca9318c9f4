import { isRecord, record, text, texts } from '../base/json';
import type { NotifyLevel } from '../session/records';
import { type NotifyPrefs, notifyPrefs } from './prefs';

export const SHOWN_MAX = 400;

/** A snapshot that the running app saves for handling pushes while it is closed. */
export interface NotifyMirror {
  me: string;
  names: string[];
  /** Direct conversations and groups. */
  dm: string[];
  /** The name of each room. */
  rooms: Record<string, string>;
  /** Notify levels of the rooms that don't notify of everything. */
  levels: Record<string, NotifyLevel>;
  encrypted: string[];
  /** Blocked people. The homeserver holds back pushes from them, but not what a bridge relays from partner networks. */
  blocked: string[];
  prefs: NotifyPrefs | null;
  /** Inbox keys of what was announced, oldest first, to deduplicate notifications. */
  shown: string[];
  /** When each event's alarm goes off, by inbox key. */
  alarms: Record<string, number>;
  pusher?: { appId: string; pushkey: string };
}

const tableOf = <T>(stored: unknown, fits: (value: unknown) => boolean) =>
  Object.fromEntries(Object.entries(record(stored)).filter(([, value]) => fits(value))) as Record<string, T>;

/** Normalizes the stored mirror, whatever it holds. */
export function notifyMirror(stored: unknown): NotifyMirror {
  const mirror = record(stored);
  const { appId, pushkey } = record(mirror.pusher);
  return {
    me: text(mirror.me),
    names: texts(mirror.names),
    dm: texts(mirror.dm),
    rooms: tableOf(mirror.rooms, (name) => typeof name === 'string'),
    levels: tableOf(mirror.levels, (level) => level === 'mentions' || level === 'mute'),
    encrypted: texts(mirror.encrypted),
    blocked: texts(mirror.blocked),
    prefs: isRecord(mirror.prefs) ? notifyPrefs(mirror.prefs) : null,
    shown: texts(mirror.shown).slice(-SHOWN_MAX),
    alarms: tableOf(mirror.alarms, Number.isFinite),
    ...(text(pushkey) && { pusher: { appId: text(appId), pushkey: text(pushkey) } }),
  };
}
