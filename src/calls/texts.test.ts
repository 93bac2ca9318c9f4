/*
 * Pins the words, sounds and numbers that the call screens show, by running pure functions on
 * small hand-made inputs. A call state is built by laying a few changed fields over a connected
 * blank call, so each case names just what matters to it. The clock is passed in as a number where
 * one is needed, which keeps the results independent of when the tests run. The cases share
 * constants but change none of them, so they can run in any order.
 */
import { expect, it } from 'vitest';
import { BLANK_CALL, type CallState, type CallTile, callDuration, gridColumns } from './callState';
import { activeDeviceId, mediaDeviceName, nextDevice, stepVolume } from './devices';
import { thumbsShown } from './layout';
import { DEFAULT_PREFS, normalizePrefs } from './prefs';
import { pttKeyAllowed, pttKeyLabel, pttKeyMatches } from './pttKeys';
import { callButtons, callChatLine, callNotice, callStatusText, declinedText, isCallEffect } from './texts';
import { callLoopSound } from './tones';

/**
 * The changes are spread last, so a row can replace the status too. The default has to be
 * 'connected', because callNotice looks at the connection quality in that status alone.
 */
const state = (more: Partial<CallState>): CallState => ({
  ...BLANK_CALL,
  prefs: DEFAULT_PREFS,
  status: 'connected',
  ...more,
});
const own = (quality: string) => [{ isLocal: true, quality } as CallTile];
const alone = { phase: 'calling', since: 0 } as const;
const devices = ['a', 'default', 'c'].map((deviceId) => ({ deviceId }));

// The clock stands at 66,000 ms and two people are counted. A start at 1000 is therefore 65
// seconds ago and reads 1:05, while a state without a start reads 0:00.
it.each([
  [{ status: 'connecting', alone }, 'Conectando…', undefined],
  [{ status: 'reconnecting' }, 'Reconectando…', 'A conexão caiu'],
  [{ alone, tiles: own('lost') }, 'Chamando…', 'Sua internet parou'],
  [{ alone: { phase: 'left', since: 0 }, startedAt: 1000 }, 'Só você ficou na chamada', undefined],
  [{ startedAt: 1000, tiles: own('poor') }, '1:05 · 2 pessoas', 'o som pode falhar'],
  [{ tiles: own('poor'), camOn: true }, '0:00 · 2 pessoas', 'desligar a câmera'],
] as [Partial<CallState>, string, string?][])('words the state %#', (more, status, notice) => {
  expect(callStatusText(state(more), 2, 66_000)).toBe(status);
  // A row without a notice compares undefined with undefined, since callNotice gives null there
  // and the optional chaining turns that into undefined.
  expect(callNotice(state(more))?.text).toEqual(notice && expect.stringContaining(notice));
});

it('writes durations and the last line of the chat', () => {
  expect([60_000, 3_601_000, 0].map((now) => callDuration(1000, now))).toEqual(['0:59', '1:00:00', '0:00']);
  const textOf = (lastBody: string) => callChatLine({ lastBody })?.text;
  // The limit is 90 with the ellipsis included. An emoji here takes two UTF-16 units, so the
  // second text is 92 long, and a cut after 89 units would split the first emoji. It has to go
  // whole, which leaves 88 letters.
  expect(['a'.repeat(100), `${'a'.repeat(88)}🎉🎉`, ' a\n b ', ' '].map(textOf)).toEqual([
    `${'a'.repeat(89)}…`,
    `${'a'.repeat(88)}…`,
    'a b',
    undefined,
  ]);
});

it('decides who may call, whose declining counts and which tone repeats', () => {
  expect([callButtons(), callButtons({}, 'mn')]).toEqual([true, false].map((may) => ({ voice: may, video: may })));
  const declined = { dm: true, roomId: '!r', byName: '' };
  expect(declinedText(declined, '!r')).toBe('A pessoa recusou');
  // A decline is ignored when it belongs to another room, or when the room is no direct
  // conversation.
  expect([declinedText(declined, '!s'), declinedText({ ...declined, dm: false }, '!r')]).toEqual([null, null]);
  const tones = [callLoopSound(true, false), callLoopSound(true, true), callLoopSound(true, true, alone)];
  expect([...tones, callLoopSound(false, true, { phase: 'waiting' })]).toEqual([
    'toque-chamada',
    null,
    'chamando',
    'espera',
  ]);
  expect(['🔥', '😮'].map(isCallEffect)).toEqual([true, false]);
});

it('mends stored preferences', () => {
  const stored = { volume: 5, inputMode: 'PTT', pttKey: '', peopleVolume: { a: 1, b: 2.345, c: -1, d: 'x' } };
  // Values that do not fit fall back to the defaults. Among the volumes per person, 2.345 is held
  // to 2 and -1 to 0, while a plain 1 and a text are left out.
  expect(normalizePrefs(stored)).toEqual({ ...DEFAULT_PREFS, peopleVolume: { b: 2, c: 0 } });
});

it('steps volumes and goes round the devices', () => {
  expect([1, 1.98, Number.NaN].map((value) => stepVolume(value, 0.1))).toEqual([1.1, 2, 1.1]);
  expect(stepVolume(0.02, -0.1)).toBe(0);
  // The last device leads round to the first, and an id that has gone leads to the default one.
  expect(['c', 'gone'].map((id) => nextDevice(devices, id))).toEqual(['a', 'default']);
  expect(nextDevice(devices.slice(2), 'c')).toBeUndefined();
  expect(['c', 'gone'].map((id) => activeDeviceId(devices, id))).toEqual(['c', 'default']);
  expect(mediaDeviceName({ label: ' ' }, 'videoinput', 1)).toBe('Câmera 2');
});

it('lays people out', () => {
  expect([0, 1, 2, 4, 5, 9, 10, 30].map(gridColumns)).toEqual([1, 1, 2, 2, 3, 3, 4, 4]);
  expect([thumbsShown(300, 3), thumbsShown(300, 5), thumbsShown(0, 5)]).toEqual([3, 2, 0]);
});

it('names keys, and leaves those that type to a text field', () => {
  // The code 'constructor' must come back as it is: a bare lookup in an object literal would find
  // the inherited function instead of a label.
  const codes = ['KeyQ', 'Digit0', 'NumpadAdd', 'F13', 'Space', 'constructor', ''];
  const labels = ['Q', '0', 'Add (teclado numérico)', 'F13', 'Espaço', 'constructor', 'nenhuma'];
  expect(codes.map(pttKeyLabel)).toEqual(labels);
  expect(['KeyV', 'ControlLeft'].map((code) => pttKeyMatches(code, code, true))).toEqual([false, true]);
  expect(['KeyV', 'Escape'].map(pttKeyAllowed)).toEqual([true, false]);
});
