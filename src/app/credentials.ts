/*
 * Keeps the sign-in in the device's secure store as JSON under a single key.
 */
import { secureStore } from '../platform/secureStore';
import type { Credentials } from '../session/records';

const KEY = 'bv.session';

/** The saved sign-in; what can't be read counts as none. */
export async function loadCreds(): Promise<Credentials | null> {
  try {
    return JSON.parse((await secureStore.get(KEY)) || 'null');
  } catch {
    return null;
  }
}

export async function saveCreds(creds: Credentials | null): Promise<void> {
  // A failed removal is swallowed, but a failed write below rejects to the caller.
  if (!creds) return secureStore.remove(KEY).catch(() => {});
  // Only these four fields are stored, whatever else `creds` carries.
  const { baseUrl, userId, accessToken, deviceId } = creds;
  await secureStore.set(KEY, JSON.stringify({ baseUrl, userId, accessToken, deviceId }));
}
