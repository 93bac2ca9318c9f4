/*
 * Gives components a person's name, as `nameOf` reads it from the session.
 */
import type { ChatSession } from '../../session/ChatSession';
import { useSession } from '../../ui/useSession';
import { nameOf } from '../postView';

export const useName = (session: ChatSession, userId: string): string =>
  useSession(session, (of) => nameOf(of, userId));
