/*
 * Tests the rules of the sounds: how stored preferences are repaired, when an event may be heard,
 * which sound a membership or connection change makes, and which files are accepted. The tables of
 * cases start from one plain question or change and override a few fields, so each row shows the
 * effect of just those. Time is passed in as a value, which keeps the throttle cases exact.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { damaged, misfit } from '../community/damaged.testing';
import { DEFAULT_NOTIFY, DND_FOREVER } from './prefs';
import {
  customSoundError,
  DEFAULT_SOUNDS,
  type MemberChange,
  memberSoundEvent,
  type SoundQuestion,
  shouldPlaySound,
  soundPrefs,
  syncSoundStep,
  withoutCustomSound,
} from './sounds';

/**
 * Untidy on purpose: the name has spaces around it, and the type has capitals and a parameter, all
 * of which normalizing must remove.
 */
const custom = (id: number | string) => ({ mxc: `mxc://vorla/${id}`, name: ' Meu ', type: 'Audio/OGG; x=1', size: 5 });

it('completes whatever was stored', () => {
  expect(soundPrefs(null)).toEqual(DEFAULT_SOUNDS);
  // 49.5 rounds to 50, while 150 and -3 are clamped to 100 and 0. The volume '80' is a string, so
  // the usual 100 takes its place. `constructor` must not pass for a built-in sound, and an
  // address missing from `custom` falls back to the event's usual sound.
  const prefs = soundPrefs({
    volume: 49.5,
    events: {
      dm: { sound: 'mxc://vorla/a', volume: 150 },
      join: { on: true, sound: 'constructor', volume: '80' },
      poll: { sound: 'mxc://vorla/gone', volume: -3 },
    },
    custom: [custom('a'), { ...custom('a'), name: 'other' }, { mxc: 'https://a' }, null],
  });
  expect(prefs.custom).toEqual([{ mxc: 'mxc://vorla/a', name: 'Meu', type: 'audio/ogg', size: 5 }]);
  expect(prefs).toMatchObject({
    on: true,
    volume: 50,
    events: {
      dm: { on: true, sound: 'mxc://vorla/a', volume: 100 },
      join: { on: true, sound: 'bolha', volume: 100 },
      poll: { on: true, sound: 'moeda', volume: 0 },
    },
  });
  expect(withoutCustomSound(prefs, 'mxc://vorla/a')).toMatchObject({ events: { dm: { sound: 'plim' } }, custom: [] });
  expect(soundPrefs({ custom: Array.from({ length: 25 }, (_, i) => custom(i)) }).custom).toHaveLength(20);
});

it('reads preferences that a broken client stored', async () => {
  const stored = { ...DEFAULT_SOUNDS, custom: [custom(1), custom(2)] };
  await fc.assert(
    fc.property(damaged(stored), (prefs) => {
      // An empty string from `misfit` is the passing result.
      expect(misfit(soundPrefs(prefs), stored)).toBe('');
      // No event may be lost or added, however broken the input.
      expect(Object.keys(soundPrefs(prefs).events)).toHaveLength(20);
    }),
  );
});

const NOON = new Date(2026, 2, 3, 12);
const question: SoundQuestion = { event: 'dm', prefs: DEFAULT_SOUNDS, notify: DEFAULT_NOTIFY, now: NOON };
/**
 * A negative argument gives a time after `NOON`, as needed for the clock that was set back.
 */
const ago = (ms: number) => NOON.getTime() - ms;
/**
 * Switches `message` on explicitly, so that silence in the open room can come only from the room
 * being on screen.
 */
const loud = { ...DEFAULT_SOUNDS.events, message: { on: true, sound: 'clique', volume: 100 } };
const open = {
  event: 'message' as const,
  prefs: { ...DEFAULT_SOUNDS, events: loud },
  roomId: '!a',
  activeRoomId: '!a',
};

