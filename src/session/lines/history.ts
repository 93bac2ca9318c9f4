import { ignore } from '../../base/ignore';
import { type Json, list, number } from '../../base/json';
import { HISTORY_EVENT, ONLINE_EVENT } from '../eventTypes';
import { members } from '../members';
import type { Gap } from './foldTimeline';

const BEAT_MS = 60_000;
/** Without a heartbeat for this long, the account was offline. */
const ABSENT_MS = 180_000;
const GAPS = 100;

export const historyState = () => ({
  /** Gaps in the account's heartbeat that this device has noticed. */
  onlineGaps: [] as Gap[],
  lastBeat: 0,
});

export const history = members({
  /** Starts the account's heartbeat: its account data tell, now and every minute, that it is online. */
  startOnlineLog(): void {
    /** When the device woke from a sleep, until the server has told whether another one was online meanwhile. */
    let woke = 0;
    const log = (stored: Json) => {
      const now = this.serverNow();
      const [seen, back] = [Math.max(this.lastBeat, number(stored.seen)), woke || now];
      if (seen && back - seen > ABSENT_MS) this.onlineGaps.push([seen + BEAT_MS, back]);
      this.lastBeat = now;
      woke = 0;
      return { seen: now, gaps: gapsOf(stored, this.onlineGaps).slice(-GAPS) };
    };
    const beat = () => {
      const hasSlept = this.lastBeat > 0 && this.serverNow() - this.lastBeat > ABSENT_MS;
      if (!hasSlept) return this.writeAccountData(ONLINE_EVENT, log(this.accountData(ONLINE_EVENT)));
      woke ||= this.serverNow();
      return this.changeAccountData(ONLINE_EVENT, log);
    };
    ignore(beat());
    this.every(BEAT_MS, () => ignore(beat()));
  },

  /** From when to when no device of the account was online. */
  offlineGaps(): Gap[] {
    return gapsOf(this.accountData(ONLINE_EVENT), this.onlineGaps);
  },

  /** Whether rooms without a choice of their own hide what was said while the account was offline. */
  hideOfflineDefault(): boolean {
    return this.accountData(HISTORY_EVENT).hide_offline === true;
  },

  /** Dormant, like `setRoomHideOffline`: no screen offers the choice yet. */
  async setHideOfflineDefault(hide: boolean): Promise<void> {
    await this.writeAccountData(HISTORY_EVENT, { hide_offline: hide });
  },

  /** The choice for one room; undefined where it follows the default. */
  roomHideOffline(roomId: string): boolean | undefined {
    const { hide_offline: hide } = this.roomData(roomId, HISTORY_EVENT);
    return typeof hide === 'boolean' ? hide : undefined;
  },

  async setRoomHideOffline(roomId: string, hide?: boolean): Promise<void> {
    await this.setRoomData(roomId, HISTORY_EVENT, hide === undefined ? {} : { hide_offline: hide });
  },

  /** Whether a room hides what was said while the account was offline: because the channel is live, or by choice. */
  hidesOffline(roomId: string): 'live' | 'mine' | false {
    if (this.liveChannel(roomId)) return 'live';
    return (this.roomHideOffline(roomId) ?? this.hideOfflineDefault()) && 'mine';
  },
});

/** The gaps that a record of the account tells, and those that this device has noticed besides. */
function gapsOf({ gaps }: Json, noticed: Gap[]): Gap[] {
  const stored = list(gaps)
    .map(list)
    .filter((gap): gap is Gap => gap.length === 2 && gap.every((time) => typeof time === 'number'));
  const known = new Set(stored.map(([start]) => start));
  return [...stored, ...noticed.filter(([start]) => !known.has(start))];
}
