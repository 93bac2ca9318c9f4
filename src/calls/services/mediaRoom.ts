// What calls and lives both do with a room of the media server.

import type { LocalTrack, Participant, Room, RoomOptions, Track, VideoTrack } from 'livekit-client';
import { MINUTE } from '../../base/calendar';
import { keptWith } from '../../base/keptWith';
import { queue } from '../../base/promises';
import { playRemoteSound } from '../../platform/calls/callMedia';
import type { Device } from '../devices';
import { lk } from './livekit';

const capturesOf = keptWith((_: Room) => ({
  isClosed: false,
  /** Includes tracks that are still being published, which the client would leave capturing. */
  tracks: new Set<LocalTrack>(),
  microphone: { isWanted: false, inTurn: queue() },
  camera: { isWanted: false, inTurn: queue() },
}));

/** What each room began to connect with. After a failure the client gives the room another. */
const engines = new WeakMap<Room, Room['engine']>();

/** How long a lost connection is retried. The client's own policy gives up on a phone that sleeps for a minute. */
const RECONNECT_MS = 3 * MINUTE;

const reconnectPolicy: RoomOptions['reconnectPolicy'] = {
  nextRetryDelayInMs({ elapsedMs, retryCount }) {
    if (elapsedMs > RECONNECT_MS) return null;
    // Backoff with jitter: after a restart of the server everybody reconnects at once.
    return Math.min(300 * (retryCount + 1) ** 2, 5000) * (0.5 + Math.random());
  },
};

/** A new room that plays the sound of its participants. */
export function newRoom(options: RoomOptions): Room {
  // With `disconnectOnPageLeave` the client hangs up on `beforeunload`, even if the user then stays on the page.
  const room = new (lk().Room)({
    adaptiveStream: true,
    dynacast: true,
    disconnectOnPageLeave: false,
    reconnectPolicy,
    ...options,
  });
  engines.set(room, room.engine);
  playRemoteSound(room);
  return room;
}

/** Stops every device of the room at once, and one whose permission is still being asked as it opens. Never rejects. */
export async function closeRoom(room: Room): Promise<void> {
  const captures = capturesOf(room);
  captures.isClosed = true;
  for (const track of captures.tracks) track.stop();
  await room
    .disconnect()
    // Until the server has answered, a disconnect leaves the peer connection open.
    .finally(() => engines.get(room)?.cleanupPeerConnections())
    .catch(() => {});
}

/**
 * Switches the user's microphone or camera. Of overlapping calls the last one wins, however slow the earlier ones are.
 * A device that fails to mute is unpublished, and the promise rejects.
 */
export async function switchDevice(room: Room, device: Device, on: boolean): Promise<void> {
  const captures = capturesOf(room);
  const me = room.localParticipant;
  const wish = captures[device];
  const isWanted = () => wish.isWanted && !captures.isClosed;

  const open = async () => {
    const [track] = await me.createTracks(device === 'camera' ? { video: true } : { audio: true });
    if (!track || !isWanted()) return track?.stop();
    captures.tracks.add(track);
    // Race: after a reconnection the client may restart the track just when it is switched off or the room is closed.
    track.on(lk().TrackEvent.Restarted, () => isWanted() || track.stop());
    await me.publishTrack(track).catch((error) => {
      track.stop();
      throw error;
    });
  };
  const close = (track: LocalTrack) =>
    track.mute().catch(async (error) => {
      track.stop();
      await me.unpublishTrack(track);
      throw error;
    });

  wish.isWanted = on;
  if (!on) await Promise.all([...captures.tracks].filter(({ source }) => source === device).map(close));
  return wish.inTurn(async () => {
    await untilBack(room);
    if (isWanted()) await (me.getTrackPublication(device as Track.Source)?.track?.unmute() ?? open());
  });
}

/** After a lost connection the client publishes its tracks anew; until then the room has none. */
async function untilBack(room: Room): Promise<void> {
  while (room.state === 'reconnecting') await new Promise<unknown>((go) => room.once('connectionStateChanged', go));
}

/** Somebody's camera or shared screen, while it shows something. */
export function videoOf(person: Participant, source: 'camera' | 'screen_share'): VideoTrack | undefined {
  const publication = person.getTrackPublication(source as Track.Source);
  return publication?.isMuted ? undefined : publication?.videoTrack;
}
