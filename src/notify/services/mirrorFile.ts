import { ignore } from '../../base/ignore';
import { parseJson } from '../../base/json';
import { queue } from '../../base/promises';
import { documents } from '../../platform/notifications';
import type { Credentials } from '../../session/records';
import { type NotifyMirror, notifyMirror, SHOWN_MAX } from '../mirror';

const FILE = 'vorla-notify.json';

const inOrder = queue();
const signedOut = new Set<string>();
let cached: NotifyMirror | undefined;

function stored(): unknown {
  try {
    return parseJson(documents.read(FILE));
  } catch {
    return undefined;
  }
}

export function readMirror(): NotifyMirror {
  cached ??= notifyMirror(stored());
  return cached;
}

/** Changes the cached mirror at once; the file is written afterwards. */
export function changeMirror(change: Partial<NotifyMirror>): void {
  const before = JSON.stringify(readMirror());
  cached = { ...readMirror(), ...change };
  const json = JSON.stringify(cached);
  if (json !== before) ignore(inOrder(() => documents.write(FILE, json)));
}

export const mirrorWritten = (): Promise<void> => inOrder(async () => {});

/** Marks the keys as announced. False when all of them were already. */
export function markShown(...keys: string[]): boolean {
  const { shown } = readMirror();
  const added = keys.filter((key) => !shown.includes(key));
  if (added.length) changeMirror({ shown: [...shown, ...added].slice(-SHOWN_MAX) });
  return added.length > 0;
}

/** For a moment after a sign-out has begun, the session's timers and requests go on: they check this first. */
export const hasSignedOut = ({ accessToken }: Credentials): boolean => signedOut.has(accessToken);

export const noteSignOut = ({ accessToken }: Credentials): void => void signedOut.add(accessToken);

export function removeMirror(): Promise<void> {
  cached = notifyMirror(undefined);
  return inOrder(() => documents.remove(FILE));
}
