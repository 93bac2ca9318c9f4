import { list, parseJson, record, texts } from '../base/json';
import { secureStore } from '../platform/secureStore';

const KEY = 'bv.signOn';
const REMEMBERED = 9;

/**
 * The state of a single sign-on. It is persisted, because the provider's page may come back to an app that was closed
 * meanwhile.
 */
interface Marks {
  /** A provider's page was opened from here and has not come back yet. */
  started: boolean;
  /** The last login tokens that were tried: each works once. */
  tried: string[];
}

async function marks(): Promise<Marks> {
  const kept = record(parseJson((await secureStore.get(KEY).catch(() => null)) ?? ''));
  return { started: kept.started === true, tried: texts(list(kept.tried)) };
}

const keep = (next: Marks) => secureStore.set(KEY, JSON.stringify(next)).catch(() => {});

export async function markStarted(): Promise<void> {
  await keep({ ...(await marks()), started: true });
}

/**
 * Marks a login token as tried, and tells what was known of it. An "unexpected" one may come from a stranger's link
 * (login CSRF).
 */
export async function takeToken(token: string): Promise<'tried' | 'expected' | 'unexpected'> {
  const { started, tried } = await marks();
  if (tried.includes(token)) return 'tried';
  await keep({ started: false, tried: [...tried, token].slice(-REMEMBERED) });
  return started ? 'expected' : 'unexpected';
}
