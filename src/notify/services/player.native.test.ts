import { expect, it, vi } from 'vitest';
import { openVoice, setRecording } from '../../platform/audio';
import type { ChatSession } from '../../session/ChatSession';
import { DEFAULT_SOUNDS } from '../sounds';
import { esquecerSom, pararSom, tocarSom } from './player';

// The phone's own files of `src/platform/`; only the packages under them are played.

const device = vi.hoisted(() => ({ done: [] as string[], files: new Set<string>(), isFull: false }));

vi.mock('expo-document-picker', () => ({}));
vi.mock('../../platform/callMedia', () => ({ isCallAudioOn: () => false }));
vi.mock('expo-audio', () => ({
  RecordingPresets: {},
  setAudioModeAsync: async (mode: { playsInSilentMode: boolean }) => mode.playsInSilentMode || device.done.push('mix'),
  createAudioPlayer: ({ uri }: { uri: string }) => ({
    ...Object.fromEntries(['addListener', 'seekTo', 'pause', 'remove'].map((name) => [name, async () => {}])),
    volume: 1,
    play() {
      device.done.push(`${uri.split(',')[0]} ${this.volume}`);
    },
  }),
}));
vi.mock('expo-file-system', () => ({
  Paths: { cache: { uri: 'cache', toString: () => 'cache' } },
  File: function File(...path: string[]) {
    const uri = path.join('/');
    return {
      uri,
      exists: device.files.has(uri),
      create: () => device.files.add(uri),
      write: async () => device.isFull && Promise.reject(new Error('no space')),
      delete: () => device.files.delete(uri),
    };
  },
}));

const soundBytes = vi.fn(async () => new Uint8Array(1));
const session = { inCall: null, soundPrefs: () => DEFAULT_SOUNDS, soundBytes } as unknown as ChatSession;

async function played(sound: string, volume = 1) {
  device.done.length = 0;
  await tocarSom(sound, volume, session);
  return device.done;
}

it('plays from a file, from memory where none can be written, and tries a download again', async () => {
  expect(await played('sino', 0)).toEqual([]);
  expect(await played('sino', 1.7)).toEqual(['mix', 'cache/vorla-sons/pacote-sino.wav 1']);
  soundBytes.mockRejectedValueOnce(new Error('sem conexão'));
  expect(await played('mxc://servidor/../AbC')).toEqual([]);
  expect(await played('mxc://servidor/../AbC', 0.5)).toContain('cache/vorla-sons/proprio-mxc_servidor_AbC.mp3 0.5');
  esquecerSom('mxc://servidor/../AbC');
  device.isFull = true;
  expect(await played('gota')).toContain('data:audio/wav;base64 1');
  expect([...device.files]).toEqual(['cache/vorla-sons/pacote-sino.wav']);
  expect((await Promise.all([played('espera'), pararSom('espera')]))[0]).toEqual(['mix']);
});

it('leaves the audio mode alone while a voice message is recorded or played', async () => {
  await setRecording(true);
  expect(await played('sino')).not.toContain('mix');
  await setRecording(false);
  const voice = openVoice('voz', () => {});
  await voice.play();
  expect(await played('sino')).not.toContain('mix');
  voice.pause();
  expect(await played('sino')).toContain('mix');
});
