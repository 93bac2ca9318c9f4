/*
 * Runs an account's `Phone` under the app's call layer, with a scripted media room and a recorder
 * in place of the audio session. The tests sign in one or more accounts, plug one of them in with
 * `plug`, and act from both sides: through `phone`, through the partner's session, or through the
 * scripted room. Results are read from the call's state, the toast, the signals sent and the audio
 * record. Since most effects arrive later, a step usually waits with `is` or `until` before the
 * next one.
 */
import { createElement } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { CallLayer } from '../../app/areas';
import { appOf, choose, shown } from '../../chat/services/testing';
import { secureStore } from '../../platform/secureStore';
import { draw, settle, system } from '../../platform/standIns/system.testing';
import type { ChatSession } from '../../session/ChatSession';
import { channel, friendsTalk, group, intercept, nick, said, signInAll, syncAnew, until } from '../../session/testing';
import { DEFAULT_PREFS } from '../prefs';
import { channelVoiceItems } from './channelVoiceItems';
import { phoneOf } from './Phone';
import { script } from './scriptedRoom.testing';

/**
 * Starts and stops of the audio session, in order. Vitest lifts `vi.mock` above the module's other
 * code, so what a factory refers to has to be created with `vi.hoisted`.
 */
const audio = vi.hoisted(() => [] as string[]);

// Only `Room` is replaced; the rest of the library stays real.
vi.mock('livekit-client', async (real) => ({
  ...(await real()),
  Room: (await import('./scriptedRoom.testing')).ScriptedRoom,
}));
// Encrypts as a browser does: the hidden page in which a phone encrypts has a test of its own.
vi.mock('../../platform/cryptoEngine', async (real) => ({
  ...(await real()),
  loadEngine: (await import('../../platform/cryptoEngine.web')).loadEngine,
}));
vi.mock('../../platform/calls/callMedia', async (real) => ({
  ...(await real()),
  setupMedia: async () => {},
  startAudio: async () => audio.push('start'),
  stopAudio: async () => audio.push('stop'),
}));

beforeEach(() => {
  script.reset();
  // Emptied in place, because the mocked functions hold this very array.
  audio.length = 0;
});

/** The account's `Phone` under the app's call layer. */
async function plug(session: ChatSession) {
  // The token passes through the script, so a test can hold or fail a call at this point of
  // joining.
  const app = appOf(session, { callToken: () => script.pass('token').then(() => ({ token: 't' })) });
  const phone = phoneOf(app);
  const { call } = phone;
  // Spied on before any call starts, so that `actions` sees its signals from the first one on. The
  // real `sendEvent` still runs.
  const told = vi.spyOn(session.client, 'sendEvent');
  const { root } = await draw(createElement(CallLayer, { app }));
  return {
    app,
    phone,
    root,
    /** Waits for the button: the call's screen is loaded with the first call. */
    async press(label: string) {
      // Searches the tree anew at each poll, since the button may not be drawn yet.
      const found = () => root.findAllByProps({ role: 'button', 'aria-label': label })[0];
      await until(found);
      await settle(found()!.props.onPress);
    },
    // Checks the room along with the status: when moving between calls, "connected" may still be
    // true of the previous room.
    is: (status: string, roomId: string | null) =>
      until(() => call.getState().status === status && call.getState().roomId === roomId),
    /** The signals that were sent, once the queue is empty. */
    actions: () => session.ringer.sending(async () => told.mock.calls.map((sent) => Object(sent[2]).action)),
  };
}

it('stops the ring of a call that fails', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const talk = await friendsTalk(ana, bia);
  const { phone, is, actions, root } = await plug(ana);
  // Fails the token request. `Phone` announces the ring before it joins, so by then the partner's
  // devices are ringing and a cancel has to follow.
  script.stall('token')(new Error('sem chamadas'));
  system.become('background');
  phone.startCall(talk, false);
  await is('error', talk);
  expect(await actions()).toEqual(['start', 'cancel']);
  // Waits until both signals were heard. Otherwise a partner without a ring could simply be one
  // whom the start hasn't reached yet.
  await until(() => bia.ringer.heard.size === 2);
  expect([bia.ringing(), ana.inCall, phone.toast.get(), audio]).toEqual([
    null,
    null,
    { text: 'sem chamadas' },
    ['start', 'stop'],
  ]);

  // The reason isn't drawn while the app is in the background, and has to appear once it is active
  // again.
  const told = () => root.findAllByProps({ role: 'status', children: 'sem chamadas' }).length;
  expect(told()).toBe(0);
  await settle(() => system.become('active'));
  await until(told);
});

