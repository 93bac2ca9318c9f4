/*
 * Tests the native side of calls: loading the media client, the audio session, the call bar,
 * ringing, counting people and asking to join a live. The LiveKit packages are mocked, and the
 * audio mocks note each request in a log that the sound test compares as one ordered list. The
 * first test needs a client that has not been loaded yet, so it has to run before anything that
 * loads it. Tests that depend on polling fake only the timeout functions and move them forward by
 * hand.
 */
import { createElement } from 'react';
import { expect, it, vi } from 'vitest';
import type { ProductApi } from '../api/ProductApi';
import { audioOutputs, selectAudioOutput, startAudio, stopAudio } from '../platform/calls/callMedia';
import { TrackView } from '../platform/calls/TrackView';
import { setRecording } from '../platform/sound/voiceMessages';
import { draw, note, settle, system } from '../platform/standIns/system.testing';
import { CallBar } from './screens/CallBar';
import { LiveBar } from './screens/live/LiveBar';
import { Ringing } from './screens/Ringing';
import { CallController } from './services/CallController';
import { carregarLivekit, livekitCarregado, lk } from './services/livekit';
import { useCallPeople } from './services/useRoomCall';

/**
 * Vitest moves `vi.mock` above the imports, so a mock that its factories use has to be created in
 * `vi.hoisted`.
 */
const { registerGlobals } = vi.hoisted(() => ({ registerGlobals: vi.fn() }));

// The factory runs at the first import of the client, so `loadedAfter` records how many times the
// globals had been registered by then.
vi.mock('livekit-client', () => ({ loadedAfter: registerGlobals.mock.calls.length }));
vi.mock('@livekit/react-native', () => ({
  registerGlobals,
  VideoView: 'VideoView',
  AudioSession: {
    startAudioSession: async () => note('start'),
    stopAudioSession: async () => note('stop'),
    selectAudioOutput: async (id: string) => note(id),
    // The second id is also the name of a property that every plain object inherits, so a careless
    // label lookup would return a function for it.
    getAudioOutputs: async () => ['force_speaker', 'constructor'],
  },
}));

it('loads the media client once, after its globals, and again when that failed', async () => {
  expect(lk).toThrow();
  // Throws once only: the join fails and reports it in the state, and the next load must try again
  // instead of repeating the failure.
  registerGlobals.mockImplementationOnce(() => {
    throw new Error('no module');
  });
  const call = new CallController({ callToken: vi.fn() }, '');
  await call.join('!r');
  expect(call.getState().error).toMatch(/^Não foi possível carregar o módulo de chamadas/);
  expect(livekitCarregado()).toBe(false);
  await Promise.all([carregarLivekit(), carregarLivekit()]);
  // One failed registration plus a single one shared by both simultaneous loads makes 2.
  expect(lk()).toMatchObject({ loadedAfter: 2 });

  const track = {};
  const { root } = await draw(createElement(TrackView as never, { track, mirror: true } as never));
  expect(root.findByType('VideoView' as never).props).toMatchObject({ videoTrack: track, mirror: true });
});

it('gives the sound to a call, whose mode no voice message changes, and keeps the screen on', async () => {
  // Two starts at once must yield a single "awake" and a single "start" in the log below.
  await Promise.all([startAudio(), startAudio()]);
  await setRecording(true);
  // A known id gets a Portuguese label; an unknown one is shown as it is.
  expect((await audioOutputs()).map(({ label }) => label)).toEqual(['Alto-falante', 'constructor']);
  await selectAudioOutput('earpiece');
  await stopAudio();
  await setRecording(true);
  // The first `setRecording` falls within the call and leaves no entry. The second comes after the
  // call has stopped and adds "loud".
  expect(system.asked).toEqual(['awake', 'start', 'earpiece', 'asleep', 'stop', 'loud']);
});

it('shows a call as a bar that mutes, leaves and leads back', async () => {
  const call = new CallController({ callToken: vi.fn() }, '');
  const onOpen = vi.fn();
  // The call began 65 seconds ago, which reads 1:05. The expected text stops at "1:0", so a few
  // seconds of delay don't break the test.
  const state = { ...call.getState(), status: 'connected', micOn: true, startedAt: Date.now() - 65_000 };
  const screen = await draw(createElement(CallBar as never, { call, state, title: '#pedal', onOpen } as never));
  expect(JSON.stringify(screen.toJSON())).toContain('Em chamada · #pedal · 1:0');
  for (const label of ['Voltar para a chamada', 'Desligar microfone', 'Sair da chamada'])
    screen.root.findByProps({ 'aria-label': label }).props.onPress();
  expect(onOpen).toHaveBeenCalled();
  // The buttons act on the controller itself, not on the handmade `state` that the bar displays.
  expect(call.getState()).toMatchObject({ status: 'ended', prefs: { mic: false } });
});

