/*
 * Tests the API client from both sides with functions in place of `fetch`: the method, address,
 * headers and body that an operation sends, and what the caller gets for a reply, a refusal or
 * silence. Tests that need one fixed reply use `server`, which also logs the requests; those about
 * broken connections, slow servers and polling bring a `fetch` of their own. Fake timers run
 * throughout, so long waits pass at once and the polling clock can be set by hand.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { refusalOf } from '../base/failures';
import { EMPTY_BIO } from '../people/profile';
import { FamilyApi } from './family';
import { ApiError, isForbidden, ProductApi } from './ProductApi';
import { sampleRequests } from './samples.testing';

const ROOM = '!sala:vorla.example';
const ANA = '@ana:vorla.example';
const many = (count: number) => Array.from({ length: count }, (_, n) => `@u${n}:x`);

// Replaces `Date` as well as the timers, which the polling test relies on when it moves the clock.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A client whose fake server gives the same response to everything, and a log of its requests. */
function server(status = 200, reply: unknown = {}, token: string | undefined = 'segredo') {
  const sent: { method: string; url: string; headers: Headers; body?: unknown }[] = [];
  const api = new ProductApi(
    'http://api',
    () => token,
    async (url, init) => {
      // A request without a body is logged with `undefined`, not with an empty object, so the two
      // can be told apart.
      const body = init?.body === undefined ? undefined : JSON.parse(String(init.body));
      sent.push({ method: String(init?.method), url: String(url), headers: new Headers(init?.headers), body });
      // A string goes out as it is, which allows replies that aren't JSON, such as '<html>' or
      // nothing at all. Other values are serialized, so null arrives as the JSON text `null`.
      return new Response(typeof reply === 'string' ? reply : JSON.stringify(reply), { status });
    },
  );
  return { api, sent };
}

