import { ignore } from '../../base/ignore';
import {
  type ChannelRules,
  type RulesOptions,
  rulesOf,
  withRules,
  withRulesOnJoin,
  withWelcome,
} from '../../channels/rules';
import { type RulesGate, rulesGateFrom } from '../../channels/settings';
import type { Welcome } from '../../channels/welcome';
import { HALF_OPERATOR } from '../../text/levels';
import type { ChatSession } from '../ChatSession';
import { CHANNEL_EVENT } from '../eventTypes';
import { members } from '../members';
import { channelRecord } from './channelSettings';

/** Placeholder for an accepted version that is being asked for, or could not be learned. */
const UNKNOWN = -1;

export const channelRulesState = () => ({
  /** The version of each channel's rules that the user accepted. */
  rulesSeen: new Map<string, number>(),
});

/** The rules and the welcome of channels, and accepting them. */
export const channelRules = members({
  channelRules(roomId: string): ChannelRules {
    return this.memo(`rules:${roomId}`, () => rulesOf(channelRecord(this, roomId)), `state:${roomId}`);
  },

  async writeRules(roomId: string, rules: string[], text?: string, options?: RulesOptions): Promise<void> {
    await this.changeState(roomId, CHANNEL_EVENT, (channel) => withRules(channel, { rules, text }, options));
  },

  async setRules(roomId: string, rules: string[]): Promise<void> {
    await this.writeRules(roomId, rules);
  },

  async setWelcome(roomId: string, welcome: Welcome & Pick<RulesOptions, 'mode' | 'messages'>): Promise<void> {
    refuseWithoutRole(this, roomId, 'as boas-vindas');
    await this.changeState(roomId, CHANNEL_EVENT, (channel) => withWelcome(channel, welcome, welcome));
  },

  async setRulesOnJoin(roomId: string, on: boolean): Promise<void> {
    refuseWithoutRole(this, roomId, 'as regras');
    await this.changeState(roomId, CHANNEL_EVENT, (channel) => withRulesOnJoin(channel, on));
  },

  /**
   * Whether the user has to accept the rules before talking. The first call for a channel starts the one request for it,
   * and gives false until that is answered.
   */
  rulesPending(roomId: string): boolean {
    const { version } = this.channelRules(roomId);
    if (!version || this.oper || this.powerOf(roomId, this.userId) >= HALF_OPERATOR) return false;
    const seen = this.rulesSeen.get(roomId);
    if (seen === undefined) ignore(askAccepted(this, roomId));
    return seen !== undefined && seen !== UNKNOWN && seen < version;
  },

  async acceptRules(roomId: string): Promise<void> {
    await accept(this, roomId, this.channelRules(roomId).version);
  },

  /** What the user has to accept before joining, or null. */
  async rulesGate(roomId: string): Promise<RulesGate | null> {
    const preview = await this.product?.rulesPreview(roomId).catch(() => null);
    if (!preview?.show_on_join) return null;
    return rulesGateFrom(preview, await this.product?.rulesAccepted(roomId).catch(() => 0));
  },

  /** Joins a channel; where its rules come first, `ask` shows them and tells whether the user accepts. */
  async joinWithRules(roomId: string, ask: (gate: RulesGate) => Promise<boolean>, key?: string): Promise<string> {
    const isHere = this.client.getRoom(roomId)?.getMyMembership() === 'join';
    const gate = isHere ? null : await this.rulesGate(roomId);
    if (!gate) return this.joinRoomId(roomId, key);
    if (!(await ask(gate))) throw new Error('Entrada cancelada.');
    return this.acceptRulesAndJoin(roomId, gate.version, key);
  },

  async acceptRulesAndJoin(roomId: string, version: number, key?: string): Promise<string> {
    await accept(this, roomId, version);
    return this.joinRoomId(roomId, key);
  },
});

function refuseWithoutRole(session: ChatSession, roomId: string, what: string): void {
  if (!session.canEditChannel(roomId)) throw new Error(`você não tem cargo para mudar ${what} deste canal`);
}

async function accept(session: ChatSession, roomId: string, version: number): Promise<void> {
  await session.product?.acceptRules(roomId, version);
  session.rulesSeen.set(roomId, version);
  session.emit('account');
}

async function askAccepted(session: ChatSession, roomId: string): Promise<void> {
  const { product, rulesSeen } = session;
  if (!product) return;
  rulesSeen.set(roomId, UNKNOWN);
  const version = await product.rulesAccepted(roomId);
  // Race: the user may have accepted a newer version while the request ran.
  rulesSeen.set(roomId, Math.max(version, rulesSeen.get(roomId)!));
  session.emit('account');
}
