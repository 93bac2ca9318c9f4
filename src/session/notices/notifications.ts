import { ConditionKind, type IPushRule, type MatrixClient, PushRuleKind } from 'matrix-js-sdk';
import { number } from '../../base/json';
import { NOTIFY_EVENT, type NotifyPrefs, notifyPrefs } from '../../notify/prefs';
import type { ChatSession } from '../ChatSession';
import { MUTE_UNTIL_EVENT } from '../eventTypes';
import { members } from '../members';
import type { NotifyLevel } from '../records';
import { isMissing } from '../rooms/joining';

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

  /** The level of a room, now or at another moment. */
  notifyLevel(roomId: string, at = Date.now()): NotifyLevel {
    if (this.muteEnd(roomId) > at) return 'mute';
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

  /**
   * `until` is when a mute ends; without it, when the user ends it. Only the latter is a push rule: one with an end has
   * to be over on time also while no app runs, so the devices themselves keep silent meanwhile.
   */
  async setNotify(roomId: string, level: NotifyLevel, until = 0): Promise<void> {
    if (level !== 'mute') {
      await setRule(this, PushRuleKind.RoomSpecific, roomId, level === 'mentions' && { actions: [] });
      return this.unmute(roomId);
    }
    await this.setRoomData(roomId, MUTE_UNTIL_EVENT, { ts: until });
    const conditions = [{ kind: ConditionKind.EventMatch, key: 'room_id', pattern: roomId } as const];
    await setRule(this, PushRuleKind.Override, roomId, !until && { conditions, actions: [] });
    await followRules(this);
  },

  /** Gives a room back the level that it had before it was muted. */
  async unmute(roomId: string): Promise<void> {
    await setRule(this, PushRuleKind.Override, roomId, false);
    await followRules(this);
    await this.setRoomData(roomId, MUTE_UNTIL_EVENT, { ts: 0 });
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

/** Sets a room's push rule of that kind, or takes it away. */
async function setRule(
  { client }: ChatSession,
  kind: PushRuleKind.Override | PushRuleKind.RoomSpecific,
  roomId: string,
  rule: Parameters<MatrixClient['addPushRule']>[3] | false,
): Promise<void> {
  if (rule) await client.addPushRule('global', kind, roomId, rule);
  else {
    await client.deletePushRule('global', kind, roomId).catch((error) => {
      if (!isMissing(error)) throw error;
    });
  }
}

async function followRules(session: ChatSession): Promise<void> {
  await session.client.getPushRules();
  session.emit(PUSH_RULES);
}

/** The rooms whose push rule has no actions, each with the level that this stands for. */
const silenced = (rules: IPushRule[], level: NotifyLevel): [string, NotifyLevel][] =>
  rules.filter(({ enabled, actions }) => enabled !== false && !actions.length).map(({ rule_id }) => [rule_id, level]);
