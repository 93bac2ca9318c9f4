import type { Room } from 'livekit-client';
import { ignore } from '../../base/ignore';
import { readyAudio } from '../sound/readyPlayers.web';
import type * as native from './callMedia';

export type { MediaDevice } from './callMedia';

export const setupMedia: typeof native.setupMedia = async () => {};
export const isCallAudioOn: typeof native.isCallAudioOn = () => false;
export const startAudio: typeof native.startAudio = async () => {};
export const stopAudio: typeof native.stopAudio = async () => {};

const playing = new Set<Room>();
let output: string | undefined;

/** Disconnects as the page closes: the server would otherwise wait for it to reconnect. */
function leaveAll(): void {
  for (const room of playing) ignore(room.disconnect());
}

/** Empty in a browser that leaves the choice of the output to the system. */
export const audioOutputs: typeof native.audioOutputs = async () => {
  if (!('setSinkId' in AudioContext.prototype)) return [];
  const devices = await navigator.mediaDevices?.enumerateDevices().catch(() => undefined);
  return (devices ?? []).filter(({ kind, deviceId }) => kind === 'audiooutput' && deviceId);
};

export const selectAudioOutput: typeof native.selectAudioOutput = async (id) => {
  await Promise.all([...playing].map((room) => room.switchActiveDevice('audiooutput', id)));
  output = id;
};

/** A track is heard only through an audio element. That needs no place in the DOM, so the sound outlives screens. */
export const playRemoteSound: typeof native.playRemoteSound = (room) => {
  room
    .on('trackSubscribed', (track) => track.kind === 'audio' && track.attach(readyAudio()))
    .on('trackUnsubscribed', (track) => track.kind === 'audio' && track.detach())
    .on('audioPlaybackChanged', () => {
      // Blocked by the autoplay policy, or more people spoke since the last click than elements were ready.
      if (!room.canPlaybackAudio) addEventListener('click', () => ignore(room.startAudio()), { once: true });
    })
    .on('connected', () => {
      playing.add(room);
      addEventListener('pagehide', leaveAll);
      if (output) ignore(room.switchActiveDevice('audiooutput', output));
    })
    .on('disconnected', () => playing.delete(room));
};
