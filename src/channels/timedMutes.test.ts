/*
 * Checks mutes kept in a room's power levels, where a muted member sits one below the talk level
 * and a separate map holds the end times. The cases mute, lift and move the talk level on plain
 * objects, with times passed in as numbers, so none depends on the clock.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { keepMuted, liftExpired, MUTED_UNTIL_KEY, mutedUntilOf, untilText, withMuted } from './timedMutes';

const levels = { users_default: 0, users: { '@op': 50, '@ana': 10 }, events: { x: 1 } };

// An end of 0 stores none and drops the earlier 99, and the emptied map goes with it. Giving the
// voice back removes the member's entry; the former level 10 is not restored.
it('mutes below the talk level, until a time or for good', () => {
  const timed = withMuted(levels, '@ana', 10, true, 99);
  expect(timed).toEqual({ ...levels, users: { '@op': 50, '@ana': 9 }, [MUTED_UNTIL_KEY]: { '@ana': 99 } });
  expect(mutedUntilOf(timed, '@ana')).toBe(99);
  expect(withMuted(timed, '@ana', 0, true, 0)).toEqual({ ...levels, users: { '@op': 50, '@ana': -1 } });
  expect(withMuted(timed, '@ana', 10, false)).toEqual({ ...levels, users: { '@op': 50 } });
});

it('lifts what has ended and leaves roles given meanwhile', () => {
  const content = {
    users: { '@now': -1, '@later': -1, '@broken': -1, '@op': 50 },
    [MUTED_UNTIL_KEY]: { '@now': 100, '@later': 101, '@broken': 'x', '@op': 1 },
  };
  expect(liftExpired(content, 0, 100)).toEqual({
    users: { '@later': -1, '@op': 50 },
    [MUTED_UNTIL_KEY]: { '@later': 101 },
  });
  expect(liftExpired(content, 0, 0)).toEqual({
    ...content,
    users: { '@now': -1, '@later': -1, '@op': 50 },
    [MUTED_UNTIL_KEY]: { '@now': 100, '@later': 101, '@op': 1 },
  });
  expect(liftExpired(levels, 0, 100)).toBeNull();
});

// With a talk level of 10 the mute is 9. Levels 9 and 0 are both below 10, so the entry goes and
// the default applies; 10 stays.
it('brings no role back that somebody lost while muted, and keeps one given meanwhile', () => {
  const muted = withMuted({ events_default: 10, users: { '@op': 50 } }, '@op', 10, true, 9);
  const levelAfter = (level: number) => liftExpired({ ...muted, users: { '@op': level } }, 10, 9)?.users;
  expect([9, 0, 10].map(levelAfter)).toEqual([{}, {}, { '@op': 10 }]);
});

it('keeps people muted when the talk level moves', () => {
  const moderated = withMuted({ events_default: 10, users: { '@op': 50, '@free': 0 } }, '@ana', 10, true);
  expect(keepMuted(moderated, { ...moderated, events_default: 0 }).users).toEqual({
    '@op': 50,
    '@free': 0,
    '@ana': -1,
  });
});

it('reads any power levels', async () => {
  const content = fc.record({ users: fc.anything(), [MUTED_UNTIL_KEY]: fc.anything() });
  await fc.assert(
    fc.property(content, (levels) => {
      expect(mutedUntilOf(withMuted(levels, '@ana', 0, true, 9), '@ana')).toBe(9);
      // Lifting twice at the same time must find nothing the second time; null from the first
      // means that the levels stay as they were.
      expect(liftExpired(liftExpired(levels, 0, 9) ?? levels, 0, 9)).toBeNull();
      mutedUntilOf(levels, 'a');
    }),
  );
});

it('shows the day of an end that is not today', () => {
  // Months count from 0, so 2 is March.
  const now = new Date(2026, 2, 4, 8).getTime();
  expect(untilText(new Date(2026, 2, 4, 9, 7).getTime(), now)).toBe('até 09:07');
  expect(untilText(new Date(2026, 2, 5).getTime(), now)).toBe('até 05/03 00:00');
});
