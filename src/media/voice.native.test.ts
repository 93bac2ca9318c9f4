import { createElement } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { mixSounds, openVoice } from '../platform/sound/voiceMessages';
import { audio } from '../platform/standIns/audio.testing';
import { cached } from '../platform/standIns/disk.testing';
import { refused } from '../platform/standIns/permissions.testing';
import { draw, settle, system } from '../platform/standIns/system.testing';
import { setupMidia } from './services/setupMidia';
import { useVoiceRecorder, type VoiceRecorder } from './services/useVoiceRecorder';

// Has to come before the tests: the recorder deletes its temporary files through the local media
// store that is set here.
setupMidia();
// Setting the system time replaces `Date` until the real timers are restored.
afterEach(() => void vi.useRealTimers());

const onLeft = vi.fn();
let recorder: VoiceRecorder;

function Composer() {
  recorder = useVoiceRecorder(onLeft);
  return null;
}

it('keeps the recording of a screen that is left, with the length that was recorded, and no file of it', async () => {
  const screen = await draw(createElement(Composer));
  vi.setSystemTime(5000);
  await recorder.start();
  vi.setSystemTime(8000);
  // Recorded from 5,000 to 8,000, so 3,000 ms count. The 82 seconds until the screen is left must
  // not.
  audio.recorder!.pause();
  vi.setSystemTime(90_000);
  await settle(screen.unmount);
  // The unmount cannot await the recorder's stop, so `onLeft` is called some time later.
  await vi.waitUntil(() => onLeft.mock.lastCall);
  expect(onLeft.mock.lastCall![0]).toMatchObject({ ms: 3000, blob: { size: 3, type: 'audio/mp4' } });
  expect(cached()).toEqual([]);
});

it('records nothing with a refused or a busy microphone, and heeds a silenced phone afterwards', async () => {
  await draw(createElement(Composer));
  refused.add('microphone');
  await expect(recorder.start()).rejects.toThrow('Sem permissão para o microfone');
  // Without this the next start would fail at the permission and never reach the busy microphone.
  refused.clear();
  audio.isMicrophoneBusy = true;
  await expect(recorder.start()).rejects.toThrow('Microfone indisponível ou bloqueado');
  await mixSounds();
  // Both failed starts must have ended the recording mode, or the last request would not be the
  // one to mix.
  expect(system.asked.at(-1)).toBe('mix');
});

it('plays a voice message once, and not beyond its screen', async () => {
  const onEnd = vi.fn();
  const voice = openVoice('voz', onEnd);
  const [player] = audio.players;
  await voice.play();
  player!.reachEnd();
  expect([player!.sounds, onEnd.mock.calls.length]).toEqual([false, 1]);

  await voice.play();
  expect(player!.sounds).toBe(true);
  // The release comes while `play` is still under way; the sound must not start after it.
  await Promise.all([voice.play(), voice.release()]);
  expect(player!.sounds).toBe(false);
});
