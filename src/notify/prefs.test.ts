/*
 * Tests the notification preferences: how stored data is completed, when quiet hours and
 * do-not-disturb apply, and which events notify. Times are built from a fixed local date, so the
 * expected labels don't depend on the day or time zone of the run. Preferences start from the
 * defaults, with single fields replaced.
 */
import { expect, it } from 'vitest';
import {
  DEFAULT_NOTIFY,
  DND_FOREVER,
  dndLabel,
  dndOptions,
  inDnd,
  inQuietHours,
  type NotifyPrefs,
  type NotifyQuestion,
  notifyPrefs,
  shouldNotify,
} from './prefs';

const at = (hour: number, minute = 0) => new Date(2026, 2, 3, hour, minute);
const withPrefs = (change: Partial<NotifyPrefs>): NotifyPrefs => ({ ...DEFAULT_NOTIFY, ...change });

it('completes whatever was stored', () => {
  expect(notifyPrefs(null)).toEqual(DEFAULT_NOTIFY);
  // Each bad value falls back alone: 'yes' is no boolean, -5 is neither a time nor DND_FOREVER,
  // 1440 is one past the last minute of a day and 30.5 is no integer. The unknown kind is dropped.
  const stored = {
    kinds: { message: 'yes', dm: false, other: true },
    preview: 'name',
    dndUntil: -5,
    quiet: { on: true, from: 1440, to: 30.5 },
  };
  expect(notifyPrefs(stored)).toEqual({
    ...DEFAULT_NOTIFY,
    kinds: { ...DEFAULT_NOTIFY.kinds, dm: false },
    preview: 'name',
    quiet: { on: true, from: 1320, to: 420 },
  });
  expect(notifyPrefs({ dndUntil: DND_FOREVER }).dndUntil).toBe(DND_FOREVER);
});

// The first range crosses midnight, so it holds from 22:00 or before 7:00. Equal ends make an
// empty range, not a whole day.
it.each([
  [22, 7, [22, 23, 0, 6], [7, 12, 21]],
  [13, 14, [13], [12, 14, 0]],
  [9, 9, [], [8, 9, 10]],
])('quiet from %d to %d', (from, to, quiet, loud) => {
  const isQuiet = (hour: number) => inQuietHours({ on: true, from: from * 60, to: to * 60 }, hour * 60);
  expect([quiet.every(isQuiet), loud.some(isQuiet)]).toEqual([true, false]);
});

it('do-not-disturb ends on time and says until when', () => {
  // `choice` is the index in dndOptions, so reordering those options breaks these expectations.
  const until = (now: Date, choice: number) => withPrefs({ dndUntil: dndOptions(now)[choice]!.until });
  expect(inDnd(until(at(9), 0), at(9, 59))).toBe(true);
  // The end itself is already outside: one hour from 9:00 is over at 10:00 sharp.
  expect(inDnd(until(at(9), 0), at(10))).toBe(false);
  expect(dndLabel(until(at(9), 1), at(9))).toBe('Não perturbe até 17:00');
  expect(dndLabel(until(at(23), 1), at(23))).toBe('Não perturbe até amanhã às 07:00');
  // Even at 3:00 the third option means 8:00 of the next calendar day, not of the same morning.
  expect(dndLabel(until(at(3), 2), at(3))).toBe('Não perturbe até amanhã às 08:00');
  expect(dndLabel(until(at(9), 3), at(9))).toBe('Não perturbe até você desligar');
  expect(dndLabel(withPrefs({ quiet: { on: true, from: 0, to: 60 } }), at(0, 30))).toBe('Horário de silêncio');
  expect(dndLabel(DEFAULT_NOTIFY, at(9))).toBe('');
});

// The base case is a direct message at noon under the default preferences. 'message' fails because
// that kind is off by default, and 'friend' passes in a muted room because room levels don't apply
// to it.
it.each<[Partial<NotifyQuestion>, boolean]>([
  [{}, true],
  [{ mine: true }, false],
  [{ prefs: withPrefs({ dndUntil: DND_FOREVER }) }, false],
  [{ kind: 'message' }, false],
  [{ level: 'mentions' }, false],
  [{ level: 'mentions', kind: 'mention' }, true],
  [{ level: 'mentions', mention: true }, true],
  [{ level: 'mute', kind: 'mention' }, false],
  [{ level: 'mute', kind: 'friend' }, true],
  [{ focused: true, activeRoomId: '!a', roomId: '!a' }, false],
  [{ focused: true, activeRoomId: '!a', roomId: '!a', kind: 'app' }, false],
  [{ focused: true, activeRoomId: '!b', roomId: '!a' }, true],
  [{ focused: false, activeRoomId: '!a', roomId: '!a' }, true],
  [{ focused: true }, true],
])('tells of a direct message with %o: %s', (change, expected) => {
  expect(shouldNotify({ kind: 'dm', prefs: DEFAULT_NOTIFY, now: at(12), ...change })).toBe(expected);
});
