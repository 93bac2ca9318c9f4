import {
  type AudioRecorder,
  createAudioPlayer,
  getRecordingPermissionsAsync,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
  useAudioRecorder,
} from 'expo-audio';
import { ignore } from '../../base/ignore';
import { within } from '../../base/promises';
import { isCallAudioOn } from '../calls/callMedia';

const VOICE = {
  ...RecordingPresets.HIGH_QUALITY!,
  numberOfChannels: 1,
  bitRate: 48_000,
  sampleRate: 44_100,
  isMeteringEnabled: true,
  web: { mimeType: 'audio/webm' },
};

/** Records with the device's microphone; a phone as MPEG-4 audio, a browser in a format of its own. */
export const useRecorder = () => useAudioRecorder(VOICE);

/**
 * A browser ends a recording by itself when its microphone is unplugged. The package's `stop` would then wait forever for
 * data that has come already: here it gets them again.
 */
export async function prepare(recorder: AudioRecorder): Promise<void> {
  await recorder.prepareToRecordAsync();
  const { mediaRecorder } = recorder as { mediaRecorder?: MediaRecorder };
  mediaRecorder?.addEventListener('dataavailable', (event) => {
    mediaRecorder.stop = () => void mediaRecorder.dispatchEvent(event);
  });
}

/** A recorder is released on unmount, and its file's address with it. This delays that until `work` has ended. */
export function keepUntil(recorder: AudioRecorder, work: Promise<unknown>): void {
  const release = recorder.release.bind(recorder);
  const ended = work.catch(() => {});
  recorder.release = () => ignore(ended.then(release));
}

export const mayRecord = async (): Promise<boolean> =>
  (await getRecordingPermissionsAsync()).granted || (await requestRecordingPermissionsAsync()).granted;

/** The voice messages that are being played or recorded. */
const voices = new Set<object | 'recording'>();

/** Voice messages play in silent mode too, since somebody starts them by hand. A call keeps its own audio mode. */
async function setVoiceMode(allowsRecording: boolean): Promise<void> {
  if (!isCallAudioOn()) await setAudioModeAsync({ allowsRecording, playsInSilentMode: true });
}

export function setRecording(isOn: boolean): Promise<void> {
  if (isOn) voices.add('recording');
  else voices.delete('recording');
  return setVoiceMode(isOn);
}

export const isRecording = (): boolean => voices.has('recording');

/** For the app's own sounds, which respect silent mode and mix with other apps. A voice message keeps its mode. */
export async function mixSounds(): Promise<void> {
  if (voices.size || isCallAudioOn()) return;
  await setAudioModeAsync({ playsInSilentMode: false, interruptionMode: 'mixWithOthers', allowsRecording: false });
}

export interface VoicePlayer {
  play(): Promise<void>;
  pause(): void;
  release(): void;
}

/** Plays a local audio file. At its end, or after a failure, it is rewound. */
export function openVoice(address: string, onEnd: (failed: boolean) => void): VoicePlayer {
  const player = createAudioPlayer({ uri: address });
  const listening = player.addListener('playbackStatusUpdate', ({ didJustFinish, error }) => {
    if (!didJustFinish && !error) return;
    voices.delete(player);
    // Else a phone's player would play on from the start.
    player.pause();
    player.seekTo(0).catch(() => {});
    onEnd(!!error);
  });
  return {
    async play() {
      voices.add(player);
      await setVoiceMode(false);
      if (voices.has(player)) player.play();
    },
    pause() {
      voices.delete(player);
      player.pause();
    },
    release() {
      voices.delete(player);
      listening.remove();
      player.release();
    },
  };
}

const MEASURE_MS = 3000;

/** The length of an audio file in seconds; none if reading it fails or times out. */
export async function duracao(address: string): Promise<number | undefined> {
  const player = createAudioPlayer({ uri: address });
  let listening: { remove(): void } | undefined;
  const loaded = new Promise<number>((resolve) => {
    listening = player.addListener('playbackStatusUpdate', ({ isLoaded, duration }) => {
      if (isLoaded && duration > 0) resolve(duration);
    });
  });
  const seconds = (await within(MEASURE_MS, loaded)) ?? player.duration;
  listening?.remove();
  player.release();
  return seconds > 0 ? seconds : undefined;
}
