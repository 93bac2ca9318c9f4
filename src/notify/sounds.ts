import { list, number, own, record, text } from '../base/json';
import { cut } from '../base/strings';
import { mediaType } from '../media/mediaType';
import type { NotifyLevel } from '../session/records';
import { inDnd, NOTIFY_KINDS, type NotifyPrefs } from './prefs';
import {
  BUILTIN_SOUNDS,
  type BuiltinSound,
  SOUND_EVENTS,
  type SoundEvent,
  USUAL_SOUNDS,
  USUALLY_SILENT,
} from './soundTables';

/** The account data that holds `SoundPrefs`. */
export const SOUNDS_EVENT = 'app.vorla.sounds';

export interface CustomSound {
  /** Its media address on the homeserver. */
  mxc: string;
  name: string;
  type: string;
  size: number;
}

export interface EventSound {
  on: boolean;
  /** A built-in sound, or the address of a custom one. */
  sound: string;
  volume: number;
}

/** Volumes are percents. */
export interface SoundPrefs {
  on: boolean;
  volume: number;
  events: Record<SoundEvent, EventSound>;
  custom: CustomSound[];
}

/** An event that may play a sound. */
export interface SoundCue {
  event: SoundEvent;
  roomId?: string;
  /** A message that mentions the user, also in a direct conversation. */
  mention?: boolean;
  ts: number;
}

export const CUSTOM_SOUND_MAX_COUNT = 20;
export const CUSTOM_SOUND_MAX_BYTES = 512 * 1024;
export const CUSTOM_SOUND_MAX_SECONDS = 6;
export const CUSTOM_SOUND_TYPES = [
  'audio/mpeg',
  'audio/ogg',
  'audio/wav',
  'audio/x-wav',
  'audio/webm',
  'audio/mp4',
  'audio/x-m4a',
  'audio/aac',
  'audio/mp3',
];

const UNNAMED = 'Som próprio';
const USUAL_VOLUME = 70;

const soundOf = (event: SoundEvent): EventSound => ({
  on: !USUALLY_SILENT.includes(event),
  sound: USUAL_SOUNDS[event],
  volume: 100,
});

export const eachEvent = (soundFor: (event: SoundEvent) => EventSound): SoundPrefs['events'] =>
  Object.fromEntries(SOUND_EVENTS.map(({ k }) => [k, soundFor(k)])) as SoundPrefs['events'];

export const DEFAULT_SOUNDS: SoundPrefs = { on: true, volume: USUAL_VOLUME, events: eachEvent(soundOf), custom: [] };

const BUILTIN = new Set<unknown>(BUILTIN_SOUNDS.map(({ id }) => id));

export const isBuiltinSound = (value: unknown): value is BuiltinSound => BUILTIN.has(value);

function customSounds(entries: unknown): CustomSound[] {
  const sounds = new Map<string, CustomSound>();
  for (const { mxc, name, type, size } of list(entries).map(record)) {
    const address = text(mxc);
    if (sounds.size === CUSTOM_SOUND_MAX_COUNT || !address.startsWith('mxc://') || sounds.has(address)) continue;
    sounds.set(address, {
      mxc: address,
      name: cut(text(name).trim(), 60) || UNNAMED,
      type: mediaType(type),
      size: Math.max(0, number(size)),
    });
  }
  return [...sounds.values()];
}

const volumeOf = (value: unknown, usual: number): number =>
  Math.min(Math.max(Math.round(number(value, usual)), 0), 100);

/** Normalizes the stored preferences, whatever they hold. */
export function soundPrefs(stored: unknown): SoundPrefs {
  const prefs = record(stored);
  const events = record(prefs.events);
  const custom = customSounds(prefs.custom);
  const isKnown = (sound: unknown): sound is string => isBuiltinSound(sound) || custom.some(({ mxc }) => mxc === sound);
  return {
    on: prefs.on !== false,
    volume: volumeOf(prefs.volume, USUAL_VOLUME),
    events: eachEvent((event) => {
      const usual = soundOf(event);
      const { on, sound, volume } = record(events[event]);
      return {
        on: typeof on === 'boolean' ? on : usual.on,
        sound: isKnown(sound) ? sound : usual.sound,
        volume: volumeOf(volume, usual.volume),
      };
    }),
    custom,
  };
}

/** Events that used the sound get their usual one back. */
export const withoutCustomSound = (prefs: SoundPrefs, mxc: string): SoundPrefs => ({
  ...prefs,
  events: eachEvent((event) => {
    const current = prefs.events[event];
    return current.sound === mxc ? { ...current, sound: USUAL_SOUNDS[event] } : current;
  }),
  custom: prefs.custom.filter((sound) => sound.mxc !== mxc),
});

/** Throttle: least time between two sounds of one event. Longer for joins and leaves, because crowds come in waves. */
export const SOUND_MIN_GAP_MS = 1500;
export const SOUND_CROWD_GAP_MS = 4000;

const CROWD: SoundEvent[] = ['join', 'part', 'quit'];

