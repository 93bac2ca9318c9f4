import { DisconnectReason } from 'livekit-client';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { ApiError } from '../../api/ProductApi';
import type { LiveAccess } from '../../api/posts';
import { LIVE_REACTION_TOPIC, LIVE_STAGE_TOPIC } from '../live';
import { LIVE_CHAT_TOPIC } from '../liveChat';
import { canReopen, liveNotice } from '../liveView';
import { LiveController, type LiveOptions } from './LiveController';
import { carregarLivekit } from './livekit';
import { script } from './scriptedRoom.testing';

vi.mock('livekit-client', async (real) => ({
  ...(await real()),
  Room: (await import('./scriptedRoom.testing')).ScriptedRoom,
  isE2EESupported: () => true,
}));
vi.mock('./livekit', async (real) => {
  const loader = await real<typeof import('./livekit')>();
  return { ...loader, carregarLivekit: () => script.pass('load').then(loader.carregarLivekit) };
});

beforeEach(async () => {
  script.reset();
  await carregarLivekit();
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const room = () => script.rooms.at(-1)!;
const receive = (topic: string, data: unknown, sender?: object) =>
  room().emit(
    'dataReceived',
    new TextEncoder().encode(typeof data === 'string' ? data : JSON.stringify(data)),
    sender,
    0,
    topic,
  );
const permit = (canPublish: boolean, canPublishData = true) =>
  room().emit(
    'participantPermissionsChanged',
    {},
    Object.assign(room().localParticipant, { permissions: { canPublish, canPublishData } }),
  );

function controller(given?: Partial<LiveAccess>) {
  const access = { token: 't', host: false, stage: false, identity: '@eu:s', ...given };
  const api = {
    liveToken: vi.fn(() => script.pass('token').then(() => ({ ...access }))),
    endLive: vi.fn(async () => {}),
  };
  return { live: new LiveController(api, 'ws://media'), api, access };
}

async function opened(access?: Partial<LiveAccess>, options?: LiveOptions) {
  const made = controller(access);
  await made.live.open('p', { author: access?.host ? '@eu:s' : '@ana:s', ...options });
  return made;
}

function expectNothingLeft(live: LiveController) {
  expect(script.capturing()).toEqual([]);
  expect(script.rooms.filter(({ isConnected }) => isConnected)).toEqual([]);
  expect(vi.getTimerCount()).toBe(0);
  expect(live.current).toMatchObject({ mic: false, cam: false, tiles: [] });
}

describe.each(['token', 'load', 'connect', 'microphone', 'camera', 'publish'] as const)(
  'closed while waiting for %s',
  (step) => {
    it.each([undefined, new Error('late')])('a host stays off the air (%s)', async (failure) => {
      const { live } = controller({ host: true });
      const go = script.stall(step);
      const opening = live.open('p');
      await settle();
      await live.close(false);
      go(failure);
      await opening;
      expectNothingLeft(live);
      expect([live.current.status, live.current.error]).toEqual(['idle', undefined]);
    });

    it('a guest stays off the stage', async () => {
      const { live, access } = await opened();
      access.stage = true;
      const go = script.stall(step);
      const joining = live.joinStage();
      await settle();
      await live.close(false);
      go();
      await joining;
      expectNothingLeft(live);
      expect(live.current.status).toBe('idle');
    });
  },
);

it('opens only the second of two', async () => {
  const { live, api } = controller();
  await Promise.all([live.open('a'), live.open('b')]);
  expect([api.liveToken.mock.calls, script.rooms.length, live.current.status]).toEqual([[['b']], 1, 'live']);
});

it.each([
  ['token', new ApiError(409, { error: 'Esta live ainda não começou.' }), 'Esta live ainda não começou.', true],
  ['token', new ApiError(410, {}), 'A live terminou.', false],
  ['token', new TypeError('Failed to fetch'), 'Sem conexão com o servidor; tente de novo daqui a pouco', true],
  ['connect', new Error('could not establish signal connection'), 'Não foi possível abrir a live', true],
] as const)('tells of a failed %s: %s', async (step, failure, notice, again) => {
  script.stall(step)(failure);
  const { live } = await opened();
  expect([liveNotice(live.current), canReopen(live.current)]).toEqual([notice, again]);
});

it.each([
  ['microphone', 'Microfone indisponível ou bloqueado', ['camera']],
  ['camera', 'Câmera indisponível ou bloqueada', ['microphone']],
] as const)('goes on the air without a %s, and says so', async (device, error, sending) => {
  script.fail(device);
  const { live } = await opened({ host: true });
  expect([live.current.status, live.current.error, script.sending()]).toEqual(['live', error, sending]);
  script.stall(device)();
  await (device === 'camera' ? live.toggleCam() : live.toggleMic());
  expect([live.current.error, script.sending().length]).toEqual([undefined, 2]);
});

it.each([
  [DisconnectReason.ROOM_DELETED, 'A live terminou.', false],
  [DisconnectReason.SIGNAL_CLOSE, 'A conexão com a live caiu.', true],
  [DisconnectReason.DUPLICATE_IDENTITY, 'Você abriu esta live em outro aparelho.', true],
  [DisconnectReason.PARTICIPANT_REMOVED, 'Você não pode mais participar desta live.', true],
])('loses the room for reason %i', async (reason, notice, again) => {
  const { live } = await opened({ host: true });
  room().emit('connectionStateChanged', 'reconnecting');
  expect(live.current.reconnecting).toBe(true);
  room().emit('disconnected', reason);
  await settle();
  expect(live.current.reconnecting).toBeUndefined();
  expect([liveNotice(live.current), canReopen(live.current)]).toEqual([notice, again]);
  expectNothingLeft(live);
});

it('sends no microphone during a call, whichever came first, and opens it afterwards only when asked', async () => {
  const { live } = controller({ host: true });
  await live.holdMic(true);
  await live.open('p');
  await live.toggleMic();
  expect([script.sending(), live.current.error]).toEqual([['camera'], expect.stringContaining('em uma chamada')]);
  await live.holdMic(false);
  expect([script.sending(), live.current.error]).toEqual([['camera'], undefined]);

  // Race: the call begins while the microphone is still opening.
  const go = script.stall('microphone');
  const opening = live.toggleMic();
  await settle();
  const holding = live.holdMic(true);
  go();
  await Promise.all([opening, holding]);
  expect(script.sending()).toEqual(['camera']);
  await live.holdMic(false);
  await live.toggleMic();
  expect(script.sending().length).toBe(2);
});

it('ends over a dead connection, tells when that fails, also after the screen has gone, and tries again', async () => {
  const { live, api } = await opened({ host: true });
  script.stall('data');
  api.endLive.mockRejectedValueOnce(new ApiError(500, { error: 'fora do ar' }));
  const ending = live.close(true, 'p');
  await settle(1000);
  expect([await ending, liveNotice(live.current)]).toEqual([false, 'Não deu para encerrar a live: fora do ar']);
  expectNothingLeft(live);
  expect([await live.close(true, 'p'), api.endLive.mock.calls.length]).toEqual([true, 2]);

  api.endLive.mockRejectedValueOnce(new ApiError(500, { error: 'fora do ar' }));
  const late = expect(live.close(true, 'p')).rejects.toThrow('Não deu para encerrar a live: fora do ar');
  await live.close(false);
  await late;
});

it('steps on the stage once it may, frees the devices on leaving, and leaves when the right is taken', async () => {
  const { live, access } = await opened();
  await live.joinStage();
  expect([live.current.error, script.capturing()]).toEqual(['O pedido ainda não foi aceito', []]);
  access.stage = true;
  await live.joinStage();
  expect(script.rooms.map(({ isConnected }) => isConnected)).toEqual([false, true]);
  expect(live.current).toMatchObject({ status: 'live', onStage: true, source: 'camera', error: undefined });
  await live.leaveStage();
  expect([live.current.stage, live.current.onStage, script.capturing()]).toEqual([true, false, []]);
  permit(true);
  await live.joinStage();
  expect([script.rooms.length, script.sending()]).toEqual([2, ['microphone', 'camera']]);
  await live.toggleMic();
  await live.toggleCam();
  expect([live.current.onStage, script.capturing()]).toEqual([false, []]);
  await live.joinStage();
  permit(false, false);
  await settle();
  expect([live.current.stage, live.current.chatOn, script.capturing()]).toEqual([false, false, []]);
});

it('frees the devices of a guest who leaves the stage while a lost connection comes back', async () => {
  const { live } = await opened({ stage: true });
  await live.joinStage();
  await room().returns(() => {
    live.leaveStage();
    return settle();
  });
  await settle();
  expect([live.current.onStage, script.capturing()]).toEqual([false, []]);
});

it('believes only the author about the stage, and nobody about a name', async () => {
  const { live } = await opened();
  const [ana, rui] = [room().comes('@ana:s'), room().comes('@rui:s')];
  const signals: unknown[] = [];
  live.onSignal((signal) => signals.push(signal));
  for (const sender of [rui, undefined]) receive(LIVE_STAGE_TOPIC, { t: 'ended' }, sender);
  receive(LIVE_CHAT_TOPIC, { id: '1', name: 'ana', text: 'oi' }, rui);
  expect([signals, live.current.endedByHost]).toEqual([[], undefined]);
  expect(live.current.chat).toMatchObject([{ from: '@rui:s', name: '@rui:s' }]);
  receive(LIVE_STAGE_TOPIC, { t: 'ended' }, ana);
  expect([signals, live.current.endedByHost]).toEqual([[{ t: 'ended' }], true]);
});

it('drops junk, thins a flood, and hears no chat where there is none', async () => {
  const { live } = await opened({ chat: false });
  const [ana, rui] = [room().comes('@ana:s'), room().comes('@rui:s')];
  const heard: string[] = [];
  live.onReaction(({ from }) => heard.push(from));
  live.onSignal(() => heard.push('signal'));
  const before = live.current;
  for (const topic of [LIVE_CHAT_TOPIC, LIVE_REACTION_TOPIC, LIVE_STAGE_TOPIC])
    for (const junk of ['{', 'null', '[]', `{"t":"ended","e":"🔥","x":"${'x'.repeat(5000)}"}`])
      receive(topic, junk, ana);
  receive(LIVE_REACTION_TOPIC, { e: '💩' }, ana);
  receive(LIVE_CHAT_TOPIC, { id: '1', text: 'oi' }, rui);
  expect([heard, live.current === before, await live.sendChat('oi', 'eu')]).toEqual([[], true, false]);
  for (let count = 0; count < 500; count++) receive(LIVE_REACTION_TOPIC, { e: '🔥' }, rui);
  receive(LIVE_REACTION_TOPIC, { e: '🔥' }, ana);
  expect(heard).toEqual([...Array(10).fill('@rui:s'), '@ana:s']);
});

it('sends five reactions a second, and tells of a chat line that did not go', async () => {
  const { live } = await opened();
  const sent = await Promise.all(['💩', ...Array(6).fill('🔥')].map((emoji) => live.sendReaction(emoji)));
  expect(sent).toEqual([false, true, true, true, true, true, false]);
  await settle(1000);
  expect(await live.sendReaction('🔥')).toBe(true);
  script.fail('data');
  expect([await live.sendChat('oi', 'eu'), live.current.error]).toEqual([
    false,
    'Não foi possível mandar no chat ao vivo',
  ]);
  script.stall('data')();
  await live.sendChat(' oi ', 'eu');
  expect(live.current).toMatchObject({ error: undefined, chat: [{ text: 'oi', from: '@eu:s' }] });
});

it('shares a capture that is handed in, and returns to the camera when it ends or none is given', async () => {
  const capture = Object.assign(new EventTarget(), { kind: 'video', readyState: 'live', stop: vi.fn() });
  const { live } = await opened({ host: true }, { source: 'game', screenTracks: [capture as never] });
  expect([live.current.source, script.sending()]).toEqual(['game', ['microphone']]);
  capture.dispatchEvent(new Event('ended'));
  await settle();
  expect([live.current.source, live.current.cam, capture.stop.mock.calls.length]).toEqual(['camera', true, 1]);
  await live.setSource('screen');
  expect(live.current).toMatchObject({
    source: 'camera',
    cam: true,
    error: 'Compartilhamento de tela cancelado ou não suportado',
  });
  await live.useDevice('videoinput', 'costas');
  expect(room().getActiveDevice('videoinput')).toBe('costas');
});

it('encrypts when it is given a way for the keys', async () => {
  const transport = { ready: () => true, send: async () => {}, onKey: () => () => {} };
  const live = new LiveController(controller({ host: true }).api, 'ws://media', {
    e2ee: { transport, worker: () => ({}) as Worker },
  });
  vi.useRealTimers();
  await live.open('p');
  expect([!!room().options.e2ee, live.current.e2ee?.status]).toEqual([true, 'on']);
  await live.close(false);
  expect(live.current.e2ee).toBeUndefined();
});
