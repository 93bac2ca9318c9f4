import { OFFLINE_ERROR } from '../../base/failures';
import { list, record, text } from '../../base/json';
import { ANSWER_MS, loadCode, within } from '../../base/promises';
import type { Credentials } from '../records';

export type SsoBrand = 'google' | 'microsoft' | 'apple' | 'github' | 'other';

export interface SsoProvider {
  id: string;
  name: string;
  brand: SsoBrand;
}

/** "Entra" is Microsoft's sign-in service, "Entrar" the word on a button. */
const BRAND_WORDS: [SsoBrand, RegExp][] = [
  ['google', /google/i],
  ['microsoft', /microsoft|azure|entra(?!r)|outlook/i],
  ['apple', /apple|icloud/i],
  ['github', /github/i],
];

const brandOf = (...hints: string[]): SsoBrand => {
  for (const hint of hints) {
    const found = BRAND_WORDS.find(([, words]) => words.test(hint));
    if (found) return found[0];
  }
  return 'other';
};

/** The identity providers that a homeserver's login flows offer, each once. */
export const ssoProviders = (flowsReply: unknown): SsoProvider[] => {
  const offered = list(record(flowsReply).flows)
    .map(record)
    .filter((flow) => flow.type === 'm.login.sso')
    .flatMap((flow) => list(flow.identity_providers))
    .map((provider) => {
      const { id, name, brand } = record(provider);
      return { id: text(id), name: text(name) || text(id), brand: brandOf(text(brand), text(id), text(name)) };
    });
  const ids = offered.map(({ id }) => id);
  return offered.filter(({ id }, place) => id && ids.indexOf(id) === place);
};

export const ssoProviderFor = (providers: SsoProvider[], brand: SsoBrand): SsoProvider | undefined =>
  providers.find((provider) => provider.brand === brand);

const loginAddress = (homeserver: string) => `${homeserver.replace(/\/+$/, '')}/_matrix/client/v3/login`;

export async function fetchSsoProviders(homeserver: string, send: typeof fetch = fetch): Promise<SsoProvider[]> {
  const response = await within(ANSWER_MS, send(loginAddress(homeserver)));
  if (!response) throw new Error(OFFLINE_ERROR);
  if (response.status >= 500) throw Object.assign(new Error(`erro ${response.status}`), { status: response.status });
  return response.ok ? ssoProviders(await response.json()) : [];
}

/** The address of the single sign-on page, which redirects back to `redirectUrl` with a login token. */
export const ssoRedirectUrl = (homeserver: string, providerId: string, redirectUrl: string): string =>
  `${loginAddress(homeserver)}/sso/redirect/${encodeURIComponent(providerId)}?redirectUrl=${encodeURIComponent(redirectUrl)}`;

/** Captures what precedes an address's query, and the query. */
const QUERY = /^([^?#]*)\?([^#]*)/;

const keyOf = (pair: string) => pair.split('=', 1)[0];

/** The one-time login token in the address that the identity provider sent the browser back to. */
export const loginTokenFromUrl = (url: string): string | null => {
  const pair = QUERY.exec(url)?.[2]
    ?.split('&')
    .find((one) => keyOf(one) === 'loginToken');
  try {
    return decodeURIComponent((pair?.split('=')[1] ?? '').replace(/\+/g, ' ')) || null;
  } catch {
    return null;
  }
};

export const withoutLoginToken = (url: string): string =>
  url.replace(QUERY, (_, start: string, query: string) => {
    const kept = query.split('&').filter((pair) => pair && keyOf(pair) !== 'loginToken');
    return kept.length ? `${start}?${kept.join('&')}` : start;
  });

/** Exchanges the login token for a session; one that was used or has expired is refused with M_FORBIDDEN. */
export async function loginWithToken(baseUrl: string, token: string, deviceName = 'Vorla'): Promise<Credentials> {
  const { createClient } = await loadCode(() => import('matrix-js-sdk'));
  const reply = await createClient({ baseUrl, localTimeoutMs: ANSWER_MS }).loginRequest({
    type: 'm.login.token',
    token,
    initial_device_display_name: deviceName,
  });
  return { baseUrl, userId: reply.user_id, accessToken: reply.access_token, deviceId: reply.device_id };
}