export const soundGap = (event: SoundEvent): number => (CROWD.includes(event) ? SOUND_CROWD_GAP_MS : SOUND_MIN_GAP_MS);

const ROOM_BOUND = new Set<SoundEvent>(SOUND_EVENTS.filter(({ roomBound }) => roomBound).map(({ k }) => k));

/** What still sounds in a room whose level is "mentions". */
const PERSONAL: SoundEvent[] = ['mention', 'kick', 'ban'];

export interface SoundQuestion extends Omit<SoundCue, 'ts'> {
  prefs: SoundPrefs;
  notify: NotifyPrefs;
  now: Date;
  /** The room's notify level. */
  level?: NotifyLevel;
  /** The app is in front, with this room open. */
  focused?: boolean;
  activeRoomId?: string;
  /** When this event last sounded, in any room. */
  lastPlayed?: number;
}

/** The sound to play and how loud (up to 1), or null for silence. */
export function shouldPlaySound(question: SoundQuestion): { sound: string; volume: number } | null {
  const { event, mention, prefs, notify, now, level, focused, activeRoomId, roomId, lastPlayed } = question;
  const settings = own(prefs.events, event);
  if (!settings) return null;
  const { on, sound, volume } = settings;
  const loudness = (prefs.volume * volume) / 10_000;
  const silentRoom = level === 'mute' || (level === 'mentions' && !mention && !PERSONAL.includes(event));
  const onScreen = event === 'message' && focused && roomId && roomId === activeRoomId;
  // `Math.abs`, because after the clock was set back the last sound lies in the future.
  const tooSoon = lastPlayed !== undefined && Math.abs(now.getTime() - lastPlayed) < soundGap(event);
  const silent =
    !prefs.on || !on || !sound || sound === 'none' || inDnd(notify, now) || (ROOM_BOUND.has(event) && silentRoom);
  return silent || onScreen || tooSoon || loudness <= 0 ? null : { sound, volume: loudness };
}

/** Each kind of notification has a sound event of its own name. */
export const inboxSoundEvent = (kind: unknown): SoundEvent | undefined => NOTIFY_KINDS.find(({ k }) => k === kind)?.k;

/** IRC clients leave with "Quit: …". */
export const isQuitReason = (reason = ''): boolean => /^quit\b/i.test(reason.trim());

export interface MemberChange {
  membership: string;
  prev?: string;
  sender: string;
  /** Whose membership changes. */
  target: string;
  me: string;
  reason?: string;
}

export function memberSoundEvent(change: MemberChange): 'join' | 'part' | 'quit' | 'kick' | 'ban' | null {
  const { membership, prev, sender, target, me, reason } = change;
  if (sender === me) return null;
  if (target === me) {
    if (membership === 'ban') return 'ban';
    return membership === 'leave' && (prev === 'join' || prev === 'invite') ? 'kick' : null;
  }
  if (sender !== target) return null;
  if (membership === 'join') return prev === 'join' ? null : 'join';
  if (membership !== 'leave' || prev !== 'join') return null;
  return isQuitReason(reason) ? 'quit' : 'part';
}

/** State machine of the connection's sounds. `connected` is null until the first full sync. */
export function syncSoundStep(
  connected: boolean | null,
  state: string,
): { connected: boolean | null; event: 'connect' | 'disconnect' | null } {
  const lost = state === 'RECONNECTING' || state === 'ERROR';
  const back = state === 'PREPARED' || (connected === false && (state === 'SYNCING' || state === 'CATCHUP'));
  if (connected && lost) return { connected: false, event: 'disconnect' };
  if (!connected && back) return { connected: true, event: 'connect' };
  return { connected, event: null };
}

/** Why a file can't become one more custom sound, or null. */
export function customSoundError(file: { type: string; size: number; seconds?: number }, count: number): string | null {
  if (count >= CUSTOM_SOUND_MAX_COUNT) return 'Você já tem 20 sons próprios. Tire um para enviar outro.';
  if (!CUSTOM_SOUND_TYPES.includes(mediaType(file.type))) {
    return 'Use um arquivo de áudio: mp3, ogg, wav, webm, m4a ou aac.';
  }
  if (!(file.size > 0)) return 'O arquivo está vazio.';
  if (file.size > CUSTOM_SOUND_MAX_BYTES) return 'O som pode ter até 512 KB.';
  return file.seconds !== undefined && file.seconds > CUSTOM_SOUND_MAX_SECONDS
    ? 'O som pode ter até 6 segundos.'
    : null;
}

export const CALL_TONES = { ring: 'toque-chamada', ringback: 'chamando', hold: 'espera' } as const;

const CALL_LOOPS = new Map<string, number>([
  [CALL_TONES.ring, 3000],
  [CALL_TONES.ringback, 3000],
  [CALL_TONES.hold, 8000],
]);

/** How often a call tone repeats; 0 for sounds that play once. */
export const callLoopMs = (id: string): number => CALL_LOOPS.get(id) ?? 0;
