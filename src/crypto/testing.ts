import { fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { onTestFinished } from 'vitest';
import type { ChatSession } from '../session/ChatSession';
import type { Credentials } from '../session/records';
import { until } from '../session/testing';
import type { LibraryClient } from './libraryClient';

/** Waits for a line of the conversation that says this. */
export const reads = (session: ChatSession, roomId: string, body: string) =>
  until(() => session.timeline(roomId).find((line) => line.body === body));

/** A client on the Matrix library's own crypto package, for as long as the test runs. */
export async function libraryClient(creds: Credentials): Promise<LibraryClient> {
  const child = fork(fileURLToPath(new URL('./libraryClient.ts', import.meta.url)), { execArgv: ['--import', 'tsx'] });
  onTestFinished(() => void child.kill());
  const waiting = new Map<number, PromiseWithResolvers<unknown>>();
  child.on('message', ([id, result, error]: [number, unknown, string?]) =>
    error ? waiting.get(id)?.reject(new Error(error)) : waiting.get(id)?.resolve(result),
  );
  const ask = (name: string, ...values: unknown[]) => {
    const answer = Promise.withResolvers<unknown>();
    waiting.set(waiting.size, answer);
    child.send([waiting.size - 1, name, ...values]);
    return answer.promise;
  };
  await ask('start', creds);
  return new Proxy({} as LibraryClient, {
    get: (_target, name: string) => (name === 'then' ? undefined : (...values: unknown[]) => ask(name, ...values)),
  });
}
