import { createElement } from 'react';
import { act, create, type ReactTestRenderer } from 'react-test-renderer';
import { expect, it, vi } from 'vitest';
import { setRecording } from '../platform/audio';
import { audioOutputs, selectAudioOutput, startAudio, stopAudio } from '../platform/callMedia';
import { TrackView } from '../platform/TrackView';
import { CallBar } from './screens/CallBar';
import { CallController } from './services/CallController';
import { carregarLivekit, livekitCarregado, lk } from './services/livekit';

// The phone's own files of `src/platform/`; only the packages under them are played.

const { done, registerGlobals } = vi.hoisted(() => ({ done: [] as string[], registerGlobals: vi.fn() }));

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
vi.mock('react-native', () => ({
  ...{ View: 'View', Text: 'Text', Pressable: 'Pressable' },
  Platform: { OS: 'android' },
  StyleSheet: { create: (styles: object) => styles },
  useColorScheme: () => 'dark',
}));
vi.mock('../ui/Icon', () => ({ Icon: 'Icon' }));
vi.mock('expo-audio', () => ({ RecordingPresets: {}, setAudioModeAsync: async () => done.push('mode') }));
vi.mock('livekit-client', () => ({ loadedAfter: registerGlobals.mock.calls.length }));
vi.mock('@livekit/react-native', () => ({
  registerGlobals,
  VideoView: 'VideoView',
  AudioSession: {
    startAudioSession: async () => done.push('start'),
    stopAudioSession: async () => done.push('stop'),
    selectAudioOutput: async (id: string) => done.push(id),
    getAudioOutputs: async () => ['force_speaker', 'constructor'],
  },
}));

async function drawn(...element: Parameters<typeof createElement<never>>) {
  let screen!: ReactTestRenderer;
  await act(() => {
    screen = create(createElement(...element));
  });
  return screen;
}

it('loads the media client once, after its globals, and again when that failed', async () => {
  expect(lk).toThrow();
  registerGlobals.mockImplementationOnce(() => {
    throw new Error('no module');
  });
  const call = new CallController({ callToken: vi.fn() }, '');
  await call.join('!r');
  expect(call.getState().error).toMatch(/^Não foi possível carregar o módulo de chamadas/);
  expect(livekitCarregado()).toBe(false);
  await Promise.all([carregarLivekit(), carregarLivekit()]);
  expect(lk()).toMatchObject({ loadedAfter: 2 });

  const track = {};
  const { root } = await drawn(TrackView as never, { track, mirror: true } as never);
  expect(root.findByType('VideoView' as never).props).toMatchObject({ videoTrack: track, mirror: true });
});

it('gives the sound to a call, whose mode no voice message changes', async () => {
  await Promise.all([startAudio(), startAudio()]);
  await setRecording(true);
  expect((await audioOutputs()).map(({ label }) => label)).toEqual(['Alto-falante', 'constructor']);
  await selectAudioOutput('earpiece');
  await stopAudio();
  await setRecording(true);
  expect(done).toEqual(['start', 'earpiece', 'stop', 'mode']);
});

it('shows a call as a bar that mutes, leaves and leads back', async () => {
  const call = new CallController({ callToken: vi.fn() }, '');
  const onOpen = vi.fn();
  const state = { ...call.getState(), status: 'connected', micOn: true, startedAt: Date.now() - 65_000 };
  const screen = await drawn(CallBar as never, { call, state, title: '#pedal', onOpen } as never);
  expect(JSON.stringify(screen.toJSON())).toContain('Em chamada · #pedal · 1:0');
  for (const label of ['Voltar para a chamada', 'Desligar microfone', 'Sair da chamada'])
    screen.root.findByProps({ 'aria-label': label }).props.onPress();
  expect(onOpen).toHaveBeenCalled();
  expect(call.getState()).toMatchObject({ status: 'ended', prefs: { mic: false } });
  await act(() => screen.unmount());
});
