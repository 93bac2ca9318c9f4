/*
 * Turns a shared person into message content and back. Sending runs through the same parser as
 * receiving, so a contact that the parser rejects never becomes a message.
 */
import { type Json, record, shortText, text } from '../text/json';
import { CONTACT } from './eventTypes';
import type { SharedContact } from './records';

const NAME_MAX = 60;
const ABOUT_MAX = 140;
const USER_ID = /^@[a-z\d._=/+-]+:[a-z\d.-]+(?::\d+)?$/i;

/** The person whom a message shares. */
export function parseContact(content: Json): SharedContact | null {
  const contact = record(content[CONTACT]);
  const userId = text(contact.user_id);
  const name = shortText(contact.name, NAME_MAX);
  const vorla = shortText(contact.vorla, ABOUT_MAX);
  // An empty `vorla` adds no key at all.
  return USER_ID.test(userId) && name ? { userId, name, ...(vorla && { vorla }) } : null;
}

/** The message that shares a person; null for somebody who can't be shared. */
export function contactContent({ userId, name, vorla, invisible }: SharedContact & { invisible?: boolean }) {
  const shared = parseContact({ [CONTACT]: { user_id: userId, name, vorla } });
  if (!shared || invisible) return null;
  return {
    msgtype: 'm.text',
    body: `Contato: ${shared.name} (${userId})`,
    [CONTACT]: { user_id: userId, name: shared.name, vorla: shared.vorla },
  };
}
