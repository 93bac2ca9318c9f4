import { expect, it, vi } from 'vitest';
import { openVoice, setRecording } from '../../platform/sound/voiceMessages';
import { audio } from '../../platform/standIns/audio.testing';
import { CACHE, cached, contentAt, disk, files } from '../../platform/standIns/disk.testing';
import { picker } from '../../platform/standIns/pictures.testing';
import { system } from '../../platform/standIns/system.testing';
import type { ChatSession } from '../../session/ChatSession';
import { DEFAULT_SOUNDS } from '../sounds';
import { escolherArquivoDeSom, esquecerSom, pararSom, tocarSom } from './player';

const soundBytes = vi.fn(async () => new Uint8Array(1));
const session = { inCall: null, soundPrefs: () => DEFAULT_SOUNDS, soundBytes, atEnd() {} } as unknown as ChatSession;

async function played(sound: string, volume = 1) {
  // Emptied in place: the array handed back is the live one, and the next call clears it.
  system.asked.length = 0;
  await tocarSom(sound, volume, session);
  return system.asked;
}

it('plays from a file, from memory where none can be written, and tries a download again', async () => {
  expect(await played('sino', 0)).toEqual([]);
  const bell = `${CACHE}vorla-sons/pacote-sino.wav`;
  // The app was killed while it wrote the file.
  files.set(bell, new Uint8Array(1));
  expect(await played('sino', 1.7)).toEqual(['mix', `play ${bell} 1`]);
  expect(contentAt(bell).length).toBeGreaterThan(1);
  soundBytes.mockRejectedValueOnce(new Error('sem conexão'));
  expect(await played('mxc://servidor/../AbC')).toEqual([]);
  expect(await played('mxc://servidor/../AbC', 0.5)).toContain(
    `play ${CACHE}vorla-sons/proprio-mxc_servidor_AbC.mp3 0.5`,
  );
  esquecerSom('mxc://servidor/../AbC');
  disk.isFull = true;
  expect(await played('gota')).toContain('play data:audio/wav;base64 1');
  expect(cached()).toEqual([bell]);
  // `pararSom` runs while the play still waits for its address. The mix is asked for, but the turn
  // is gone by then, so no `play` follows.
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

it('measures a chosen sound, and keeps neither its copy nor a player', async () => {
  expect(await escolherArquivoDeSom()).toBeNull();
  picker.choice = { name: 'Meu toque.m4a', mimeType: 'audio/x-m4a', bytes: new Uint8Array(5) };
  expect(await escolherArquivoDeSom()).toMatchObject({ name: 'Meu toque', type: 'audio/mp4', size: 5, seconds: 2.5 });
  expect([cached(), audio.players]).toMatchObject([[], [{ isReleased: true }]]);
});