describe('what goes out', () => {
  // A row holds a label, a call, the one request expected and its body; without a fourth entry no
  // body may be sent. Escaping differs between operations and is pinned for each: commas stay
  // plain or become %2C, a space becomes + or %20. Zero differs too: `before: 0` is dropped from
  // the query, while `setExpiry` takes 0 for the usual end and null for none.
  it.each<[string, (api: ProductApi) => Promise<unknown>, string, unknown?]>([
    ['ids escaped, "!" kept', (api) => api.greetMe(ROOM), 'POST /v1/channels/!sala%3Avorla.example/greet'],
    [
      'a list with plain commas',
      (api) => api.verified([ANA, '@b:x']),
      'GET /v1/users/verified?ids=%40ana%3Avorla.example,%40b%3Ax',
    ],
    [
      'a list with escaped commas',
      (api) => api.covers(['!a:x', '!b:x']),
      'GET /v1/channels/covers?rooms=!a%3Ax%2C!b%3Ax',
    ],
    ['a query in form encoding', (api) => api.feed(undefined, { tag: 'boa noite' }), 'GET /v1/feed?tag=boa+noite'],
    [
      'a query in address encoding',
      (api) => api.callToken(ROOM, 'Sala 1'),
      'POST /v1/calls/!sala%3Avorla.example/token?session=Sala%201',
    ],
    ['no query without values', (api) => api.saved({ before: 0 }), 'GET /v1/saved'],
    ['keys that always stand', (api) => api.gifs(), 'GET /v1/gifs?q=&pos='],
    ['a trimmed search', (api) => api.searchPeople('  ana '), 'GET /v1/people/search?q=ana'],
    [
      'DELETE with a body',
      (api) => api.pushUnregister({ app_id: 'a', pushkey: 'k' }),
      'DELETE /v1/push/devices',
      { app_id: 'a', pushkey: 'k' },
    ],
    ['a switch turned off', (api) => api.savePost('p', false), 'DELETE /v1/posts/p/save'],
    [
      'digits of a postal code',
      (api) => api.setChannelLocation('!a', { cep: '01.310-100' }),
      'PUT /v1/channels/!a/location',
      { cep: '01310100', language: '' },
    ],
    ['a whole count', (api) => api.reportOnline('!a', 3.7), 'POST /v1/channels/!a/online', { online: 3 }],
    ['no end', (api) => api.setExpiry('!a', null), 'POST /v1/oper/channels/!a/expiry', { never: true }],
    ['the usual end', (api) => api.setExpiry('!a', 0), 'POST /v1/oper/channels/!a/expiry', {}],
    [
      'the network as founder',
      (api) => api.setFounder('!a', ANA, true),
      'POST /v1/oper/channels/!a/founder',
      { system: true },
    ],
    ['a game without settings', (api) => api.zembaroo('!a', 'start'), 'POST /v1/apps/zembaroo/rooms/!a/start', {}],
    [
      "an app password's name",
      (api) => api.createAppPassword(' meu   mIRC '),
      'POST /v1/me/app-passwords',
      { name: 'meu mIRC', kind: 'irc' },
    ],
  ])('%s', async (_, call, request, body) => {
    const { api, sent } = server();
    await call(api);
    // Comparing the whole list also proves that the call sent exactly one request.
    expect(sent.map(({ method, url }) => `${method} ${url.replace('http://api', '')}`)).toEqual([request]);
    expect(sent[0]?.body).toEqual(body);
  });

  it('cuts long lists, and asks nothing for empty ones and for what it does not know', async () => {
    const { api, sent } = server();
    await api.verified(many(600));
    await api.presenceApps(many(250));
    // Decoding turns any %2C back into a comma, and these ids contain none, so the pieces count
    // the ids: 600 are cut to 500, and 250 to 200.
    expect(sent.map(({ url }) => decodeURIComponent(url).split(',').length)).toEqual([500, 200]);
    // Without a request the answer must still have the shape that callers expect: a list for
    // `verified`, an object for the other three.
    expect(await Promise.all([api.verified([]), api.notes([]), api.covers([]), api.channelDiscovery([])])).toEqual([
      [],
      {},
      {},
      {},
    ]);
    // `as never` gets an action past the compiler that the operation doesn't know.
    expect(await api.zembaroo(ROOM, 'pular' as never)).toBeUndefined();
    // Still the two requests from the start of the test: the five calls since then sent none.
    expect(sent).toHaveLength(2);
  });

  it('keeps what people type inside its place in every address', () => {
    // The sample would climb a folder, add a query, start a fragment or leave a bare space if it
    // went into an address unescaped. Escaping turns '=' into %3D, so a remaining 'b=1' gives away
    // a value that was put in raw.
    const odd = sampleRequests('../a?b=1&c#d e').filter(({ request }) => /\.\.\/|b=1|#| /.test(request.path));
    expect(odd).toEqual([]);
  });

  it('sends the token as a header only, and none when there is none', async () => {
    const signedIn = server();
    // An empty string, because `undefined` would bring back the default token 'segredo'.
    const anonymous = server(200, {}, '');
    await signedIn.api.friends();
    await anonymous.api.friends();
    // The exact address shows that the token isn't in the query either.
    expect(signedIn.sent[0]?.url).toBe('http://api/v1/friends');
    expect(signedIn.sent[0]?.headers.get('authorization')).toBe('Bearer segredo');
    expect(anonymous.sent[0]?.headers.has('authorization')).toBe(false);
  });
});

describe('what comes back', () => {
  // Each row gives a raw reply and what the caller must get from it. Gaps and unknown values are
  // filled in by the operation: the reason 7 becomes 'outro', the mode 'todas' becomes 'hub_only',
  // and a link counts as active unless `ativo` is exactly false, so null gives true.
  it.each<[string, unknown, (api: ProductApi) => Promise<unknown>, unknown]>([
    ['an age without a band', { age: 30 }, (api) => api.declareAge('1990-05-17'), { age: 30 }],
    [
      'a scrap with all that is told of it',
      { approved: true, id: 'r' },
      (api) => api.leaveScrap(ANA, 'oi'),
      { approved: true, id: 'r' },
    ],
    ['a missing list', {}, (api) => api.inbox(), []],
    ['the older name of a list', { users: [ANA] }, (api) => api.scrapBlocks(), [ANA]],
    ['null for a removed contact', null, (api) => api.setContact({ email: '' }), {}],
    [
      'a block with an unknown reason',
      { items: [{ user: ANA, motivo: 7, at: 1 }] },
      (api) => api.bloqueios(),
      [{ user: ANA, motivo: 'outro', at: 1 }],
    ],
    ['a join request without an id', {}, (api) => api.pedirEntrada(ROOM), null],
    [
      'roles without marks',
      { native: [{ id: 'member' }, { id: 'op' }], roles: [{ id: 'x' }] },
      async (api) => (await api.channelRoles(ROOM)).roles,
      [
        { id: 'member', separate: false, builtin: true },
        { id: 'op', separate: true, builtin: true },
        { id: 'x', separate: true, color: '', builtin: false },
      ],
    ],
    [
      'links with unknown modes',
      {
        modo: 'todas',
        vinculos: [
          { id: '1', ativo: null },
          { id: '2', ativo: false },
        ],
      },
      (api) => api.vinculoIrc(ROOM),
      {
        modo: 'hub_only',
        limite: 4,
        externos: [],
        vinculos: [
          { id: '1', ativo: true },
          { id: '2', ativo: false },
        ],
      },
    ],
    [
      'mutes that have ended',
      { mutes: [{ nick: 'a', expirado: true }, { nick: 'b' }] },
      async (api) => (await api.operIrcMutes()).mutes.map(({ nick, expiraEm }) => [nick, expiraEm]),
      [['b', null]],
    ],
    ['nothing', '', (api) => api.friends(), {}],
  ])('%s', async (_, reply, call, answer) => {
    expect(await call(server(200, reply).api)).toEqual(answer);
  });

  it('tells the people online only when the server does', async () => {
    // Channel `a` reports nobody online and `b` reports nothing. The second must stay without the
    // key, since a filled-in 0 would claim that the channel is empty.
    const { api } = server(200, { channels: { a: { online: 0 }, b: {} } });
    const found = await api.channelDiscovery(['a', 'b']);
    expect(found.a).toMatchObject({ online: 0, city: '', peakOnline: 0, hasKey: false });
    expect(found.b).not.toHaveProperty('online');
  });

  // The message is the server's `error` even when that is empty; 'erro' and the status stand in
  // only when the field or a readable body is missing. `tries_left: 0` must come through, so
  // details can't be dropped for being falsy.
  it.each<[number, unknown, object]>([
    [409, { error: 'apelido em uso', code: 'NICK' }, { message: 'apelido em uso', code: 'NICK' }],
    [429, { retry_after: 30 }, { message: 'erro 429', retry_after: 30 }],
    [400, { error: 'codigo_errado', tries_left: 0 }, { message: 'codigo_errado', tries_left: 0 }],
    [403, { error: '' }, { message: '' }],
    [502, '<html>', { message: 'erro 502' }],
    [404, '', { message: 'erro 404' }],
    [400, null, { message: 'erro 400' }],
  ])('a refusal with %i and %j', async (status, reply, expected) => {
    // Turns the rejection into a value. Should the call succeed, its answer lands here instead and
    // fails the `ApiError` check.
    const error = await server(status, reply)
      .api.friends()
      .catch((thrown) => thrown);
    expect(error).toBeInstanceOf(ApiError);
    // Spreading copies only enumerable properties, which leaves out `message`, so it is added by
    // hand. `toStrictEqual` also fails on a key that holds `undefined`: a detail that the server
    // didn't send has to be absent.
    expect({ ...error, message: error.message }).toStrictEqual({ name: 'ApiError', status, ...expected });
    expect(isForbidden(error)).toBe(status === 403);
  });

  // None of these is an answer from the API, so no status may reach the caller. A 404 with a web
  // page counts as a lost connection, whereas the empty 404 in the table above is a refusal.
  it.each<[string, typeof fetch]>([
    [
      'no connection',
      async () => {
        // Puts the token into the error's text, to show that the text isn't passed on.
        throw new TypeError('fetch failed: Bearer segredo');
      },
    ],
    [
      'a connection lost halfway',
      async () => new Response(new ReadableStream({ start: (body) => body.error(new Error('reset')) })),
    ],
    [
      'silence',
      (_, init) =>
        new Promise((_resolve, reject) => init!.signal!.addEventListener('abort', () => reject(new Error()))),
    ],
    ["a proxy's page", async () => new Response('<html>Bem-vindo ao hotel')],
    ["a proxy's page for an address it doesn't know", async () => new Response('<html>Not found', { status: 404 })],
    ['half an answer', async () => new Response('{"friends": [{"user')],
  ])('%s is no refusal and tells no secret', async (_, doFetch) => {
    // The handler is attached before the clock moves; otherwise the promise could reject with
    // nobody listening.
    const asking = new ProductApi('http://api', () => 'segredo', doFetch).friends().catch((thrown) => thrown);
    // In the row 'silence' only the client's own abort ends the request, so its timer has to run
    // out here.
    await vi.runAllTimersAsync();
    const error = await asking;
    expect(error).toEqual(new Error('sem conexão com o servidor; tente de novo daqui a pouco'));
    expect(error).not.toHaveProperty('status');
    // A `cause` would carry the original error along, and with it the token in the first row.
    expect(error).not.toHaveProperty('cause');
  });

  // Operations that wait get the late answer; the others are aborted and report a lost connection.
  // Giving up on a post that the server did accept would invite a second one, while a like can be
  // sent again without harm.
  it.each<[string, 'waits' | 'gives up', (api: ProductApi) => Promise<unknown>]>([
    [
      'a change that is made twice when it is sent twice',
      'waits',
      (api) => api.createPost({ kind: 'status', body: 'oi' }),
    ],
    ["the account's data", 'waits', (api) => api.exportMyData()],
    ['a change that others are queued behind', 'gives up', (api) => api.setMyBio(EMPTY_BIO)],
    ['a like', 'gives up', (api) => api.like('p', true)],
    ['a vote', 'gives up', (api) => api.vote('p', 1)],
    ["a teenager's lines", 'gives up', (api) => api.ircExternoEnviar([])],
    [
      'a heartbeat',
      'gives up',
      ({ base, token, doFetch }) => new FamilyApi(base, token, doFetch).beat({ label: 'Celular' }),
    ],
  ])('%s beside a silent server: %s', async (_, outcome, call) => {
    const slow: typeof fetch = (_url, init) =>
      new Promise((resolve, reject) => {
        // Follows the client's signal as a real `fetch` does; without this line no request would
        // ever seem to give up.
        init?.signal?.addEventListener('abort', () => reject(init.signal!.reason));
        // Ten minutes: a call gets this answer only if the client hasn't aborted by then. Once the
        // promise is rejected, the late `resolve` has no effect.
        setTimeout(() => resolve(Response.json({ id: 'p' })), 600_000);
      });
    // `refusalOf` makes text of an error, so both outcomes can be compared as plain values.
    const asking = call(new ProductApi('http://api', () => 't', slow)).catch(refusalOf);
    await vi.runAllTimersAsync();
    expect(await asking).toEqual(
      outcome === 'waits' ? { id: 'p' } : 'sem conexão com o servidor; tente de novo daqui a pouco',
    );
  });
});

describe('call polling', () => {
  it('asks less and less often while the service is off, for every room', async () => {
    // The fake service reads this at each request, so the test can switch it off, break it and
    // bring it back for the same client, whose backoff carries over.
    let status = 503;
    let asked = 0;
    const api = new ProductApi(
      'http://api',
      () => 't',
      async () => {
        asked += 1;
        return Response.json({ participants: [{ id: ANA, name: 'Ana' }] }, { status });
      },
    );
    const waits: number[] = [];
    // In each round one request meets the 503 and sets a new pause. One millisecond before its
    // end, a call for another room still gets the empty list without a request. At the end itself
    // the next round may ask again, since only times before `callsOffUntil` are held back.
    for (let round = 0; round < 7; round += 1) {
      expect(await api.callParticipants(ROOM)).toEqual([]);
      // The fake clock stands still during the call, so the difference is exactly the new backoff.
      waits.push(api.callsOffUntil - Date.now());
      vi.setSystemTime(api.callsOffUntil - 1);
      expect(await api.callSessions('!outra:x')).toEqual([]);
      vi.setSystemTime(api.callsOffUntil);
    }
    // The first pause is the minimum, as twice 0 is less than 30,000. Each later one doubles until
    // 2 × 480,000 = 960,000 is cut to the maximum of 600,000.
    expect(waits).toEqual([30_000, 60_000, 120_000, 240_000, 480_000, 600_000, 600_000]);
    // One request for each round: the seven calls for the other room never went out.
    expect(asked).toBe(7);

    status = 500;
    // Only a 503 means that the service is switched off. Another failure reaches the caller and
    // leaves the backoff as it was.
    await expect(api.callParticipants(ROOM)).rejects.toMatchObject({ status: 500 });
    expect(api.callsBackoff).toBe(600_000);

    status = 200;
    // Success sets the backoff to 0, which is why the next 503 starts over at 30,000 instead of
    // staying at 600,000.
    expect(await api.callParticipants(ROOM)).toHaveLength(1);
    status = 503;
    await api.callParticipants(ROOM);
    expect(api.callsBackoff).toBe(30_000);
  });
});

// `server()` has a token by default, so the exact match shows that the address doesn't contain it.
it('offers the kit for apps at an address without the token', () =>
  expect(server().api.appSdkUrl()).toBe('http://api/v1/apps/sdk.zip'));