it('rings until the caller has come and gone, but on while the call service is off', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const api = { callsOffUntil: 0, callParticipants: vi.fn(async (): Promise<object[]> => []) };
  // The ring's `ts` is 0, so the server's time is also the age of the ring: 1 second at first.
  const serverNow = vi.fn(() => 1000);
  const ring = { roomId: '!r', from: '@bia:s', fromName: 'bia', video: false, ts: 0 };
  const onClose = vi.fn();
  const app = { session: { userId: '@ana:s', serverNow }, api, nav: {} };
  await draw(createElement(Ringing as never, { app, ring, onClose, onQuick() {} } as never));
  const look = () => settle(() => vi.advanceTimersByTimeAsync(2000));
  // At 20 seconds the call is still empty, yet the ring goes on, because its first look came early
  // and the caller has not been seen. In the table of the next test, the first look itself comes
  // at 20 seconds.
  serverNow.mockReturnValue(20_000);
  await look();
  api.callParticipants.mockResolvedValue([{ id: '@bia:s' }]);
  await look();
  api.callParticipants.mockResolvedValue([]);
  // The caller has gone, but while the service is off an empty list proves nothing, so the ring
  // must not close.
  api.callsOffUntil = 1;
  await look();
  // One request when drawn and one for each of the three looks; none of them has closed the ring.
  expect([api.callParticipants.mock.calls.length, onClose.mock.calls.length]).toEqual([4, 0]);
  api.callsOffUntil = 0;
  await look();
  expect(onClose).toHaveBeenCalledOnce();
  vi.useRealTimers();
});

// Columns: the case, the ring's age in milliseconds, who is in the call, and how often the ring
// closes. The user's own id among the people means that another device answered.
it.each([
  ['is over', 20_000, [], 1],
  ['was answered on another device', 20_000, ['@bia:s', '@ana:s'], 1],
  ['goes on', 20_000, ['@bia:s'], 0],
  ['has only just begun', 1000, [], 0],
])('on a device that starts late, looks whether the call %s', async (_, age, people, ends) => {
  const api = { callParticipants: async () => people.map((id) => ({ id })) };
  const onClose = vi.fn();
  const app = { session: { userId: '@ana:s', serverNow: () => age }, api, nav: {} };
  const ring = { roomId: '!r', from: '@bia:s', fromName: 'bia', video: false, ts: 0 };
  await draw(createElement(Ringing as never, { app, ring, onClose, onQuick() {} } as never));
  // No timer is moved here: the look made on drawing has to decide.
  expect(onClose).toHaveBeenCalledTimes(ends);
});

/**
 * Renders just the number, so that the hook's result can be read as text.
 */
const People = ({ api }: { api: ProductApi }) => useCallPeople(api, '!r', '')?.length;

it('counts nobody in a call once a request for its people fails', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const callParticipants = vi.fn(async () => [{ id: '@bia:s' }]);
  const screen = await draw(createElement(People as never, { api: { callParticipants } } as never));
  expect(screen.toJSON()).toBe('1');
  callParticipants.mockRejectedValue(new TypeError('fetch failed'));
  await settle(() => vi.advanceTimersByTimeAsync(2500));
  // After a failure the count drops to 0 instead of keeping the last known 1.
  expect(screen.toJSON()).toBe('0');
  vi.useRealTimers();
});

it('asks once to join a live, and then looks every 10 seconds whether the user may', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const api = { requestStage: vi.fn(async () => ({ state: 'pending' })) };
  // Always refuses, so the bar has to keep asking.
  const ctl = { checkStage: vi.fn(async () => false), onSignal: () => () => {} };
  const post = { id: 'p', live_opts: { requests: true } };
  const props = { app: { api, session: {} }, post, st: { status: 'live' }, ctl };
  const { root } = await draw(createElement(LiveBar as never, props as never));
  await settle(root.findByProps({ role: 'button', 'aria-label': 'Pedir para entrar' }).props.onPress);
  // Forgets the checks made so far, so that the count below covers only the 10 seconds that
  // follow. `requestStage` is not cleared, so its 1 covers the whole test.
  ctl.checkStage.mockClear();
  await settle(() => vi.advanceTimersByTimeAsync(10_000));
  expect([api.requestStage.mock.calls.length, ctl.checkStage.mock.calls.length]).toEqual([1, 1]);
  vi.useRealTimers();
});
