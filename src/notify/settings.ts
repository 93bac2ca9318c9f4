// What the settings of notifications and sounds show, and how their controls step.
import { DAY_MINUTES } from '../base/calendar';
import { twoDigits } from '../base/dates';
import { DND_FOREVER, dndLabel, type NotifyPrefs } from './prefs';
import type { CustomSound, EventSound, SoundPrefs } from './sounds';
import { BUILTIN_SOUNDS, type SoundEvent } from './soundTables';

/**
 * The order decides: endless do-not-disturb first, then any label from `dndLabel`, and only then
 * whether every kind is off. Undefined means there is nothing to point out.
 */
export function notifySummary(prefs: NotifyPrefs, now = new Date()): string | undefined {
  if (prefs.dndUntil === DND_FOREVER) return 'Não perturbe';
  return dndLabel(prefs, now) || (Object.values(prefs.kinds).includes(true) ? undefined : 'Desligadas');
}

export const soundSummary = ({ on, volume }: SoundPrefs): string => (on ? `${volume}%` : 'Desligados');

/**
 * An address that is neither built in nor among the custom sounds reads as removed.
 */
export function soundName({ custom }: SoundPrefs, sound: string): string {
  // An empty sound counts as `none`.
  const builtin = BUILTIN_SOUNDS.find(({ id }) => id === (sound || 'none'));
  return builtin?.label ?? custom.find(({ mxc }) => mxc === sound)?.name ?? 'Som removido';
}

export const soundSize = ({ size }: Pick<CustomSound, 'size'>): string => `${Math.round(size / 1024)} KB`;

/**
 * Copies only the path down to the event, so `prefs` stays unchanged and fields missing from
 * `change` keep their values.
 */
export const withEventSound = (prefs: SoundPrefs, event: SoundEvent, change: Partial<EventSound>): SoundPrefs => ({
  ...prefs,
  events: { ...prefs.events, [event]: { ...prefs.events[event], ...change } },
});

/** To the next ten percent. */
export const stepPercent = (volume: number, way: 1 | -1): number =>
  Math.min(100, Math.max(0, (Math.round(volume / 10) + way) * 10));

/** To the next half hour, round the clock. */
export const stepTime = (minute: number, way: 1 | -1): number =>
  ((Math.round(minute / 30) + way) * 30 + DAY_MINUTES) % DAY_MINUTES;

/**
 * Takes minutes since midnight: 1410 gives 23:30.
 */
export const timeOfDay = (minute: number): string => `${twoDigits(Math.floor(minute / 60))}:${twoDigits(minute % 60)}`;
