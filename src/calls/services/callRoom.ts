// Translates between the media client's room and the records of a call.

import type { Participant, Room, RoomOptions, Track } from 'livekit-client';
import { type Json, oneOf } from '../../base/json';
import { nickOf } from '../../text/nick';
import { type CallTile, QUALITIES } from '../callState';
import type { CallPrefs } from '../prefs';
import { lk } from './livekit';
import { videoOf } from './mediaRoom';

export function roomOptions({ echo, noise, gain, video, devices }: CallPrefs): RoomOptions {
  // Reached through `lk()` when the options are made; the import of the library above brings in
  // types only.
  const { h360, h720, h1080 } = lk().VideoPresets;
  // Any setting other than 360p and 1080p gives 720p.
  const { resolution } = video === '360p' ? h360 : video === '1080p' ? h1080 : h720;
  // A device is named only if the user chose one; without `deviceId` the choice is left to the
  // platform.
  return {
    webAudioMix: typeof AudioContext !== 'undefined',
    audioCaptureDefaults: {
      echoCancellation: echo,
      noiseSuppression: noise,
      autoGainControl: gain,
      ...(devices.audioinput && { deviceId: devices.audioinput }),
    },
    videoCaptureDefaults: { resolution, ...(devices.videoinput && { deviceId: devices.videoinput }) },
    publishDefaults: { simulcast: true, videoCodec: 'vp8', dtx: true, red: true },
  };
}

function tileOf(person: Participant, isLocal: boolean): CallTile {
  const camera = videoOf(person, 'camera');
  return {
    id: person.identity,
    name: nickOf(person.identity, person.name),
    isLocal,
    speaking: person.isSpeaking,
    micOn: person.isMicrophoneEnabled,
    camOn: !!camera,
    camera,
    screen: videoOf(person, 'screen_share'),
    quality: oneOf(QUALITIES, person.connectionQuality, 'unknown'),
  };
}

/** Whether `changes` would leave the record as it is. */
export const holds = <T extends object>(record: T, changes: Partial<T>): boolean =>
  Object.entries(changes).every(([key, value]) => record[key as keyof T] === value);

/** The room's participants. Unchanged tiles, and an unchanged list, keep their identity from `before`. */
export function tilesOf({ localParticipant, remoteParticipants }: Room, before: CallTile[]): CallTile[] {
  const known = new Map(before.map((tile) => [tile.id, tile]));
  // The local participant is put first, which is why place 0 means `isLocal`.
  const tiles = [localParticipant, ...remoteParticipants.values()].map((person, place) => {
    const [tile, old] = [tileOf(person, place === 0), known.get(person.identity)];
    // If one of three people starts to speak, only that tile is new and the other two are reused.
    // `holds` compares with `===`, so `camera` and `screen` must also be the same objects.
    return old && holds(old, tile) ? old : tile;
  });
  // Compares place by place, so a changed order gives a new list as well. If nothing changed,
  // `before` itself is returned, and an identity check is enough to skip work.
  return tiles.length === before.length && tiles.every((tile, place) => tile === before[place]) ? before : tiles;
}

/** The WebRTC statistics of every track that gives some. */
export const reportsOf = ({ localParticipant, remoteParticipants }: Room): Promise<Json[][]> =>
  Promise.all(
    [localParticipant, ...remoteParticipants.values()]
      .flatMap((person) => person.getTrackPublications())
      .map(async ({ track }) => {
        // A publication may have no track, and reading the statistics may fail; both give an empty
        // list and don't reject the whole.
        const report = await (track as Track | undefined)?.getRTCStatsReport().catch(() => undefined);
        return [...(report?.values() ?? [])];
      }),
  );
