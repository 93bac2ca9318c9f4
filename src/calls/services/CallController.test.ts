/*
 * Runs the real call controller against a scripted media room and checks its state, the devices it
 * holds and the timers it leaves behind. The shared `script` object stands between the two: a test
 * stalls or fails a named step there, lets the controller act, then reads back the rooms, tracks
 * and sent media it recorded. It is reset before each test, and the clock is faked so that waits
 * of seconds or minutes can be stepped to the exact millisecond. Events of the media server are
 * imitated by emitting them on the newest room.
 */
import { DisconnectReason } from 'livekit-client';
import { TrackSource } from 'livekit-server-sdk';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { CallAccess } from '../../api/calls';
import { ALONE_ENDED_TEXT, MOVED_TEXT, micArmed, NO_MIC_TEXT, REMOVED_TEXT } from '../callState';
import type { CallPrefs } from '../prefs';
import { CALL_SIGNAL_TOPIC, encodeSignal } from '../signals';
import { CallController } from './CallController';
import { flipCamera, NOT_CHANGED } from './changeDevice';
import { carregarLivekit } from './livekit';
import { script } from './scriptedRoom.testing';

// Only the room class and the support check are replaced; the rest, such as `DisconnectReason`,
// stays real. The scripted room is imported inside the factory because `vi.mock` is hoisted above
// the imports.
vi.mock('livekit-client', async (real) => ({
  ...(await real()),
  Room: (await import('./scriptedRoom.testing')).ScriptedRoom,
  isE2EESupported: () => true,
}));

