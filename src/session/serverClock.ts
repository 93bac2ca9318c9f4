import type { MatrixEvent } from 'matrix-js-sdk';
import { members } from './members';
import { isBridgeAccount, serverOf } from './people/accounts';

/** The highest latency that is believed: what seems to take longer means that somebody has set a clock. */
const LATEST_MS = 10_000;

export const serverClockState = () => ({
  /** The clock skew: how far the homeserver's clock is ahead. Unknown before the first event that tells its age. */
  clockAhead: undefined as number | undefined,
});

/** The homeserver's time, by which the events of rooms are dated. The device's clock may be wrong. */
export const serverClock = members({
  /** Now, or at a moment of the device's clock. */
  serverNow(at = Date.now()): number {
    return at + (this.clockAhead ?? this.connection.clockAheadByDate);
  },

  /** How long ago an event was sent: by its age, or by the clocks where the homeserver leaves that out. */
  ageOf(event: MatrixEvent): number {
    return event.getAge() === undefined ? this.serverNow() - event.getTs() : event.getLocalAge();
  },

  /**
   * Estimates the clock skew from an event that has just arrived. Latency makes the server's clock seem behind, so the
   * highest estimate is the best one. Other homeservers and the bridge to partner networks date events by other clocks.
   */
  followClock(event: MatrixEvent): void {
    const sender = event.getSender() ?? '';
    const isForeign = serverOf(sender) !== serverOf(this.userId) || isBridgeAccount(sender, this.userId);
    if (isForeign || event.getAge() === undefined) return;
    const ahead = event.getTs() - event.localTimestamp;
    const known = this.clockAhead ?? Number.NEGATIVE_INFINITY;
    if (ahead > known || ahead < known - LATEST_MS) this.clockAhead = ahead;
  },
});
