/*
 * Gathers facts about people and channels from the room state, the homeserver and the optional
 * product API, and says them as lines in a conversation. The formatting is left to infoTexts; the
 * methods here collect the values and replace several failed requests with blanks. Greeting
 * combines topicLines with the channel's modes, and remembers in the shared sets which joins are
 * done. Those sets and the counts in reveals live in memory with the session.
 */
import { ignore } from '../../base/ignore';
import { number, record, text } from '../../base/json';
import {
  agoText,
  type ChannelExpiry,
  DEFAULT_EXPIRE_DAYS,
  channelInfo as infoLines,
  whoisLines,
} from '../../text/infoTexts';
import type { PersonProfile } from '../account/ownProfile';
import { PRESENCE_TEXT } from '../account/presence';
import { CHANNEL_EVENT, GLOBAL_EVENT } from '../eventTypes';
import { members } from '../members';
import { isServiceAccount } from '../people/accounts';
import { channelsWith } from '../rooms/joining';
import { founderName, memberNick, typedNick } from '../rooms/names';
import { channelLabel, isSystem, joinRuleOf, networkRecord, stateContent } from '../rooms/roomState';
import { LANGUAGE_NAMES } from './languages';

export const channelInfoState = () => ({
  /** Joins that were already greeted, so that each is greeted once. */
  greeted: new Set<string>(),
  /** Event ids of joins that the product API was already told of. */
  greetedMe: new Set<string>(),
  /** How often somebody asked for a channel's information, by room. */
  reveals: new Map<string, number>(),
});