it('keeps the room and the sound from one call to the next, and cancels only what nobody joined', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const [talk, all] = [await friendsTalk(ana, bia), await group(ana, bia)];
  const { phone, is, actions } = await plug(ana);
  phone.startCall(talk, false);
  // The second start replaces the first while that one still waits for the audio session, so the
  // first gives up and only one ring goes out.
  phone.startCall(talk, false);
  await is('connected', talk);
  phone.startCall(all, true);
  await is('connected', all);
  expect([ana.inCall, audio.includes('stop')]).toEqual([all, false]);

  // Somebody joining clears the ring that `Phone` remembers. Leaving the group therefore sends no
  // cancel, whereas the private call, which nobody joined, got one on the move.
  script.rooms.at(-1)!.comes(bia.userId);
  await phone.call.leave();
  expect(await actions()).toEqual(['start', 'cancel', 'start']);
  expect([ana.inCall, audio.at(-1), script.capturing()]).toEqual([null, 'stop', []]);
});

it('goes on while the homeserver is away, and one that begins then can be seen and ended too', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const talk = await friendsTalk(ana, bia);
  const { phone, is, press } = await plug(ana);
  const call = async () => {
    phone.startCall(talk, false);
    await is('connected', talk);
  };
  await call();
  // Only the sync requests fail; everything else, such as sending events, still gets through.
  intercept(ana, async (address, send) => (address.includes('/sync') ? new Response('', { status: 502 }) : send()));
  await syncAnew(ana);
  await until(() => ana.getStatus() === 'reconnecting');
  // The first round ends the call that began before the outage and starts another; the second
  // round ends that one and starts nothing.
  for (const next of [call, async () => {}]) {
    expect(phone.call.getState().status).toBe('connected');
    await press('Sair da chamada');
    await is('ended', null);
    await next();
  }
});

it('keeps on the device how loud people are, and nothing else of the settings', async () => {
  const [ana, locked, next] = await signInAll('ana', 'ana', 'ana');
  const peopleVolume = { '@bia:s': 0.5 };
  (await plug(ana)).phone.call.updatePrefs({ deaf: true, peopleVolume });
  // The rejection is used up by one read, so the third session can read the store again.
  vi.spyOn(secureStore, 'get').mockRejectedValueOnce(new Error('locked'));
  await plug(locked);
  const { call } = (await plug(next)).phone;
  await until(() => call.getState().prefs.peopleVolume['@bia:s']);
  expect(call.getState().prefs).toEqual({ ...DEFAULT_PREFS, peopleVolume });
});

it('answers without a ring of its own, ends when the partner gives up or declines, and starts nothing after signing out', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const talk = await friendsTalk(ana, bia);
  const { phone, is, actions } = await plug(ana);
  for (const [end, text] of [
    ['cancelCall', 'já tinha desligado'],
    ['declineCall', 'recusou'],
  ] as const) {
    bia.announceCall(talk, false);
    // The ring must have arrived first: `start` looks it up to know that this call is an answer,
    // and would otherwise announce a ring of its own.
    await until(() => ana.ringing());
    phone.startCall(talk, false);
    await is('connected', talk);
    bia[end](talk);
    await is('ended', null);
    expect(phone.toast.get()?.text).toBe(`${nick(bia)} ${text}`);
  }

  phone.startCall(talk, false);
  // Signing out comes while the start still waits for the audio session. It clears `starting`, so
  // the start stops there: the two rooms counted below are those of the answered calls.
  ana.stop();
  expect([await actions(), script.rooms.length, ana.inCall]).toEqual([[], 2, null]);
});

