import type { MatrixEvent } from 'matrix-js-sdk';
import { members } from './members';

/** An event may take this long to arrive; what seems to take longer tells that somebody set a clock. */
const LATEST_MS = 10_000;

export const serverClockState = () => ({
  /** How far the homeserver's clock is ahead of the device's; unknown before the first event that tells its age. */
  clockAhead: undefined as number | undefined,
});

/** The time by the clock that dates the events of rooms, which the device's own may miss. */
export const serverClock = members({
  /** Now, or at a moment of the device's clock. */
  serverNow(at = Date.now()): number {
    return at + (this.clockAhead ?? this.connection.clockAhead);
  },

  /** How long ago an event was sent. Homeservers may leave that out, and their clock decides. */
  ageOf(event: MatrixEvent): number {
    return event.getAge() === undefined ? this.serverNow() - event.getTs() : event.getLocalAge();
  },

  /** Reads the homeserver's clock off an event that has just come. The time that it took makes the clock seem slow. */
  followClock(event: MatrixEvent): void {
    if (event.getAge() === undefined) return;
    const ahead = event.getTs() - event.localTimestamp;
    const known = this.clockAhead ?? Number.NEGATIVE_INFINITY;
    if (ahead > known || ahead < known - LATEST_MS) this.clockAhead = ahead;
  },
});
