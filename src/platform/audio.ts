import {
  createAudioPlayer,
  getRecordingPermissionsAsync,
  RecordingPresets,
  requestRecordingPermissionsAsync,
  setAudioModeAsync,
  useAudioRecorder,
} from 'expo-audio';
import { isCallAudioOn } from './callMedia';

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

export const mayRecord = async (): Promise<boolean> =>
  (await getRecordingPermissionsAsync()).granted || (await requestRecordingPermissionsAsync()).granted;

/** A silenced phone plays what somebody starts by hand. A call keeps the mode that it has set. */
export async function setRecording(allowsRecording: boolean): Promise<void> {
  if (!isCallAudioOn()) await setAudioModeAsync({ allowsRecording, playsInSilentMode: true });
}

export interface VoicePlayer {
  play(): Promise<void>;
  pause(): void;
  release(): void;
}

/** Plays a sound of the device. At its end, or where it can't be played, it stands at the start again. */
export function openVoice(address: string, onEnd: () => void): VoicePlayer {
  const player = createAudioPlayer({ uri: address });
  const listening = player.addListener('playbackStatusUpdate', ({ didJustFinish, error }) => {
    if (!didJustFinish && !error) return;
    player.seekTo(0).catch(() => {});
    onEnd();
  });
  return {
    async play() {
      await setRecording(false);
      player.play();
    },
    pause: () => player.pause(),
    release() {
      listening.remove();
      player.remove();
    },
  };
}
