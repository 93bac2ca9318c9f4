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
    const beat = () => {
      const now = this.serverNow();
      const seen = Math.max(this.lastBeat, number(this.accountData(ONLINE_EVENT).seen));
      if (seen && now - seen > ABSENT_MS) this.onlineGaps.push([seen + BEAT_MS, now]);
      this.lastBeat = now;
      ignore(this.writeAccountData(ONLINE_EVENT, { seen: now, gaps: this.offlineGaps().slice(-GAPS) }));
    };
    beat();
    this.every(BEAT_MS, beat);
  },

  /** From when to when no device of the account was online. */
  offlineGaps(): Gap[] {
    const stored = gapsOf(this.accountData(ONLINE_EVENT));
    const known = new Set(stored.map(([start]) => start));
    return [...stored, ...this.onlineGaps.filter(([start]) => !known.has(start))];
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

const gapsOf = ({ gaps }: Json): Gap[] =>
  list(gaps)
    .map(list)
    .filter((gap): gap is Gap => gap.length === 2 && gap.every((time) => typeof time === 'number'));
