import type { Json } from '../../base/json';
import { type ExternalUser, externoDoEvento } from '../../irc/channelLinks';
import { SERVICE_ACCOUNTS } from '../../text/lookalikes';
import { localpart } from '../../text/nick';
import type { RoomEntry } from '../records';

const BRIDGE_NAME = /^vorlabridge(-\d{1,2})?$/;

/** Reserved names: the own homeserver gives them to nobody. On any other server anybody may have them. */
export const isNetworkName = (name: string): boolean => SERVICE_ACCOUNTS.includes(name) || BRIDGE_NAME.test(name);

/** The homeserver of an account, with its port. */
export const serverOf = (userId: string): string => userId.slice(userId.indexOf(':') + 1);

/**
 * Only the own homeserver's service accounts count: on another server anybody may be "@chanserv". `me`, here and below,
 * is any account of the own homeserver.
 */
export const isServiceAccount = (userId: string, me: string): boolean =>
  SERVICE_ACCOUNTS.includes(localpart(userId)) && serverOf(userId) === serverOf(me);

/** The accounts of the bridge, which speak for the people of partner networks. */
export const isBridgeAccount = (userId: string, me: string): boolean =>
  BRIDGE_NAME.test(localpart(userId)) && serverOf(userId) === serverOf(me);

/** The person of a partner network whose message the bridge passes on; null for any other message. */
export const bridgedAuthor = (sender: string, content: Json, me: string): ExternalUser | null =>
  isBridgeAccount(sender, me) ? externoDoEvento(content) : null;

export const isBotAccount = (userId: string, me: string, bots?: ReadonlySet<string>): boolean =>
  !!bots?.has(userId) || isServiceAccount(userId, me);

export const isBotDm = (entry: RoomEntry, me: string, bots?: ReadonlySet<string>): boolean =>
  entry.kind === 'dm' && !!entry.dmUserId && isBotAccount(entry.dmUserId, me, bots);
