import { useEffect } from 'react';
import { ignore } from '../../base/ignore';
import type { ChatSession } from '../../session/ChatSession';
import { useSession } from '../../ui/useSession';

/**
 * The first `count` contacts, also those who have long been silent: the sync leaves them out, so they are loaded here.
 */
export function useContacts(session: ChatSession, count: number) {
  useEffect(() => ignore(session.loadContacts()), [session]);
  return useSession(session, (of) => of.contacts(count));
}
