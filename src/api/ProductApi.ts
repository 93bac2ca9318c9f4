import { type Json, record } from '../base/json';
import { account } from './account';
import { agents } from './agents';
import { apps } from './apps';
import { broadcasts } from './broadcasts';
import { calls } from './calls';
import { channels } from './channels';
import { clientOf, refusalText } from './client';
import { gifs } from './gifs';
import { inbox } from './inbox';
import { invites } from './invites';
import { get, type Request, request } from './operation';
import { partnerNetworks } from './partnerNetworks';
import { people } from './people';
import { posts } from './posts';
import { safety } from './safety';
import { staff } from './staff';

export { OFFLINE_ERROR } from '../base/failures';
export const CALLS_OFF_MIN_MS = 30_000;
export const CALLS_OFF_MAX_MS = 600_000;

/** The machine-readable details of an error response; what the server left out is absent. */
interface RefusalDetails {
  readonly code?: string;
  /** In seconds. */
  readonly retry_after?: number;
  readonly tries_left?: number;
}

const DETAILS = ['code', 'retry_after', 'tries_left'];

/** An error response, with the server's own words as its message. */
export class ApiError extends (Error as new (message: string) => Error & RefusalDetails) {
  override readonly name = 'ApiError';
  readonly status: number;

  constructor(status: number, reply: Json) {
    super(refusalText(status, reply));
    this.status = status;
    Object.assign(this, Object.fromEntries(Object.entries(reply).filter(([key]) => DETAILS.includes(key))));
  }
}

export const isForbidden = (error: unknown): boolean => record(error).status === 403;

/** Every operation by its method's name. They only build requests, which a test can read without a server. */
export const operations = {
  ...account,
  ...people,
  ...posts,
  ...inbox,
  ...gifs,
  ...safety,
  ...channels,
  ...invites,
  ...agents,
  ...apps,
  ...calls,
  ...broadcasts,
  ...partnerNetworks,
  ...staff,
};

/** The client of the product's REST API, with one method for each operation of the tables. */
export class ProductApi extends clientOf(operations) {
  /** The backoff of call polling: no request goes out before this time. */
  callsOffUntil = 0;
  callsBackoff = 0;

  call(method: Request['method'], path: string, body?: unknown, headers?: Request['headers']): Promise<unknown> {
    return this.send({ ...request(method, path, body), headers });
  }

  override send<T>(request: Request<T>): Promise<T> {
    return request.polled
      ? this.pollCalls(request.path, request.read({} as never, 200), request.read)
      : super.send(request);
  }

  /**
   * Polls the call service. While that is switched off (503), it resolves to `fallback` and retries with exponential
   * backoff.
   */
  async pollCalls<T>(path: string, fallback: T, pick: Request<T>['read']): Promise<T> {
    if (Date.now() < this.callsOffUntil) return fallback;
    try {
      const answer = await super.send(get(path, pick));
      this.callsBackoff = this.callsOffUntil = 0;
      return answer;
    } catch (error) {
      if (!(error instanceof ApiError) || error.status !== 503) throw error;
      this.callsBackoff = Math.min(CALLS_OFF_MAX_MS, Math.max(CALLS_OFF_MIN_MS, 2 * this.callsBackoff));
      this.callsOffUntil = Date.now() + this.callsBackoff;
      return fallback;
    }
  }

  /** Dormant: no screen builds mini-apps yet. */
  appSdkUrl(): string {
    return `${this.base}/v1/apps/sdk.zip`;
  }

  protected override refused(status: number, reply: Json): Error {
    return new ApiError(status, reply);
  }
}
