import { OFFLINE_ERROR } from '../base/failures';
import { type Json, parseJson, record } from '../base/json';
import { ANSWER_MS } from '../base/promises';
import type { Request } from './operation';

/** What a proxy also answers, with a page of its own, when the API is out of reach. */
const PROXY_REFUSALS = [403, 404, 410];

export const refusalText = (status: number, reply: Json): string => String(reply.error ?? `erro ${status}`);

/** Sends the requests of one REST API with the account's token. */
class RestClient {
  readonly base: string;
  readonly token: () => string | null | undefined;
  readonly doFetch: typeof fetch;

  /** `base` is the API's origin; `token` is called for every request, since the token may change. */
  constructor(base: string, token: RestClient['token'], doFetch: typeof fetch = (...args) => fetch(...args)) {
    this.base = base;
    this.token = token;
    this.doFetch = doFetch;
  }

  async send<T>(request: Request<T>): Promise<T> {
    const { method, path, body, headers, read, anonymous, idle, timeout = method !== 'POST' } = request;
    if (idle) return read({} as never, 200);
    const token = anonymous ? '' : this.token();
    const authorization: Request['headers'] = token ? { authorization: `Bearer ${token}` } : {};
    const { doFetch } = this;
    const lost = (failure: Error): never => {
      throw this.unreachable(failure);
    };
    const silence = new AbortController();
    const limit = timeout ? setTimeout(() => silence.abort(), ANSWER_MS) : undefined;
    const ask = async () => {
      const response = await doFetch(this.base + path, {
        method,
        headers: { 'content-type': 'application/json', ...authorization, ...headers },
        body: JSON.stringify(body),
        signal: silence.signal,
      });
      return { response, written: await response.text() };
    };
    const { response, written } = await ask()
      .catch(lost)
      .finally(() => clearTimeout(limit));
    const reply = written.trim() ? parseJson(written) : {};
    // No JSON: a captive portal's sign-in page, a proxy's notice or a truncated response.
    if (reply === undefined && (response.ok || PROXY_REFUSALS.includes(response.status))) {
      lost(new SyntaxError('no JSON'));
    }
    if (!response.ok) throw this.refused(response.status, record(reply));
    return read(reply as never, response.status);
  }

  protected unreachable(_failure: Error): Error {
    return new Error(OFFLINE_ERROR);
  }

  protected refused(status: number, reply: Json): Error {
    return Object.assign(new Error(refusalText(status, reply)), { status });
  }
}

type Operations = Record<string, (...args: never[]) => Request>;

type Methods<O extends Operations> = {
  [Name in keyof O]: O[Name] extends (...args: infer Args) => Request<infer T> ? (...args: Args) => Promise<T> : never;
};

/** The base class of a client with one method for each operation of the table. */
export const clientOf = <O extends Operations>(operations: O) => {
  class Client extends RestClient {}
  for (const [name, operation] of Object.entries(operations)) {
    Object.defineProperty(Client.prototype, name, {
      async value(this: Client, ...args: never[]) {
        return this.send(operation(...args));
      },
    });
  }
  return Client as new (
    ...args: ConstructorParameters<typeof RestClient>
  ) => RestClient & Methods<O>;
};
