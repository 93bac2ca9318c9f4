import { onTestFinished } from 'vitest';
import type { ChatSession } from '../session/ChatSession';
import type { Credentials } from '../session/records';
import { until } from '../session/testing';
import { type SeparateSession, separateSession } from './separateSession.testing';

/** Waits for a line of the conversation that says this. */
export const reads = (session: ChatSession | SeparateSession, roomId: string, body: string) =>
  until(async () => (await session.timeline(roomId)).find((line) => line.body === body));

/** A session on the Matrix library's own crypto package, for as long as the test runs. */
export async function librarySession(creds: Credentials): Promise<SeparateSession> {
  const { session, end } = await separateSession(creds);
  onTestFinished(end);
  return session;
}
