import { parseJson, record, text } from '../../base/json';
import { secureStore } from '../../platform/secureStore';
import type { Credentials } from '../../session/records';

const KEY = 'bv.session';
const FIELDS = ['baseUrl', 'userId', 'accessToken', 'deviceId'];

/** In place of the access token while a browser signs out: if the page is closed meanwhile, its next start goes on. */
export const SIGNING_OUT = 'signing-out';

/** The saved sign-in; null when it is missing, malformed or incomplete. */
export async function loadCreds(): Promise<Credentials | null> {
  const saved = record(parseJson((await secureStore.get(KEY).catch(() => null)) ?? ''));
  return FIELDS.every((field) => text(saved[field])) ? (saved as unknown as Credentials) : null;
}

export async function saveCreds(creds: Credentials | null): Promise<void> {
  if (!creds) return secureStore.remove(KEY).catch(() => {});
  await secureStore.set(KEY, JSON.stringify(creds, FIELDS));
}
