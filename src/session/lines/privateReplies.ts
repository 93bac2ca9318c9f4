import type { Json } from '../../base/json';
import type { ChatSession } from '../ChatSession';

/** The field in which an app names the only people who see its message. */
export const PRIVATE_TO = 'net.brevantis.privado_para';

/** Whether this is an app's message to other people than the user. */
export function isForOthers({ appBots, userId }: ChatSession, sender: string, content: Json): boolean {
  const readers = content[PRIVATE_TO];
  return appBots.has(sender) && Array.isArray(readers) && !readers.includes(userId);
}
