import { ignore } from '../../base/ignore';
import { type Json, number, record, texts } from '../../base/json';
import { type CommunitySettings, communitySettings, type ForumCategory } from '../../community/features';
import {
  applyChannelSocialPatch,
  type ChannelSocialPatch,
  type ChannelSocialSettings,
  channelSocialSettings,
} from '../../social/channelSocial';
import type { ChatSession } from '../ChatSession';
import { CHANNEL_EVENT } from '../eventTypes';
import { members } from '../members';
import { stateContent } from '../rooms/roomState';
import { isRegistered } from '../rooms/roomSummary';

export const APPS_MAX = 30;

/** A change of the forum, the events or the voice sessions of a channel. */
export interface CommunityPatch {
  off?: boolean;
  /** Letters of the roles that may use it; an empty list means everybody. */
  roles?: string[];
  label?: string;
  categories?: ForumCategory[];
}

/**
 * A change, or a function that makes it from the latest settings. Changes are queued, so a new list made from what a
 * screen shows could undo the change before it.
 */
type Patch<Settings, Change> = Change | ((now: Settings) => Change);

/**
 * A channel's own settings. Most share one state event, and every change keeps the fields of it that this app doesn't
 * know.
 */
export const channelSettings = members({
  async setChannelPhoto(roomId: string, image?: Blob | null): Promise<void> {
    await this.writeState(roomId, 'm.room.avatar', image ? { url: await this.uploadImage(image) } : {});
  },

  async setChannelCover(roomId: string, image?: Blob | null): Promise<void> {
    const cover = image ? await this.uploadImage(image) : '';
    await patch(this, roomId, { cover: cover || undefined });
    await this.product?.setCover(roomId, cover);
  },

  /** Dormant: the form of a webhook takes no picture yet. */
  async uploadHookAvatar(image: Blob): Promise<string> {
    return this.uploadImage(image);
  },

  async setChannelLocale(roomId: string, locale: { timezone?: string; language?: string }): Promise<void> {
    await patch(this, roomId, locale);
  },

  /** Whether the conversation mentions the role of people who join. */
  autoRole(roomId: string): boolean {
    return channelRecord(this, roomId).auto_role !== false;
  },

  async setAutoRole(roomId: string, on: boolean): Promise<void> {
    await patch(this, roomId, { auto_role: on });
  },

  minAge(roomId: string): number {
    return number(channelRecord(this, roomId).min_age);
  },

  async setMinAge(roomId: string, age: number): Promise<void> {
    await patch(this, roomId, { min_age: age });
  },

  installedApps(roomId: string): string[] {
    return this.memo(`apps:${roomId}`, () => texts(channelRecord(this, roomId).apps), `state:${roomId}`);
  },

  async setChannelApp(roomId: string, app: string, on: boolean): Promise<void> {
    let wasOn = false;
    await this.changeState(roomId, CHANNEL_EVENT, (channel) => {
      wasOn = texts(channel.apps).includes(app);
      const others = texts(channel.apps).filter((id) => id !== app);
      return { ...channel, apps: on ? [...others, app].slice(0, APPS_MAX) : others };
    });
    // Idempotent: the app posts a message when it is activated, so a double tap must not activate it twice.
    if (on && !wasOn) ignore(this.product?.appActivated(app, roomId));
  },

  community(roomId: string): CommunitySettings {
    const read = () => {
      const room = this.client.getRoom(roomId);
      const channel = channelRecord(this, roomId);
      return communitySettings(channel, !!room && isRegistered(room, channel));
    };
    return this.memo(`community:${roomId}`, read, `state:${roomId}`);
  },

  async setCommunity(
    roomId: string,
    block: keyof CommunitySettings,
    change: Patch<CommunitySettings, CommunityPatch>,
  ): Promise<void> {
    // Legacy fields from before `roles`: the lowest power level that may use the feature.
    const older = { post: undefined, create: undefined, start: undefined };
    await this.changeState(roomId, CHANNEL_EVENT, (channel) => ({
      ...channel,
      [block]: {
        ...record(channel[block]),
        ...older,
        ...(typeof change === 'function' ? change(communitySettings(channel)) : change),
      },
    }));
  },

  channelSocial(roomId: string): ChannelSocialSettings {
    return this.memo(`social:${roomId}`, () => channelSocialSettings(channelRecord(this, roomId)), `state:${roomId}`);
  },

  async setChannelSocial(roomId: string, change: Patch<ChannelSocialSettings, ChannelSocialPatch>): Promise<void> {
    await this.changeState(roomId, CHANNEL_EVENT, (channel) =>
      applyChannelSocialPatch(channel, typeof change === 'function' ? change(channelSocialSettings(channel)) : change),
    );
  },

  /** Can't be undone: Matrix has no way to switch a room's encryption off. */
  async enableEncryption(roomId: string): Promise<void> {
    requireCrypto(this);
    await this.writeState(roomId, 'm.room.encryption', { algorithm: 'm.megolm.v1.aes-sha2' });
  },
});

export const channelRecord = ({ client }: ChatSession, roomId: string): Json =>
  stateContent(client.getRoom(roomId), CHANNEL_EVENT);

/** Merges fields into the record; `undefined` removes one. */
const patch = (session: ChatSession, roomId: string, change: object): Promise<void> =>
  session.changeState(roomId, CHANNEL_EVENT, (channel) => ({ ...channel, ...change }));

export function requireCrypto({ cryptoReady }: ChatSession): void {
  if (!cryptoReady) throw new Error('a criptografia não carregou neste aparelho');
}
