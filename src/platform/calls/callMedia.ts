import { activateKeepAwakeAsync, deactivateKeepAwake } from 'expo-keep-awake';
import type { Room } from 'livekit-client';
import { ignore } from '../../base/ignore';
import { own } from '../../base/json';

export interface MediaDevice {
  deviceId: string;
  label: string;
}

const OUTPUT_LABELS = {
  speaker: 'Alto-falante',
  force_speaker: 'Alto-falante',
  earpiece: 'Fone do celular',
  headset: 'Fone de ouvido',
  bluetooth: 'Bluetooth',
  default: 'Padrão do sistema',
};

/** Lazy-loaded with the first call, since the package imports the media client. */
let native: typeof import('@livekit/react-native') | undefined;

/** Polyfills the WebRTC globals that the media client expects of a browser. */
export async function setupMedia(): Promise<void> {
  if (native) return;
  const loaded = await import('@livekit/react-native');
  if (!native) {
    // The package would replace the URL parser with one that leaves host names as they were typed.
    const { URL, URLSearchParams } = globalThis;
    loaded.registerGlobals();
    Object.assign(globalThis, { URL, URLSearchParams });
  }
  native = loaded;
}

/** For callers that hold a track: by then the package has loaded. */
export const nativeMedia = () => native!;

let hasAudio = false;

/** Whether a call owns the phone's audio session: nothing else may change its mode then. */
export const isCallAudioOn = (): boolean => hasAudio;

/**
 * Starts the audio session of a call or a live, and keeps the screen on: once it is dark, Android soon cuts microphone
 * and camera.
 */
export async function startAudio(): Promise<void> {
  if (hasAudio) return;
  hasAudio = true;
  ignore(activateKeepAwakeAsync());
  await setupMedia();
  if (hasAudio) await native?.AudioSession.startAudioSession();
}

export async function stopAudio(): Promise<void> {
  hasAudio = false;
  ignore(deactivateKeepAwake());
  await native?.AudioSession.stopAudioSession();
}

export async function audioOutputs(): Promise<MediaDevice[]> {
  const ids = await native?.AudioSession.getAudioOutputs().catch(() => undefined);
  return (ids ?? []).map((deviceId) => ({ deviceId, label: own(OUTPUT_LABELS, deviceId) ?? deviceId }));
}

export const selectAudioOutput = async (id: string): Promise<void> => native?.AudioSession.selectAudioOutput(id);

/** Plays the other participants' audio; called before the room connects. A phone does that by itself. */
export function playRemoteSound(_room: Room): void {}
