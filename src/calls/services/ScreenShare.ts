import type { LocalParticipant, Track } from 'livekit-client';
import { ignore } from '../../base/ignore';
import { type LiveSource, screenCapture } from '../live';

/** A screen or window that somebody shares as their video in a live. Dormant: a live shows only the camera yet. */
export class ScreenShare {
  private readonly me: LocalParticipant;
  private readonly handedIn: MediaStreamTrack[];
  private isStopped = false;

  /** Without `handedIn` tracks, the system is asked for a capture. */
  constructor(me: LocalParticipant, handedIn: MediaStreamTrack[] = []) {
    this.me = me;
    this.handedIn = handedIn.filter(({ readyState }) => readyState === 'live');
  }

  /** `onEnd` is called when the sharing is stopped outside the app, such as in the browser's own bar. */
  async start(source: LiveSource, onEnd: () => void): Promise<void> {
    const picture = this.handedIn.length ? await this.publish(source) : await this.capture(source);
    // The user may answer the system's prompt only after `stop`.
    if (this.isStopped) return this.stop();
    picture?.addEventListener('ended', () => this.isStopped || onEnd());
  }

  /** Never fails. */
  async stop(): Promise<void> {
    this.isStopped = true;
    for (const track of this.handedIn) {
      ignore(this.me.unpublishTrack(track));
      track.stop();
    }
    if (this.me.isScreenShareEnabled) await this.me.setScreenShareEnabled(false).catch(() => {});
  }

  private async publish(source: LiveSource): Promise<MediaStreamTrack | undefined> {
    for (const track of this.handedIn) {
      const isPicture = track.kind === 'video';
      await this.me.publishTrack(track, {
        source: (isPicture ? 'screen_share' : 'screen_share_audio') as Track.Source,
        ...(isPicture && source === 'game' && { simulcast: false }),
      });
    }
    return this.handedIn.find(({ kind }) => kind === 'video');
  }

  private async capture(source: LiveSource): Promise<MediaStreamTrack> {
    const track = (await this.me.setScreenShareEnabled(true, screenCapture(source)))?.track;
    if (!track) throw new Error('The system gave no capture.');
    return track.mediaStreamTrack;
  }
}
