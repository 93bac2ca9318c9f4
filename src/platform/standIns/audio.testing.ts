// A fake of `expo-audio` on Android.
import { EventEmitter } from 'node:events';
import { setImmediate as turn } from 'node:timers/promises';
import { useEffect, useState } from 'react';
import { beforeEach, vi } from 'vitest';
import { CACHE, files } from './disk.testing';
import { permission } from './permissions.testing';
import { note } from './system.testing';

/** An object that is shared with the native side, and refuses everything once it is released. */
class Shared extends EventEmitter {
  isReleased = false;

  release() {
    this.isReleased = true;
  }

  /**
   * Comes first in the methods that must refuse after `release`. Plain fields such as `volume`
   * stay readable.
   */
  protected use() {
    if (this.isReleased) throw new Error('Cannot use shared object that was already released');
  }
}

class Player extends Shared {
  readonly uri: string;
  volume = 1;
  duration = 0;
  private wantsToPlay = false;
  private isAtEnd = false;

  constructor(uri: string) {
    super();
    this.uri = uri;
    // Waits a turn, so that the creator can add its listener first. `duracao` gets its 2.5 seconds
    // from this event, while the field `duration` stays 0.
    turn().then(() => this.emit('playbackStatusUpdate', { isLoaded: true, duration: 2.5 }));
  }

  /** Reaching the end doesn't pause it. */
  get sounds() {
    // `wantsToPlay` outlives the end: after `reachEnd` this is false, and a `seekTo` without a
    // `pause` makes it true again.
    return this.wantsToPlay && !this.isAtEnd && !this.isReleased;
  }

  play() {
    this.use();
    this.wantsToPlay = true;
    // Cuts the address at its first comma, so that a `data:` address is noted without its content.
    note('play', this.uri.split(',')[0], this.volume);
  }

  pause() {
    this.use();
    this.wantsToPlay = false;
  }

  async seekTo() {
    this.use();
    this.isAtEnd = false;
  }

  reachEnd() {
    this.isAtEnd = true;
    this.emit('playbackStatusUpdate', { didJustFinish: true });
  }

  override addListener(event: string, listener: () => void) {
    this.on(event, listener);
    return { remove: () => this.off(event, listener) } as never;
  }

  /** Only takes it off the package's list. */
  remove() {}
}

class Recorder extends Shared {
  private file = '';
  private begun = 0;
  private recorded = 0;

  constructor() {
    super();
    audio.recorder = this;
  }

  get uri() {
    // Even reading the address fails after the release, which is why `keepUntil` delays that.
    this.use();
    return this.file;
  }

  async prepareToRecordAsync() {
    this.use();
    if (audio.isMicrophoneBusy) throw new Error('Failed to prepare the AudioRecorder');
    this.file = `${CACHE}Audio/recording-1.m4a`;
    files.set(this.file, new Uint8Array());
  }

  record = () => (this.begun = Date.now());

  /** As the system does when the app goes to the background. */
  pause() {
    // Has to come before `begun` is cleared, or the running stretch would be lost. After 2000 ms,
    // a pause and 1000 ms more, `getStatus` gives 3000.
    this.recorded = this.getStatus().durationMillis;
    this.begun = 0;
  }

  getStatus() {
    const isRecording = this.begun > 0;
    return { isRecording, durationMillis: this.recorded + (isRecording ? Date.now() - this.begun : 0), metering: -20 };
  }

  async stop() {
    // The check comes a turn later, so a recorder that is released meanwhile makes `stop` fail and
    // leaves the file empty.
    await turn();
    this.use();
    this.begun = 0;
    files.set(this.file, new TextEncoder().encode('voz'));
  }
}

export const audio = { players: [] as Player[], recorder: undefined as Recorder | undefined, isMicrophoneBusy: false };

beforeEach(() => void Object.assign(audio, { players: [], isMicrophoneBusy: false }));

vi.mock('expo-audio', () => ({
  RecordingPresets: {},
  getRecordingPermissionsAsync: permission('microphone').read,
  requestRecordingPermissionsAsync: permission('microphone').ask,
  setAudioModeAsync: async (mode: { playsInSilentMode: boolean }) => note(mode.playsInSilentMode ? 'loud' : 'mix'),
  createAudioPlayer({ uri }: { uri: string }) {
    audio.players.push(new Player(uri));
    return audio.players.at(-1);
  },
  useAudioRecorder() {
    const [recorder] = useState(() => new Recorder());
    // Looks `release` up a microtask after the cleanup, so a replacement that `keepUntil` has set
    // by then is the one that runs.
    useEffect(() => () => queueMicrotask(() => recorder.release()), [recorder]);
    return recorder;
  },
}));
