import { type MatrixError, Method, SetPresence } from 'matrix-js-sdk';
import { ignore } from '../../base/ignore';
import { label, record, text } from '../../base/json';
import { within } from '../../base/promises';
import { INTERESSES_EVENT, lerInteresses, limparInteresses } from '../../people/interests';
import { nickOf } from '../../text/nick';
import { PROBE_MS } from '../connection/connection';
import { members } from '../members';
import type { PresenceState } from '../records';
import { channelsWith } from '../rooms/joining';
import { asPresence, presenceToWire } from './presence';

export interface PersonProfile {
  id: string;
  name: string;
  presence: PresenceState;
  statusMsg?: string;
  /** Milliseconds. */
  lastActiveAgo?: number;
  /** Names of the channels that both the user and the person are in. */
  common: string[];
}

/** A device on which the account is signed in. */
export interface DeviceEntry {
  id: string;
  name: string;
  lastSeen?: number;
  current: boolean;
}

/**
 * The `set_presence` of each sync request. It has no "busy", which the server keeps for as long as the client syncs.
 */
const SYNC_PRESENCE: Record<PresenceState, SetPresence> = {
  online: SetPresence.Online,
  busy: SetPresence.Online,
  unavailable: SetPresence.Unavailable,
  offline: SetPresence.Offline,
};

export const ownProfileState = () => ({
  presence: 'online' as PresenceState,
  statusMsg: '',
  profileName: undefined as string | undefined,
});

export const ownProfile = members({
  myName(): string {
    const name = text(this.client.getUser(this.userId)?.rawDisplayName);
    return nickOf(this.userId, name && name !== this.userId ? name : this.profileName);
  },

  async loadMyProfile(): Promise<void> {
    const profile = await this.client.getProfileInfo(this.userId).catch(() => null);
    const name = text(profile?.displayname);
    if (!name) return;
    this.profileName = name;
    this.emit('account');
  },

  presenceOf(userId: string): PresenceState {
    if (userId === this.userId) return this.presence;
    // What the last run knew is not news.
    return this.prepared ? asPresence(this.client.getUser(userId)?.presence) : 'offline';
  },

  myPresence(): PresenceState {
    return this.presence;
  },

  myStatusMsg(): string {
    return this.statusMsg;
  },

  /**
   * Restores the presence of the last session from the server where none is given; nobody starts invisible. A browser
   * has it in its store, too, once that is open, and doesn't wait long for a silent server.
   */
  async readOwnPresence(presence?: PresenceState, statusMsg?: string, opening?: Promise<void>): Promise<void> {
    const known = presence !== undefined && statusMsg !== undefined;
    const asked = known ? undefined : this.client.getPresence(this.userId).catch(() => undefined);
    await opening;
    const saved = this.client.getUser(this.userId)?.events.presence?.getContent();
    const stored = record((await (saved && asked ? within(PROBE_MS, asked) : asked)) ?? saved);
    const last = asPresence(stored.presence);
    this.presence = presence ?? (last === 'offline' ? 'online' : last);
    this.statusMsg = statusMsg ?? text(stored.status_msg);
  },

  /** Optimistic update: the new presence shows at once, and is rolled back when the homeserver refuses it. */
  async setMyPresence(state: PresenceState, statusMsg?: string): Promise<void> {
    const before = { presence: this.presence, statusMsg: this.statusMsg };
    this.presence = state;
    this.statusMsg = statusMsg?.trim() ?? this.statusMsg;
    this.emit('presence');
    try {
      await this.sendPresence();
    } catch (error) {
      Object.assign(this, before);
      ignore(this.client.setSyncPresence(SYNC_PRESENCE[this.presence]));
      this.emit('presence');
      throw new Error(
        (error as MatrixError).httpStatus === 429
          ? 'muitas trocas de status seguidas; espere alguns segundos'
          : 'o servidor recusou a troca de status',
      );
    }
  },

  async sendPresence(): Promise<void> {
    const { presence, statusMsg } = this;
    await this.client.setSyncPresence(SYNC_PRESENCE[presence]);
    // The library's `setPresence` refuses "busy".
    await this.client.http.authedRequest(Method.Put, `/presence/${encodeURIComponent(this.userId)}/status`, undefined, {
      presence: presenceToWire(presence),
      status_msg: presence === 'offline' ? '' : statusMsg,
    });
  },

  /** Throws if the nick is taken. When the product API gives no answer, the homeserver decides. */
  async checkNickFree(nick: string): Promise<void> {
    if (!this.product || /\s/.test(nick)) return;
    const answer = await this.product.checkNick(nick).catch(() => null);
    if (answer && !answer.free && !answer.mine) throw new Error(`O apelido ${nick} já está em uso.`);
  },

  async setMyName(typed: string): Promise<void> {
    const nick = typed.trim();
    await this.checkNickFree(nick);
    await this.client.setDisplayName(nick);
    this.profileName = nick;
    this.client.getUser(this.userId)?.setRawDisplayName(nick);
    this.emit('account');
  },

  /** Dormant: the app shows people by their initial. */
  myAvatar(): string | undefined {
    return this.client.getUser(this.userId)?.avatarUrl || undefined;
  },

  async setMyAvatar(image: Blob): Promise<void> {
    await this.client.setAvatarUrl(await this.uploadImage(image));
    this.emit('account');
  },

  interessesDaConta(): string[] {
    return this.memo(
      'interests',
      () => lerInteresses(this.accountData(INTERESSES_EVENT)),
      `account:${INTERESSES_EVENT}`,
    );
  },

  async salvarInteresses(ids: string[]): Promise<void> {
    await this.writeAccountData(INTERESSES_EVENT, { ids: limparInteresses(ids) });
  },

  statusMsgOf(userId: string): string {
    if (userId === this.userId) return this.statusMsg;
    // The library's `presenceStatusMsg` goes stale: it keeps a message that was cleared.
    return label(this.client.getUser(userId)?.events.presence?.getContent().status_msg);
  },

  async profile(userId: string): Promise<PersonProfile> {
    const profile = record(await this.client.getProfileInfo(userId).catch(() => null));
    const user = this.client.getUser(userId);
    return {
      id: userId,
      name: nickOf(userId, text(profile.displayname) || text(user?.rawDisplayName)),
      presence: this.presenceOf(userId),
      statusMsg: this.statusMsgOf(userId) || undefined,
      lastActiveAgo: user?.lastActiveAgo ? Date.now() - user.getLastActiveTs() : undefined,
      common: channelsWith(this, userId).map((channel) => channel.name),
    };
  },

  async devices(): Promise<DeviceEntry[]> {
    const { devices } = await this.client.getDevices();
    return devices
      .map((device) => ({
        id: device.device_id,
        name: device.display_name || device.device_id,
        lastSeen: device.last_seen_ts,
        current: device.device_id === this.client.getDeviceId(),
      }))
      .toSorted((a, b) => Number(b.current) - Number(a.current) || (b.lastSeen ?? 0) - (a.lastSeen ?? 0));
  },
});