it('goes on when the partner declines on another device, or left and fails to come back', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const talk = await friendsTalk(ana, bia);
  const { phone, is } = await plug(ana);
  // These promises show that each signal was really heard; without them, a call still connected
  // might only mean that the signal was on its way.
  const declined = new Promise((heard) => ana.onCallDeclined(heard));
  const cancelled = new Promise((heard) => ana.onCallCancelled(heard));
  bia.announceCall(talk, false);
  await until(() => ana.ringing());
  phone.startCall(talk, false);
  await is('connected', talk);
  const partner = script.rooms[0]!.comes(bia.userId);
  bia.declineCall(talk);
  await declined;
  expect(phone.call.getState().status).toBe('connected');
  // The partner is gone now, but the call has a start time, and that alone makes `Phone` ignore
  // the cancel.
  script.rooms[0]!.goes(partner);
  bia.cancelCall(talk);
  await cancelled;
  expect(phone.call.getState().status).toBe('connected');
  await phone.call.leave();
});

it("ends a private call when the partner is blocked and starts no other, but stays in a group's until a kick", async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const [talk, all] = [await friendsTalk(ana, bia), await group(bia, ana)];
  const { phone, is } = await plug(ana);
  phone.startCall(talk, false);
  await is('connected', talk);
  script.rooms[0]!.comes(bia.userId);
  await ana.setBlocked(bia.userId, true);
  await is('ended', null);
  expect([phone.toast.get()?.text, script.capturing()]).toEqual(['Chamada encerrada: você bloqueou esta pessoa', []]);

  phone.startCall(all, false);
  await is('connected', all);
  phone.startCall(talk, false);
  // The message gives the refused start time to do harm: once it has arrived, the group's call
  // must still be the current one.
  await ana.submit(all, 'sigo aqui');
  await until(() => said(bia, all).includes('sigo aqui'));
  expect(phone.call.getState()).toMatchObject({ status: 'connected', roomId: all });
  await bia.client.kick(all, ana.userId);
  await is('ended', null);
  expect(phone.toast.get()?.text).toMatch(/^Você foi tirado do grupo/);
});

it('says so when the server refuses a quick reply, and not when it takes one', async () => {
  const [ana, bia] = await signInAll('ana', 'bia');
  const room = await group(ana, bia);
  const { phone } = await plug(bia);
  await phone.reply(room, 'Já vou');
  // Waits for the pending line to settle too, because `Phone` judges the send only then.
  await until(() => said(ana, room).includes('Já vou') && !bia.timeline(room).some(({ pending }) => pending));
  expect(phone.toast.get()).toBeNull();

  const levels = await ana.client.getStateEvent(room, 'm.room.power_levels', '');
  // Raises the level needed for sending messages to 100, so the server refuses the member's next
  // one.
  await ana.client.sendStateEvent(room, 'm.room.power_levels' as never, { ...levels, events_default: 100 } as never);
  await phone.reply(room, 'Em 5 min');
  expect((await until(() => phone.toast.get())).text).toBe('Sua mensagem não foi enviada.');
});

it('offers in a channel what its modes allow, and names a session soundly', async () => {
  const [ana] = await signInAll('ana');
  const id = await channel(ana, []);
  const { app, is } = await plug(ana);
  const items = () => channelVoiceItems(app, ana.room(id)!);
  const flags = vi.spyOn(ana, 'modeFlags');
  const withFlag = (flag: string) => {
    // The argument is evaluated first and reads the real flags through the spy; the altered copy
    // then serves one call only.
    flags.mockReturnValueOnce({ ...ana.modeFlags(id), [flag]: true });
    return shown(items());
  };
  expect(['V', 'C', 'N'].map(withFlag)).toEqual([
    ['Entrar na chamada do canal (só voz (-V))', 'Começar sessão de voz'],
    ['Chamada de vídeo no canal (câmera obrigatória (+C))', 'Começar sessão de voz'],
    [],
  ]);
  await expect(choose(items(), ['Começar'], '| |')).rejects.toThrow('Nome inválido');
  // The bar and the outer space go, and the name ends right after the emoji, whose two UTF-16
  // units must not be split.
  await choose(items(), ['Começar'], `| ${'a'.repeat(38)}🎧 de estudos`);
  await is('connected', id);
  expect(shown(items())).toEqual([`Voltar para a chamada (${'a'.repeat(38)}🎧)`]);
});