/** What the network's services answer inside a conversation, on this device only. */
export const channelInfo = members({
  async whois(roomId: string, who: string): Promise<void> {
    const userId = this.resolveUser(roomId, who);
    // Asked at once. A failing product API costs only its own details, but a failure of hasAccount
    // or profile rejects the whole command. Addresses are requested for an oper alone.
    const [exists, person, answer, ips] = await Promise.all([
      this.hasAccount(userId),
      this.profile(userId),
      this.product?.userInfo(userId).catch(() => null),
      this.oper ? this.product?.userIPs(userId).catch(() => []) : [],
    ]);
    if (!exists) return this.sayAs('NickServ', roomId, `${typedNick(who)} não existe.`);
    const account = record(answer);
    const userModes = text(account.modes);
    // A vhost wins as host; without one, the mode x hides it as "oculto", and otherwise the
    // session's server name is shown.
    const lines = whoisLines({
      nick: person.name,
      host: text(account.vhost) || (userModes.includes('x') ? 'oculto' : this.serverName()),
      status: statusText(person),
      modes: userModes,
      globalOper: !!account.global_oper,
      channels: channelsWith(this, userId).map(({ id, name }) => ({
        name,
        power: this.levelInRoom(this.client.getRoom(id)!, userId),
      })),
      banReason: text(account.ban_reason),
      ips,
    });
    this.sayAs('NickServ', roomId, ...lines);
  },

  async showInfo(roomId: string): Promise<void> {
    // Counted before any check, so groups and unknown rooms count too.
    this.reveals.set(roomId, this.revealCount(roomId) + 1);
    const room = this.client.getRoom(roomId);
    const entry = this.room(roomId);
    if (!room || !entry) return;
    if (entry.kind !== 'channel') return this.say(roomId, 'As informações só existem para canais.');
    // Each request absorbs its own failure: an unknown listing stays undefined rather than
    // becoming "no", and the peak is left out.
    const [listed, found] = await Promise.all([
      this.isListed(roomId).catch(() => undefined),
      this.product?.channelDiscovery([roomId]).catch(() => null),
      room.loadMembersIfNeeded().catch(() => {}),
    ]);
    // Read after loadMembersIfNeeded, because with lazy loading the room may know just some of its
    // members before.
    const people = this.members(roomId);
    const creation = room.currentState.getStateEvents('m.room.create', '');
    const lines = infoLines({
      ...this.expiryInfo(roomId),
      name: entry.name,
      topic: entry.topic,
      timezone: entry.timezone,
      language: entry.language && (LANGUAGE_NAMES.get(entry.language) ?? entry.language),
      created: creation?.getTs(),
      founder: founderName(room, creation?.getSender() ?? '', this.networkName),
      members: people.length,
      online: people.filter(({ presence }) => presence !== 'offline').length,
      staff: people.filter(({ power }) => power > 0),
      joinRule: joinRuleOf(room),
      listed,
      peak: found?.[roomId]?.peakOnline,
    });
    this.say(roomId, ...lines);
  },

  /** How often `/info` was asked for. Dormant: no screen follows it. */
  revealCount(roomId: string): number {
    return this.reveals.get(roomId) ?? 0;
  },

  /** When a channel expires, and what that depends on. */
  expiryInfo(roomId: string): ChannelExpiry {
    const read = (): ChannelExpiry => {
      const room = this.client.getRoom(roomId);
      const channel = stateContent(room, CHANNEL_EVENT);
      const network = networkRecord(room);
      // Activity means events by people: service accounts and GLOBAL_EVENT don't prolong a
      // channel's life. Just the live timeline held in memory is searched, so lastActivity is
      // undefined if it has no such event.
      const byPeople = room
        ?.getLiveTimeline()
        .getEvents()
        .filter((event) => event.getType() !== GLOBAL_EVENT && !isServiceAccount(event.getSender() ?? '', this.userId));
      // A null expireDays means that the channel never expires, and the default applies where the
      // network's record gives no number. A registered_at of 0 counts as absent.
      return {
        registered: !!this.room(roomId)?.registered,
        registeredAt: number(channel.registered_at) || undefined,
        lastActivity: byPeople?.at(-1)?.getTs(),
        expireDays: network.no_expire ? null : number(network.expire_days, DEFAULT_EXPIRE_DAYS),
        system: isSystem(room),
      };
    };
    // Depends on both the state and the timeline, since a new message moves lastActivity without
    // touching the state.
    return this.memo(`expiry:${roomId}`, read, `state:${roomId}`, `timeline:${roomId}`);
  },

  topicLines(roomId: string): string[] {
    const room = this.client.getRoom(roomId);
    if (!room) return [];
    const name = channelLabel(room) || this.room(roomId)?.name || 'esta conversa';
    const event = room.currentState.getStateEvents('m.room.topic', '');
    const topic = text(event?.getContent().topic);
    // A topic of nothing but spaces counts as none, while a real one is shown with its spaces.
    if (!event || !topic.trim()) return [`${name} não tem tópico`];
    const by = event.getSender() ?? '';
    const who = isServiceAccount(by, this.userId) ? 'Servidor' : memberNick(room, by);
    const when = event.getDate()?.toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' });
    return [`Tópico de ${name}: ${topic}`, `Tópico definido por ${who} em ${when}`];
  },

  async setTopic(roomId: string, topic: string): Promise<void> {
    await this.writeState(roomId, 'm.room.topic', { topic });
  },

  /** Shows a channel's topic and modes to the user who has just come in, dated right before the join. */
  async greet(roomId: string): Promise<void> {
    const room = this.client.getRoom(roomId);
    const channel = channelLabel(room);
    if (!room || !channel || room.getMyMembership() !== 'join') return;
    const entry = this.entryOf(room);
    // The entry time is part of the key, so leaving and joining again earns a new greeting.
    const join = `${roomId}:${entry}`;
    if (this.greeted.has(join)) return;
    // Marked before the first await; otherwise a second call during the loading would greet twice.
    this.greeted.add(join);
    await room.loadMembersIfNeeded().catch(() => {});
    const flags = await this.modes(roomId);
    const lines = [...this.topicLines(roomId), `${channel} define os modos ${flags}`];
    // The lines start early enough to sort before the join. With an entry at 10,000 and three
    // lines, sayAt gets 9,996. Without an entry time, the present is used.
    this.sayAt('Servidor', roomId, entry ? entry - lines.length - 1 : this.serverNow(), ...lines);
  },

  /** Has the network's service post the channel's welcome, once for each join. */
  greetMe(eventId: string | undefined, roomId: string): void {
    if (!eventId || this.greetedMe.has(eventId)) return;
    // Noted before the request, so a failed welcome isn't asked for again in this session.
    this.greetedMe.add(eventId);
    ignore(this.product?.greetMe(roomId));
  },
});

/** "ausente: almoço", or how long ago somebody was here. */
function statusText({ presence, statusMsg, lastActiveAgo }: PersonProfile): string {
  if (presence !== 'offline') return PRESENCE_TEXT[presence] + (statusMsg ? `: ${statusMsg}` : '');
  // A missing or zero lastActiveAgo gives plain "offline", without a time.
  return lastActiveAgo ? `offline (visto há ${agoText(lastActiveAgo)})` : 'offline';
}