// The library is loaded while the clock is still real, and the reset keeps one test's stalls and
// failures out of the next.
beforeEach(async () => {
  await carregarLivekit();
  script.reset();
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

/**
 * Even with 0 ms this lets pending promises go on and timers that are due fire, so a call under
 * way advances to its next stalled step.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
/**
 * Looks up the newest room on each use, so after a second `join` it means the second room.
 */
const room = () => script.rooms.at(-1)!;

/**
 * The token passes through the script and can be stalled or failed like any other step. `access`
 * is merged into the reply, as in `{ no_mic: true }`.
 */
function controller(prefs?: Partial<CallPrefs>, access?: Partial<CallAccess>, extras = {}) {
  const callToken = () => script.pass('token').then(() => ({ token: 't', ...access }));
  return new CallController({ callToken }, 'ws://media', prefs, extras);
}

/**
 * The result of `join` isn't checked, so this also hands back a call whose joining failed.
 */
async function inCall(...settings: Parameters<typeof controller>) {
  const call = controller(...settings);
  await call.join('!r');
  return call;
}

/**
 * A pending timer counts as a leftover too, so every way of ending a call has to cancel its
 * countdowns.
 */
function expectNothingLeft() {
  expect(script.capturing()).toEqual([]);
  expect(script.rooms.filter(({ isConnected }) => isConnected)).toEqual([]);
  expect(vi.getTimerCount()).toBe(0);
}

// Both tests below run for each of the six steps, so an interruption is tried at every await that
// the script can hold.
describe.each(['token', 'connect', 'microphone', 'publish', 'output', 'camera'] as const)('waiting for %s', (step) => {
  const waiting = async () => {
    // The stall has to be set before `join`. The chosen output device and `video: true` make the
    // output and camera steps happen at all.
    const goOn = script.stall(step);
    const call = controller({ devices: { audiooutput: 'fone' } });
    const joining = call.join('!r', { video: true, autoEnd: true });
    await settle();
    // Holds for the late steps too: the call counts as connecting until its devices have been
    // dealt with, not just until the room is connected.
    expect(call.getState().status).toBe('connecting');
    return { call, joining, goOn };
  };

  // `undefined` lets the stalled step succeed too late, and the error lets it fail too late.
  // Neither may revive the call or report a failure for it.
  it.each([undefined, new Error('tarde')])('a hang-up leaves nothing, whatever comes then (%s)', async (failure) => {
    const { call, joining, goOn } = await waiting();
    await call.leave();
    // Checked before the stalled step goes on: hanging up frees the devices at once instead of
    // waiting for it.
    expect(script.capturing()).toEqual([]);
    const ended = call.getState();
    goOn(failure);
    expect(await joining).toBe(false);
    // `toBe` compares identity, so the late step may not even publish an equal copy of the state.
    expect(call.getState()).toBe(ended);
    expectNothingLeft();
  });

  it('another call takes its place', async () => {
    const { call, joining, goOn } = await waiting();
    // Joins without leaving first. The older `join` must resolve to false, and its `video: true`
    // must not reach the new call, hence `camOn: false`.
    const next = call.join('!outra', {}, 'Estudos');
    goOn();
    expect(await Promise.all([joining, next])).toEqual([false, true]);
    expect(call.getState()).toMatchObject({ status: 'connected', roomId: '!outra', session: 'Estudos', camOn: false });
    // Two rooms are expected even when the first call was stuck at its token, so a room is made
    // before the token arrives.
    expect(script.rooms.map(({ isConnected }) => isConnected)).toEqual([false, true]);
    expect(script.capturing()).toEqual(['microphone']);
  });
});

it('makes no room for a call that was left while the client loaded', async () => {
  const call = controller();
  // `leave` runs in the same turn as `join`, before the loaded library can be used, so `join` has
  // to check after that wait whether it is still wanted.
  await Promise.all([call.join('!r'), call.leave()]);
  expect(script.rooms).toEqual([]);
});

// Without a token or a connection there is no call, while a device that fails leaves the call
// connected. A message in the error is shown as it is, and an empty one gives way to a general
// text.
it.each([
  ['token', 'sem chamadas', { status: 'error', roomId: '!r', error: 'sem chamadas' }],
  ['connect', '', { status: 'error', roomId: '!r', error: 'não foi possível entrar na chamada' }],
  ['microphone', '', { status: 'connected', camOn: true, error: 'Microfone indisponível ou bloqueado' }],
  ['camera', '', { status: 'connected', micOn: true, error: 'Câmera indisponível ou bloqueada' }],
  ['publish', '', { status: 'connected', micOn: false, camOn: false }],
] as const)('tells of a failed %s', async (step, message, state) => {
  // Releasing the stall with an error before joining makes the step fail as soon as it is reached.
  script.stall(step)(new Error(message));
  const call = await inCall({ cam: true });
  expect(call.getState()).toMatchObject(state);
  // The unary plus turns the flags into 0 or 1. With a failed microphone and a working camera that
  // is 0 + 1, so exactly one device may be open.
  expect(script.capturing()).toHaveLength(+call.getState().micOn + +call.getState().camOn);
});

// Both devices fail, yet the microphone's message is the one kept, and it outlasts the 6 seconds
// after which a camera message goes away.
it('tells of a refused microphone until it works', async () => {
  script.fail('microphone');
  script.fail('camera');
  const call = await inCall({ cam: true });
  await settle(6000);
  expect(call.getState().error).toBe('Microfone indisponível ou bloqueado');
  script.reset();
  await call.toggleMic();
  expect(call.getState()).toMatchObject({ micOn: true, error: null });
});

// The message stands at 5999 ms and is gone at 6000 ms.
it('tells of a refused camera for some seconds', async () => {
  script.fail('camera');
  const call = await inCall({ cam: true });
  await settle(5999);
  expect(call.getState().error).toBe('Câmera indisponível ou bloqueada');
  await settle(1);
  expect(call.getState().error).toBeNull();
});

// Being removed or replaced by another device is explained, a deleted room ends without a reason,
// and a lost connection is an error that also clears `roomId`.
it.each([
  [DisconnectReason.PARTICIPANT_REMOVED, { status: 'ended', endedReason: REMOVED_TEXT }],
  [DisconnectReason.ROOM_DELETED, { status: 'ended', endedReason: null }],
  [DisconnectReason.DUPLICATE_IDENTITY, { status: 'ended', endedReason: MOVED_TEXT }],
  [DisconnectReason.SIGNAL_CLOSE, { status: 'error', roomId: null, error: 'A conexão da chamada caiu' }],
])('ends when the server lets go with reason %i', async (reason, state) => {
  const call = controller();
  // With `autoEnd` a countdown is running while nobody else is there, so the last check also
  // proves that the disconnect cancels it.
  await call.join('!r', { autoEnd: true });
  room().emit('disconnected', reason);
  expect(call.getState()).toMatchObject(state);
  expectNothingLeft();
});

it('tells while it still connects that another device has taken the call', async () => {
  const refuse = script.stall('connect');
  const call = controller();
  const joining = call.join('!r');
  await settle();
  room().emit('disconnected', DisconnectReason.DUPLICATE_IDENTITY);
  // The refusal comes after the disconnect event and must not turn the ended state, with its
  // better explanation, into a connection error.
  refuse(new Error('could not establish signal connection'));
  expect(await joining).toBe(false);
  expect(call.getState()).toMatchObject({ status: 'ended', endedReason: MOVED_TEXT });
});

it('calls, waits, and ends three minutes after the last one left; a channel never does', async () => {
  // The channel joins first, without `autoEnd`, so `room()` means the room of the call from here
  // on.
  const [call, channel] = [controller(), await inCall()];
  await call.join('!r', { autoEnd: true });
  const phaseAfter = (ms: number) => settle(ms).then(() => call.getState().alone?.phase);
  // The phase changes at exactly 30 seconds: 29,999 ms is still calling, one more is waiting.
  expect([await phaseAfter(29_999), await phaseAfter(1)]).toEqual(['calling', 'waiting']);
  expect(call.getState().startedAt).toBeNull();

  const bia = room().comes('@bia:s');
  expect(call.getState()).toMatchObject({ alone: null, startedAt: Date.now() });
  // Longer than three minutes in company, which would end the call if the first countdown were
  // still running.
  await settle(200_000);
  room().goes(bia);
  // Reconnecting doesn't pause the countdown: 29,000 + 150,000 + 1000 ms after the departure the
  // call ends at 180,000.
  room().emit('connectionStateChanged', 'signalReconnecting');
  expect([await phaseAfter(29_000), await phaseAfter(150_000)]).toEqual(['left', 'waiting']);
  expect(call.getState().status).toBe('reconnecting');
  await settle(1000);
  expect(call.getState()).toMatchObject({ status: 'ended', endedReason: ALONE_ENDED_TEXT });
  // The channel has been alone for 410,000 ms by now.
  expect(channel.getState()).toMatchObject({ status: 'connected', alone: null });
  await channel.leave();
  expectNothingLeft();
});

it('keeps the tiles that did not change, and sounds for who comes only while connected', async () => {
  const call = await inCall();
  const cues: string[] = [];
  call.onSound(({ event }) => cues.push(event));
  const [bia, caio] = [room().comes('@bia:s'), room().comes('@caio:s')];
  const before = call.getState();
  room().emit('connectionQualityChanged');
  // An event that changes nothing visible must keep the same state object, not an equal one.
  expect(call.getState()).toBe(before);
  bia.isSpeaking = true;
  room().emit('activeSpeakersChanged');
  // The tiles are the user, Bia and Caio. Only Bia's is replaced, so the others keep their
  // identity for whoever compares by reference.
  expect(call.getState().tiles.map((tile, place) => tile === before.tiles[place])).toEqual([true, false, true]);

  room().goes(bia);
  room().emit('connectionStateChanged', 'reconnecting');
  // Caio leaves while the connection is down, so no second `voiceLeave` follows, not even once it
  // is back.
  room().goes(caio);
  room().emit('connectionStateChanged', 'connected');
  expect([call.getState().status, ...cues]).toEqual(['connected', 'voiceJoin', 'voiceJoin', 'voiceLeave']);
});

it('shows a newcomer the raised hand, and takes signals only from people on its topic', async () => {
  const call = await inCall();
  await call.toggleHand();
  const bia = room().comes('@bia:s');
  await settle(1);
  // The first signal goes to everybody present, the second only to the newcomer, who missed it.
  expect(room().localParticipant.sent).toEqual([
    { t: 'hand', up: true },
    { t: 'hand', up: true, to: ['@bia:s'] },
  ]);
  const fire = encodeSignal({ t: 'react', e: '🔥' });
  // The first packet has no sender and the second has a foreign topic, so both are dropped. Only
  // the third counts.
  room().emit('dataReceived', fire, undefined, 0, CALL_SIGNAL_TOPIC);
  room().emit('dataReceived', fire, bia, 0, 'outro');
  room().emit('dataReceived', encodeSignal({ t: 'hand', up: true }), bia, 0, CALL_SIGNAL_TOPIC);
  expect(call.getState()).toMatchObject({ hands: ['@eu:s', '@bia:s'], reactions: [] });
  room().goes(bia);

  script.fail('data');
  // The reaction is shown to the user although sending it failed, together with the error.
  await call.react('🔥');
  const error = 'Não deu para avisar os outros na chamada';
  expect(call.getState()).toMatchObject({ hands: ['@eu:s'], reactions: [{ from: '@eu:s' }], error });
  call.pruneReactions(Date.now() + 4000);
  expect(call.getState().reactions).toEqual([]);
});

// Each row gives the access flags, what may be sent, the button that is refused and the text it
// causes.
it.each([
  [{ no_mic: true }, ['camera'], 'toggleMic', 'Você está sem microfone nas chamadas (restrição da equipe).'],
  [{ no_video: true }, ['microphone'], 'toggleCam', 'Este canal não usa vídeo nas chamadas (-V).'],
  [{ video_only: true }, ['microphone', 'camera'], 'toggleCam', 'Este canal pede a câmera ligada nas chamadas (+C).'],
] as const)('holds to %o', async (access, sending, toggle, error) => {
  // The `video_only` row joins with the camera preference off, yet the camera is sent, because the
  // channel demands it.
  const call = await inCall({ cam: !('video_only' in access) }, access);
  await call[toggle]();
  expect(call.getState().error).toBe(error);
  // Deafening and undeafening reapplies the microphone, which must not get round `no_mic`; it also
  // clears the message.
  await call.toggleDeaf();
  await call.toggleDeaf();
  expect([script.sending(), call.getState().error]).toEqual([sending, null]);
});

it('follows what the staff takes and gives back during a call, and opens nothing by itself', async () => {
  const call = await inCall({ cam: true });
  // The sources replace the whole permission, so listing the camera alone takes the microphone
  // away.
  const allow = async (...canPublishSources: number[]) => {
    const me = Object.assign(room().localParticipant, { permissions: { canPublish: true, canPublishSources } });
    room().emit('participantPermissionsChanged', {}, me);
    await settle();
    return script.sending();
  };
  expect(await allow(TrackSource.CAMERA)).toEqual(['camera']);
  await call.toggleMic();
  expect(call.getState().error).toBe(NO_MIC_TEXT);
  // Getting the permission back leaves the microphone closed until the user presses the button.
  expect(await allow(TrackSource.CAMERA, TrackSource.MICROPHONE)).toEqual(['camera']);
  await call.toggleMic();
  expect([script.sending().length, call.getState().error]).toEqual([2, null]);

  await call.setInputMode('ptt');
  await call.pttDown();
  await allow(TrackSource.CAMERA);
  expect(call.getState().pttHeld).toBe(false);
});

it('lets the camera’s button hold for this call, and the microphone’s for the next too', async () => {
  const call = await inCall();
  await Promise.all([call.toggleCam(), call.toggleMic()]);
  expect(script.sending()).toEqual(['camera']);
  await call.leave();
  await call.join('!r');
  // A new camera preference doesn't touch the running call, so nothing is sent until the next
  // `join`. The microphone stays off there, since its button changes the preference itself.
  call.updatePrefs({ cam: true });
  await settle();
  expect(script.sending()).toEqual([]);
  await call.join('!r');
  expect(script.sending()).toEqual(['camera']);
});

it('keeps a microphone closed that the settings switched off, whatever else changes in the call', async () => {
  const call = await inCall();
  // Unlike the button, this changes only the preference. Undeafening reapplies the microphone and
  // has to respect it.
  call.updatePrefs({ mic: false });
  await call.toggleDeaf();
  await call.toggleDeaf();
  expect(script.sending()).toEqual([]);
  await call.setInputMode('ptt');
  await call.pttDown();
  expect([script.sending(), micArmed(call.getState())]).toEqual([[], false]);
  await call.setInputMode('voice');
  expect(script.sending()).toEqual([]);
});

it('sends nothing that was closed while a lost connection came back, and opens no device twice', async () => {
  const call = await inCall({ cam: true });
  await call.toggleCam();
  // The buttons are pressed while the connection is being restored: the microphone goes off and
  // the camera on.
  await room().returns(() => {
    call.toggleMic();
    call.toggleCam();
    return settle();
  });
  await settle();
  // A muted microphone stays captured without being sent, whereas the camera switched off below is
  // released.
  expect([script.capturing(), script.sending()]).toEqual([['microphone', 'camera'], ['camera']]);
  await call.toggleCam();
  // Imitates a camera track that comes alive again after it was closed. The controller has to stop
  // it, also after the call was left.
  Object.assign(script.tracks[1]!, { isLive: true }).emit('restarted');
  expect(script.capturing()).toEqual(['microphone']);
  await call.leave();
  Object.assign(script.tracks[1]!, { isLive: true }).emit('restarted');
  expect(script.capturing()).toEqual([]);
});

it('says that the connection is lost when that came before the devices had opened', async () => {
  const goOn = script.stall('camera');
  const call = controller({ cam: true });
  const joining = call.join('!r');
  await settle();
  // Joining finishes inside the outage, and its end must not overwrite `reconnecting` with
  // `connected`.
  await room().returns(async () => {
    goOn(new Error(''));
    await joining;
    expect(call.getState().status).toBe('reconnecting');
  });
  expect(call.getState().status).toBe('connected');
});

describe('push-to-talk', () => {
  it('opens the microphone only while it is held and armed', async () => {
    const call = await inCall({ inputMode: 'ptt' });
    expect(script.tracks).toEqual([]);
    // The acts are started back to back without awaiting each one, as with quick key presses. The
    // result is the number of tracks sent and whether the microphone is armed.
    const doing = async (...acts: ('pttDown' | 'pttUp' | 'toggleMic' | 'toggleDeaf')[]) => {
      for (const act of acts) call[act]();
      await settle();
      return [script.sending().length, micArmed(call.getState())];
    };
    expect(await doing('pttDown')).toEqual([1, true]);
    // The button disarms and releases the microphone, so the press that follows is ignored.
    // Pressing the button again arms it but opens nothing.
    expect(await doing('toggleMic', 'pttDown')).toEqual([0, false]);
    expect(await doing('toggleMic')).toEqual([0, true]);
    expect(await doing('toggleDeaf', 'pttDown')).toEqual([0, false]);
    expect(await doing('toggleDeaf')).toEqual([0, true]);

    call.updatePrefs({ devices: { audioinput: 'usb' }, echo: false });
    // Resetting returns to voice mode, which opens the microphone at once, but keeps the chosen
    // devices.
    call.resetPrefs();
    expect(await doing()).toEqual([1, true]);
    expect(call.getState().prefs).toMatchObject({ inputMode: 'voice', echo: true, devices: { audioinput: 'usb' } });
  });

  it.each(['microphone', 'publish'] as const)('ends closed when it is let go during %s', async (step) => {
    const call = await inCall({ inputMode: 'ptt' });
    const goOn = script.stall(step);
    call.pttDown();
    await settle();
    // Let go while the opening is still stuck, and awaited only after that goes on, so the release
    // has to win over the older press.
    const releasing = call.pttUp();
    goOn();
    await releasing;
    expect([script.sending(), call.getState().micOn]).toEqual([[], false]);
  });

  it('takes a microphone that does not close off the call', async () => {
    const call = await inCall({ inputMode: 'ptt' });
    await call.pttDown();
    // If muting fails, the track must be given up altogether rather than go on sending.
    script.fail('mute');
    await call.pttUp();
    expect(script.capturing()).toEqual([]);
    expect(call.getState()).toMatchObject({ micOn: false, error: 'Microfone indisponível ou bloqueado' });
  });
});

// The wanted loudness is 0.8 × 2 = 1.6. Without an `AudioContext` it is capped at 1.
it.each([
  [undefined, 1],
  [class {}, 1.6],
])('plays people as loud as the user wants and the device can', async (mixer, loudest) => {
  vi.stubGlobal('AudioContext', mixer);
  const call = await inCall({ volume: 0.8, peopleVolume: { '@bia:s': 2 } });
  const bia = room().comes('@bia:s');
  expect(bia.volumes.microphone).toBe(loudest);
  await call.toggleDeaf();
  expect(bia.volumes).toEqual({ microphone: 0, screen_share_audio: 0 });
  // Opening the microphone also ends deafness, which brings the volumes back.
  await call.toggleMic();
  // 1.004 counts as the normal volume, so the entry is dropped instead of stored and the result is
  // exactly 0.8.
  call.setPersonVolume('@bia:s', 1.004);
  expect([bia.volumes.microphone, call.getState().prefs.peopleVolume]).toEqual([0.8, {}]);
  vi.unstubAllGlobals();
});

it('turns the camera, and says so when it can’t', async () => {
  const call = await inCall();
  await flipCamera(call);
  // Switching a camera passes through the same scripted step as switching the output.
  script.fail('output');
  await flipCamera(call);
  // The failed second flip must leave `costas` as the preference, and the next call starts with
  // it.
  expect(call.getState()).toMatchObject({ error: NOT_CHANGED, prefs: { devices: { videoinput: 'costas' } } });
  await settle(6000);
  expect(call.getState().error).toBeNull();
  await call.join('!r');
  expect(room().options.videoCaptureDefaults).toMatchObject({ deviceId: 'costas', resolution: { height: 720 } });
});

it('shares the screen, samples the network and encrypts when it is asked to', async () => {
  const transport = { ready: () => true, send: async () => {}, onKey: () => () => {} };
  const call = controller({}, {}, { e2ee: { transport, worker: () => ({}) } });
  vi.useRealTimers();
  await call.join('!r', { e2ee: true });
  await call.toggleScreen();
  await call.sampleNetwork();
  expect(room().options.e2ee).toBeDefined();
  // Nobody else is in the room, so no key is awaited and encryption is on at once.
  expect(call.getState()).toMatchObject({ screenOn: true, net: { rttMs: 80 }, e2ee: { status: 'on' } });
  await call.leave('fim');
  call.reset();
  expect(call.getState()).toMatchObject({ status: 'idle', endedReason: null, e2ee: { status: 'off' } });
});
