import { type Json, texts } from '../base/json';

/**
 * The version vector of a record that several people or devices change: the last change of each session that it was
 * written with, as "session.number", the newest at the end. The homeserver takes records only whole; whoever misses
 * their own change here was overwritten by somebody who didn't know of it.
 */
const VERSIONS = 'net.brevantis.versions';

/** The vector's greatest length: more sessions never write one record within the time in which a race is looked for. */
const SESSIONS_MAX = 10;

/** The content without its version vector, which only the writers of records need. */
export function withoutVersions(content: Json): Json {
  if (!(VERSIONS in content)) return content;
  const { [VERSIONS]: _, ...rest } = content;
  return rest;
}

/** `next` with the version vector of `before`, to which a session's change of that number is added. */
export function withVersion(next: object, before: Json, session: string, number: number): Json {
  const others = texts(before[VERSIONS]).filter((version) => !version.startsWith(`${session}.`));
  return { ...next, [VERSIONS]: [...others, `${session}.${number}`].slice(-SESSIONS_MAX) };
}

/**
 * The number of a session's last change that a record contains. Infinite where a program wrote no versions: it may have
 * seen all changes, and have undone one on purpose.
 */
export function versionOf(content: Json, session: string): number {
  const versions = texts(content[VERSIONS]);
  const own = versions.find((version) => version.startsWith(`${session}.`));
  return versions.length ? Number(own?.split('.')[1] ?? 0) : Number.POSITIVE_INFINITY;
}