// The unchanged question plays `plim`. The throttle is tested at its edge: 1499 ms after the last
// sound is too soon, 1500 ms is not.
it.each<[string, Partial<SoundQuestion>, string | undefined]>([
  ['a message', {}, 'plim'],
  ['an event that is off', { event: 'join' }, undefined],
  ['an event that nobody knows', { event: 'novidade' as never }, undefined],
  ['no volume', { prefs: { ...DEFAULT_SOUNDS, volume: 0 } }, undefined],
  ['all off', { prefs: { ...DEFAULT_SOUNDS, on: false } }, undefined],
  ['do-not-disturb', { event: 'connect', notify: { ...DEFAULT_NOTIFY, dndUntil: DND_FOREVER } }, undefined],
  ['a poll where only mentions count', { event: 'poll', level: 'mentions' }, undefined],
  ['a kick where only mentions count', { event: 'kick', level: 'mentions' }, 'tambor'],
  ['a kick in a muted room', { event: 'kick', level: 'mute' }, undefined],
  ['a nudge from a muted room', { event: 'nudge', level: 'mute' }, 'trrim'],
  ['the open room in front', { ...open, focused: true }, undefined],
  ['the open room in the background', { ...open, focused: false }, 'clique'],
  ['the second of two', { lastPlayed: ago(1499) }, undefined],
  ['the next one', { lastPlayed: ago(1500) }, 'plim'],
  ['the next one, after the clock was set back', { lastPlayed: ago(-60_000) }, 'plim'],
  ['a mention in a group where only mentions count', { level: 'mentions', mention: true }, 'plim'],
])('%s', (_, change, sound) => {
  expect(shouldPlaySound({ ...question, ...change })?.sound).toBe(sound);
});

it('multiplies both volumes', () => {
  // The main volume of 70 times the event's 100, divided by 10,000, gives 0.7.
  expect(shouldPlaySound(question)).toEqual({ sound: 'plim', volume: 0.7 });
});

// The base case is Ana joining by herself. A reason counts as quitting only when `quit` is a whole
// word at its start, in any case, so `quitandeiro` is an ordinary leave.
it.each<[Partial<MemberChange>, string | null]>([
  [{}, 'join'],
  [{ prev: 'join' }, null],
  [{ membership: 'leave', prev: 'join' }, 'part'],
  [{ membership: 'leave', prev: 'join', reason: ' QUIT: até' }, 'quit'],
  [{ membership: 'leave', prev: 'join', reason: 'quitandeiro' }, 'part'],
  [{ membership: 'leave', prev: 'join', sender: 'op' }, null],
  [{ target: 'me', membership: 'leave', prev: 'join' }, 'kick'],
  [{ target: 'me', membership: 'leave', prev: 'invite' }, 'kick'],
  [{ target: 'me', membership: 'ban' }, 'ban'],
  [{ target: 'me', sender: 'me', membership: 'leave', prev: 'join' }, null],
])('membership %o sounds as %s', (change, expected) => {
  expect(memberSoundEvent({ membership: 'join', sender: 'ana', target: 'ana', me: 'me', ...change })).toBe(expected);
});

it('follows the connection', () => {
  // Null differs from false: the first `SYNCING` stays silent because only `PREPARED` can end the
  // null state, while after a loss `CATCHUP` is enough to sound `connect`. The repeated
  // `RECONNECTING` finds the connection already lost and says nothing.
  let connected: boolean | null = null;
  const states = ['SYNCING', 'PREPARED', 'SYNCING', 'RECONNECTING', 'RECONNECTING', 'CATCHUP', 'STOPPED'];
  const events = states.map((state) => {
    const step = syncSoundStep(connected, state);
    connected = step.connected;
    return step.event;
  });
  expect(events).toEqual([null, 'connect', null, 'disconnect', null, 'connect', null]);
});

// Limits are inclusive: 524,288 bytes and 6 seconds pass. The count is checked first, so the image
// sent with 20 sounds stored gets the message about the count and not the one about its type.
it.each([
  [{ type: 'AUDIO/MPEG; q=1', size: 524_288, seconds: 6 }, 19, null],
  [{ type: 'image/png', size: 1 }, 20, 'Você já tem 20 sons próprios. Tire um para enviar outro.'],
  [{ type: 'image/png', size: 1 }, 0, 'Use um arquivo de áudio: mp3, ogg, wav, webm, m4a ou aac.'],
  [{ type: 'audio/ogg', size: 0 }, 0, 'O arquivo está vazio.'],
  [{ type: 'audio/ogg', size: 524_289 }, 0, 'O som pode ter até 512 KB.'],
  [{ type: 'audio/ogg', size: 1, seconds: 6.01 }, 0, 'O som pode ter até 6 segundos.'],
])('checks the file %o', (file, count, expected) => {
  expect(customSoundError(file, count)).toBe(expected);
});
