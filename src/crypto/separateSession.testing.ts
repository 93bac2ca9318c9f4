/*
 * Runs a session in a forked child process and drives it by messages. Each call gets a number, its
 * promise waits in a map shared with the message handler, and the reply with that number settles
 * it. The child has to answer `start` before the session is handed out.
 */
import { fork } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import type { Credentials } from '../session/records';
import type { LibrarySession } from './librarySession.testing';

/** The methods of a session in another process, as remote calls: each gives a promise. */
export type SeparateSession = {
  [Name in keyof LibrarySession as LibrarySession[Name] extends (...values: never[]) => unknown ? Name : never]: (
    ...values: Parameters<Extract<LibrarySession[Name], (...values: never[]) => unknown>>
  ) => Promise<Awaited<ReturnType<Extract<LibrarySession[Name], (...values: never[]) => unknown>>>>;
};

/** Starts a session on the Matrix library's own crypto package in a child process, which `end` ends. */
export async function separateSession(creds: Credentials): Promise<{ session: SeparateSession; end(): void }> {
  const file = fileURLToPath(new URL('./librarySession.testing.ts', import.meta.url));
  const child = fork(file, {
    execArgv: ['--import', 'tsx'],
    serialization: 'advanced',
    stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
  });
  const waiting = new Map<number, PromiseWithResolvers<unknown>>();
  child.on('message', ([id, result, error]: [number, unknown, string?]) =>
    error ? waiting.get(id)?.reject(new Error(error)) : waiting.get(id)?.resolve(result),
  );
  const ask = (name: string, ...values: unknown[]) => {
    const answer = Promise.withResolvers<unknown>();
    // The number is the map's size before the insertion: 0 for `start`, then 1, 2 and so on.
    // Entries stay after their reply, so no number comes up twice.
    waiting.set(waiting.size, answer);
    child.send([waiting.size - 1, name, ...values]);
    return answer.promise;
  };
  await ask('start', creds);
  const session = new Proxy({} as SeparateSession, {
    // Resolving a promise with this proxy reads its `then`. Without the exception it would pass
    // for a promise, and a call named `then` would go to the child.
    get: (_target, name: string) => (name === 'then' ? undefined : (...values: unknown[]) => ask(name, ...values)),
  });
  return { session, end: () => void child.kill() };
}
