import type { Room } from 'livekit-client';
import { own } from '../base/json';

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

/** The package imports the media client, so it waits for the first call too. */
let native: typeof import('@livekit/react-native') | undefined;

/** Gives the runtime what the media client expects of a browser. */
export async function setupMedia(): Promise<void> {
  if (native) return;
  const loaded = await import('@livekit/react-native');
  if (!native) loaded.registerGlobals();
  native = loaded;
}

/** For who holds a track: the package is there by then. */
export const nativeMedia = () => native!;

let hasAudio = false;

/** The phone's sound belongs to a call: nothing else may change its mode. */
export const isCallAudioOn = (): boolean => hasAudio;

/** Turns the phone's sound into that of a call. */
export async function startAudio(): Promise<void> {
  if (hasAudio) return;
  hasAudio = true;
  await setupMedia();
  if (hasAudio) await native?.AudioSession.startAudioSession();
}

export async function stopAudio(): Promise<void> {
  hasAudio = false;
  await native?.AudioSession.stopAudioSession();
}

export async function audioOutputs(): Promise<MediaDevice[]> {
  const ids = await native?.AudioSession.getAudioOutputs().catch(() => undefined);
  return (ids ?? []).map((deviceId) => ({ deviceId, label: own(OUTPUT_LABELS, deviceId) ?? deviceId }));
}

export const selectAudioOutput = async (id: string): Promise<void> => native?.AudioSession.selectAudioOutput(id);

/** Lets the others of a room be heard, before it connects. A phone plays them by itself. */
export function playRemoteSound(_room: Room): void {}
