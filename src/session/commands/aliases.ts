import { texts } from '../../base/json';
import {
  CHANNEL_ALIASES_EVENT,
  canEditChannelAliases,
  channelAliasError,
  channelAliasesOf,
  DEFAULT_ALIASES,
  mergeAliases,
  testAlias,
} from '../../text/aliases';
import type { AliasTable } from '../../text/aliasTemplate';
import { sheetLine } from '../../text/commandWords';
import { FMT, withoutColors } from '../../text/format';
import { aliasKey, aliasNameError, takenName } from '../../text/nick';
import type { ChatSession } from '../ChatSession';
import { ALIASES_EVENT } from '../eventTypes';
import { members } from '../members';
import { roomNameOf } from '../rooms/names';
import { stateContent } from '../rooms/roomState';
import { type PersonalAlias, personalAliases } from './personalAliases';

/** Commands that stand for a text: those that everybody has, a channel's and the user's own. */
export const aliases = members({
  /** The user's own aliases. */
  aliasDefs(): ReadonlyMap<string, PersonalAlias> {
    const read = () => personalAliases(this.accountData(ALIASES_EVENT));
    return this.memo('aliases', read, `account:${ALIASES_EVENT}`);
  },

  /** The default aliases that the user took away. */
  hiddenDefaults(): string[] {
    return texts(this.accountData(ALIASES_EVENT).hidden);
  },

  defaultAliases(): typeof DEFAULT_ALIASES {
    const [own, hidden] = [this.aliasDefs(), this.hiddenDefaults()];
    return new Map([...DEFAULT_ALIASES].filter(([name]) => !own.has(name) && !hidden.includes(name)));
  },

  /**
   * The aliases in force in a room; the user's own go before the channel's, and these before the default ones. Where the
   * room takes no colours they have none.
   */
  aliasesFor(roomId: string, withChannel = true): AliasTable {
    const own = [...this.aliasDefs()].filter(([, { channels }]) => !channels?.length || channels.includes(roomId));
    const channel = withChannel ? this.channelAliases(roomId) : new Map();
    const aliases = mergeAliases(textsOf(this.defaultAliases()), channel, textsOf(own));
    return this.colorBlocked(roomId, FMT.color)
      ? new Map([...aliases].map(([name, text]) => [name, withoutColors(text)]))
      : aliases;
  },

  async saveAlias(name: string, alias: PersonalAlias): Promise<void> {
    const [key, text] = [aliasKey(name), alias.text.trim()];
    // The composer would take such a line for itself. Stored aliases may have these names all the same.
    const neverRuns = sheetLine(`/${key}`) && takenName(key);
    const error = aliasNameError(name) || neverRuns || (text ? null : 'escreva o texto do alias');
    if (error) throw new Error(error);
    await writeAliases(this, (list, hidden) => {
      list.set(key, { ...alias, text });
      hidden.delete(key);
    });
  },

  /** Takes an alias away from the user, be it their own or a default one. */
  async removeAlias(name: string): Promise<void> {
    await writeAliases(this, (list, hidden) => {
      list.delete(name);
      if (DEFAULT_ALIASES.has(name)) hidden.add(name);
    });
  },

  /** Counts a use of one of the user's own aliases. */
  async bumpAlias(name: string): Promise<void> {
    if (!this.aliasDefs().has(name)) return;
    await writeAliases(this, (list) => {
      const alias = list.get(name);
      if (alias) list.set(name, { ...alias, uses: (alias.uses ?? 0) + 1 });
    }).catch(() => {});
  },

  channelAliases(roomId: string): AliasTable {
    const read = () => channelAliasesOf(stateContent(this.client.getRoom(roomId), CHANNEL_ALIASES_EVENT));
    return this.memo(`aliases:${roomId}`, read, `state:${roomId}`);
  },

  canEditChannelAliases(roomId: string): boolean {
    return canEditChannelAliases(this.powerOf(roomId, this.userId));
  },

  /** Dormant, like the two below: no screen edits a channel's aliases yet. */
  async saveChannelAlias(roomId: string, name: string, text: string): Promise<void> {
    if (!this.canEditChannelAliases(roomId)) throw new Error('só operadores do canal criam aliases do canal');
    await changeChannelAliases(this, roomId, (aliases) => {
      const error = channelAliasError(aliases, name, text);
      if (error) throw new Error(error);
      aliases.set(aliasKey(name), text.trim());
    });
  },

  async removeChannelAlias(roomId: string, name: string): Promise<void> {
    if (!this.canEditChannelAliases(roomId)) throw new Error('só operadores do canal apagam aliases do canal');
    await changeChannelAliases(this, roomId, (aliases) => aliases.delete(aliasKey(name)));
  },

  /** Shows the user what an alias makes of these arguments; null when there is none of that name. */
  testChannelAlias(roomId: string, name: string, args = ''): string | null {
    const template = this.aliasesFor(roomId).get(aliasKey(name));
    if (template === undefined) return null;
    const room = this.client.getRoom(roomId);
    const text = testAlias(template, args, { nick: this.myName(), chan: room ? roomNameOf(room) : '' });
    this.say(roomId, `Teste de /${name.replace(/^\//, '')}: ${text}`);
    return text;
  },
});

const textsOf = (aliases: Iterable<readonly [string, { text: string }]>): AliasTable =>
  new Map([...aliases].map(([name, { text }]) => [name, text]));

const writeAliases = (
  session: ChatSession,
  change: (list: Map<string, PersonalAlias>, hidden: Set<string>) => void,
): Promise<void> =>
  session.changeAccountData(ALIASES_EVENT, (content) => {
    const [list, hidden] = [personalAliases(content), new Set(texts(content.hidden))];
    change(list, hidden);
    return { list: Object.fromEntries(list), hidden: [...hidden] };
  });

const changeChannelAliases = (
  session: ChatSession,
  roomId: string,
  change: (aliases: Map<string, string>) => void,
): Promise<void> =>
  session.changeState(roomId, CHANNEL_ALIASES_EVENT, (content) => {
    const aliases = new Map(channelAliasesOf(content));
    change(aliases);
    return { aliases: Object.fromEntries(aliases) };
  });
