// A fake of the media client's room: every asynchronous step can be made to wait, or to fail.

import { EventEmitter } from 'node:events';
import type { RoomOptions } from 'livekit-client';

type Step = 'token' | 'load' | 'connect' | 'microphone' | 'camera' | 'publish' | 'mute' | 'unmute' | 'output' | 'data';

/**
 * An entry stays after it settles: a released step passes from then on, and a failed one fails
 * each time, until `reset` or another `stall` of the same step.
 */
const stalled = new Map<Step, Promise<void>>();

export const script = {
  rooms: [] as ScriptedRoom[],
  tracks: [] as ScriptedTrack[],

  /** The step waits until the returned function lets it go on, or fail. */
  stall(step: Step): (failure?: Error) => void {
    const { promise, resolve, reject } = Promise.withResolvers<void>();
    // Keeps a failure that no step is waiting for from being reported as an unhandled rejection. A
    // step that awaits the promise still gets the error.
    promise.catch(() => {});
    stalled.set(step, promise);
    return (failure) => (failure ? reject(failure) : resolve());
  },
  fail: (step: Step): void => script.stall(step)(new Error('')),
  // A step without an entry awaits undefined, so it goes on without a stall, though still
  // asynchronously.
  pass: async (step: Step): Promise<void> => stalled.get(step),

  /** `capturing`: the devices that are on. `sending`: those of them that aren't muted. */
  capturing: () => script.tracks.filter(({ isLive }) => isLive).map(({ source }) => source),
  // Counts tracks from their creation, so one that was never published shows up here too until it
  // is stopped.
  sending: () => script.tracks.filter(({ isLive, isMuted }) => isLive && !isMuted).map(({ source }) => source),

  // Puts new arrays in place instead of emptying the old ones. A step that is already waiting
  // stays so until its own release function is called.
  reset(): void {
    stalled.clear();
    Object.assign(script, { rooms: [], tracks: [] });
  },
};

class ScriptedTrack extends EventEmitter {
  source = '';
  isLive = true;
  isMuted = false;
  stop() {
    this.isLive = false;
  }
  async mute() {
    await script.pass('mute');
    this.isMuted = true;
  }
  async unmute() {
    await script.pass('unmute');
    this.isMuted = false;
  }
  getRTCStatsReport = async () => new Map([['r', { id: 'r', type: 'remote-inbound-rtp', roundTripTime: 0.08 }]]);
}

/**
 * Serves as the local user and as a remote participant alike. `published` holds one track for each
 * source: publishing a second camera replaces the first without stopping it.
 */
class ScriptedPerson {
  identity = '@eu:s';
  isSpeaking = false;
  isScreenShareEnabled = false;
  volumes: Record<string, number> = {};
  sent: object[] = [];
  readonly published = new Map<string, ScriptedTrack>();

  get isMicrophoneEnabled() {
    // A missing track gives undefined, which the strict comparison turns into false, the same as
    // for a muted one.
    return this.published.get('microphone')?.isMuted === false;
  }
  get isCameraEnabled() {
    return this.published.get('camera')?.isMuted === false;
  }
  getTrackPublication(source: string) {
    const track = this.published.get(source);
    // `isMuted` is copied at the time of the call, whereas `track` is the live object. A
    // publication kept across a mute goes on showing the old value.
    return track && { track, videoTrack: track, isMuted: track.isMuted };
  }
  getTrackPublications = () => [...this.published.values()].map((track) => ({ track }));
  async createTracks({ video }: { video?: boolean }) {
    const source = video ? 'camera' : 'microphone';
    // The source is also the name of the step, so a test can hold back the microphone and the
    // camera separately, like a permission prompt. No track exists until the step passes.
    await script.pass(source);
    script.tracks.push(Object.assign(new ScriptedTrack(), { source }));
    return script.tracks.slice(-1);
  }
  async publishTrack(track: ScriptedTrack) {
    // While this waits or after it fails, the track is live but absent from `published`; stopping
    // it is left to the caller.
    await script.pass('publish');
    this.published.set(track.source, track);
  }
  async unpublishTrack(track: ScriptedTrack, stop?: boolean) {
    if (stop) track.stop();
    this.published.delete(track.source);
  }
  async setScreenShareEnabled(on: boolean) {
    // Shares its step with `publishTrack`, so stalling `publish` holds both back. Screen sharing
    // sets a flag and creates no track.
    await script.pass('publish');
    this.isScreenShareEnabled = on;
  }
  async publishData(payload: Uint8Array, { destinationIdentities: to }: { destinationIdentities?: string[] }) {
    await script.pass('data');
    // Stores the parsed message together with its recipients; `to` is undefined when none were
    // named.
    this.sent.push({ ...JSON.parse(new TextDecoder().decode(payload)), to });
  }
  setVolume(volume: number, source = 'microphone') {
    this.volumes[source] = volume;
  }
}

export class ScriptedRoom extends EventEmitter {
  static getLocalDevices = async () => [{ deviceId: 'frente' }, { deviceId: 'costas' }];
  readonly localParticipant = new ScriptedPerson();
  readonly remoteParticipants = new Map<string, ScriptedPerson>();
  readonly options: RoomOptions;
  isConnected = false;
  /**
   * Stays empty until `returns` is played, so code that waits while the state is `reconnecting`
   * isn't held up by a new room.
   */
  state = '';
  private readonly devices = new Map([['videoinput', 'frente']]);

  constructor(options: RoomOptions) {
    super();
    this.options = options;
    script.rooms.push(this);
  }
  async connect() {
    await script.pass('connect').catch((error) => {
      // A failed connection announces `disconnected` before the promise rejects, so listeners run
      // ahead of the caller's error handling.
      this.emit('disconnected');
      throw error;
    });
    this.isConnected = true;
  }
  async disconnect() {
    this.isConnected = false;
    // Emitted even if the room was never connected, and before the returned promise settles.
    this.emit('disconnected');
  }
  async startAudio() {}
  async setE2EEEnabled() {}
  getActiveDevice = (kind: string) => this.devices.get(kind);
  async switchActiveDevice(kind: string, id: string) {
    // The step is `output` for each kind of device, cameras included. If it fails, the former
    // device stays active.
    await script.pass('output');
    this.devices.set(kind, id);
  }

  /** Plays a reconnection: the user's tracks leave the room, and are published anew after `meanwhile`. */
  async returns(meanwhile: () => Promise<unknown>): Promise<void> {
    const { published } = this.localParticipant;
    // Copied before the clearing below, which would otherwise lose the tracks.
    const tracks = [...published];
    this.turns('reconnecting');
    published.clear();
    await meanwhile();
    // The tracks are back before `connected` is announced, so a listener that looks them up at
    // once finds them.
    for (const [source, track] of tracks) published.set(source, track);
    this.turns('connected');
  }
  private turns(state: string) {
    this.state = state;
    this.emit('connectionStateChanged', state);
  }

  comes(identity: string): ScriptedPerson {
    const person = Object.assign(new ScriptedPerson(), { identity });
    // Entered before the event, so a listener already finds the person in the room.
    this.remoteParticipants.set(identity, person);
    this.emit('participantConnected', person);
    this.emit('trackSubscribed', {});
    return person;
  }
  goes(person: ScriptedPerson): void {
    this.remoteParticipants.delete(person.identity);
    this.emit('participantDisconnected', person);
  }
}
