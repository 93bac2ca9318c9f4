import { ConditionKind, type IPushRule, PushRuleActionName, PushRuleKind, type Room } from 'matrix-js-sdk';
import { number } from '../../base/json';
import { NOTIFY_EVENT, type NotifyPrefs, notifyPrefs } from '../../notify/prefs';
import { MUTE_UNTIL_EVENT } from '../eventTypes';
import { members } from '../members';
import type { NotifyLevel } from '../records';
import { isMissing } from '../rooms/joining';
import { readRoomData } from '../serverData';

/** A pusher: the gateway through which the homeserver sends push notifications to a phone. */
export interface PhonePusher {
  appId: string;
  pushkey: string;
  gatewayUrl: string;
  deviceName: string;
  lang?: string;
  data?: object;
  /** The gateway learns only which event it is. */
  eventIdOnly?: boolean;
}

const PUSH_RULES = 'account:m.push_rules';

/** How much each room notifies the user. The homeserver's push rules keep that, and decide what counts as unread. */
export const notifications = members({
  notifyPrefs(): NotifyPrefs {
    return this.memo('notifyPrefs', () => notifyPrefs(this.accountData(NOTIFY_EVENT)), `account:${NOTIFY_EVENT}`);
  },

  /** An updater function gets the newest preferences, after all changes that were queued before it. */
  async setNotifyPrefs(next: NotifyPrefs | ((prefs: NotifyPrefs) => NotifyPrefs)): Promise<void> {
    await this.changeAccountData(NOTIFY_EVENT, (stored) =>
      typeof next === 'function' ? next(notifyPrefs(stored)) : next,
    );
  },

  notifyLevel(roomId: string): NotifyLevel {
    // Legacy format: some versions had no push rule for a mute with an end.
    if (this.muteEnd(roomId) > Date.now()) return 'mute';
    const read = () => {
      const { room = [], override = [] } = this.client.pushRules?.global ?? {};
      return new Map([...silenced(room, 'mentions'), ...silenced(override, 'mute')]);
    };
    return this.memo('notifyLevels', read, PUSH_RULES).get(roomId) ?? 'all';
  },

  /** When a room's mute ends; 0 where it has none, or lasts until the user ends it. */
  muteEnd(roomId: string): number {
    return number(this.roomData(roomId, MUTE_UNTIL_EVENT).ts);
  },

  /** `until` is when a mute ends; without it, when the user ends it. */
  async setNotify(roomId: string, level: NotifyLevel, until = 0): Promise<void> {
    const { Override, RoomSpecific } = PushRuleKind;
    for (const kind of [Override, RoomSpecific]) {
      await this.client.deletePushRule('global', kind, roomId).catch((error) => {
        if (!isMissing(error)) throw error;
      });
    }
    if (level === 'mute') {
      const conditions = [{ kind: ConditionKind.EventMatch, key: 'room_id', pattern: roomId } as const];
      await this.client.addPushRule('global', Override, roomId, { conditions, actions: [] });
    }
    if (level === 'mentions') await this.client.addPushRule('global', RoomSpecific, roomId, { actions: [] });
    await this.setRoomData(roomId, MUTE_UNTIL_EVENT, { ts: level === 'mute' ? until : 0 });
    await this.client.getPushRules();
    this.emit(PUSH_RULES);
  },

  /** Ends the mutes of notifications whose time is over. */
  async expireMutes(): Promise<void> {
    const isOver = (end: number) => end > 0 && end < Date.now();
    const ended = this.client.getRooms().filter(({ roomId }) => isOver(this.muteEnd(roomId)));
    // Another client may have lifted the mute and chosen "mentions" since.
    const levelOf = (roomId: string) => (this.notifyLevel(roomId) === 'mentions' ? 'mentions' : 'all');
    const expire = async ({ roomId }: Room) => {
      // Another device may have muted the room anew while this one slept.
      const { ts } = await readRoomData(this, roomId, MUTE_UNTIL_EVENT);
      if (isOver(number(ts))) await this.setNotify(roomId, levelOf(roomId));
    };
    await Promise.allSettled(ended.map(expire));
  },

  /** Another name of `expireMutes`. Dormant: the session calls that itself. */
  async ensureSystemChannels(): Promise<void> {
    await this.expireMutes();
  },

  async registerPusher({ lang = 'pt-BR', ...pusher }: PhonePusher): Promise<void> {
    await this.client.setPusher({
      kind: 'http',
      app_id: pusher.appId,
      pushkey: pusher.pushkey,
      app_display_name: 'Vorla',
      device_display_name: pusher.deviceName,
      lang,
      // Who signs in on this phone takes it over from whoever had it before.
      append: false,
      data: { ...pusher.data, url: pusher.gatewayUrl, format: pusher.eventIdOnly ? 'event_id_only' : undefined },
    });
  },

  async removePusher(appId: string, pushkey: string): Promise<void> {
    await this.client.removePusher(pushkey, appId).catch(() => {});
  },
});

/** The rooms whose push rule doesn't notify, each with the level that this stands for. */
const silenced = (rules: IPushRule[], level: NotifyLevel): [string, NotifyLevel][] =>
  rules
    .filter(({ enabled, actions }) => enabled !== false && !actions.includes(PushRuleActionName.Notify))
    .map(({ rule_id }) => [rule_id, level]);
