import { localpart } from '../../text/conversation';
import type { RoomEntry } from '../records';

/** The network's services. They never count as members, founders or contacts. */
export const SERVICE_ACCOUNTS = ['chanserv', 'nickserv', 'botserv', 'operserv'];

export const isServiceAccount = (userId: string): boolean => SERVICE_ACCOUNTS.includes(localpart(userId));

/** Speaks for the people of partner networks. */
export const isBridgeAccount = (userId: string): boolean => /^vorlabridge(-\d{1,2})?$/.test(localpart(userId));

export const isBotAccount = (userId: string, bots?: ReadonlySet<string>): boolean =>
  !!bots?.has(userId) || isServiceAccount(userId);

export const isBotDm = (entry: RoomEntry, bots?: ReadonlySet<string>): boolean =>
  entry.kind === 'dm' && !!entry.dmUserId && isBotAccount(entry.dmUserId, bots);
