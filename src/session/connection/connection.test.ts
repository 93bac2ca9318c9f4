/*
 * Runs sessions and bare connections against a homeserver reached through a small proxy, whose
 * answers a test can delay, spoil or withhold. The proxy passes requests on until a test sets its
 * answer function, and closing and reopening it plays an outage. The tests then check that
 * messages are neither lost nor doubled, and that requests are given up in time. Several fake
 * setTimeout to get past long limits, and restore it when they finish.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { type Listening, listen } from '../../../server/listen';
import { person } from '../../../server/testing';
import { pause } from '../../base/promises';
import type { ChatSession } from '../ChatSession';
import { channel, said, say, signIn, testServer, until } from '../testing';
import { Connection } from './connection';

/**
 * A test may await pass() and drop its result: the server has then carried out the request, though
 * the client never learns of it.
 */
type Answer = (request: Request, pass: () => Promise<Response>) => Response | Promise<Response>;

/** A reverse proxy: one more address of the homeserver, in whose place a test can answer. */
async function door() {
  const pass = async (request: Request) => {
    const { pathname, search } = new URL(request.url);
    const { method, headers, signal } = request;
    const body = method === 'GET' ? undefined : await request.arrayBuffer();
    // Other headers, such as host, belong to the connection with the proxy and not to the one
    // behind it.
    const sent = new Headers([...headers].filter(([name]) => ['authorization', 'content-type'].includes(name)));
    const reply = await fetch(testServer().url + pathname + search, { method, headers: sent, body, signal });
    // fetch has already decoded the body, so the original encoding and length headers would no
    // longer fit it.
    return new Response(await reply.arrayBuffer(), {
      status: reply.status,
      headers: { 'content-type': reply.headers.get('content-type') ?? '' },
    });
  };
  let listening: Listening;
  const way = {
    url: '',
    answer: undefined as Answer | undefined,
    async open() {
      listening = await listen(
        (request) => {
          // Without this document, buscarEntradasWellKnown adds no address, and a session keeps to
          // those that the test gave it.
          if (request.url.includes('/.well-known/')) return new Response('', { status: 404 });
          // The answer function is looked up at each request, so a test can change it while
          // sessions are running.
          return way.answer?.(request, () => pass(request)) ?? pass(request);
        },
        Number(new URL(way.url || 'http://x').port),
      );
      way.url = listening.url;
    },
    close: () => listening.stop(),
  };
  await way.open();
  return way;
}

it('goes on over another address with all that is on its way', async () => {
  const doors = [await door(), await door()];
  const [{ url }, other] = doors as [(typeof doors)[0], (typeof doors)[0]];
  const ana = await signIn({ ...(await person({ url }, 'ana')), baseUrl: url }, [other.url]);
  const bia = await signIn('bia');
  const roomId = await channel(ana, [bia]);
  const entry = ana.entrada;
  // Which of the two is in use depends on the measured latency, so the test has to look it up
  // before it breaks that one.
  const used = doors.find(({ url }) => url === entry)!;
  const lost = new Promise<Response>(() => {});
  // Writes arrive, but their answers are lost; reads get a 502.
  used.answer = async (request, pass) => {
    if (request.method === 'GET') return new Response('', { status: 502 });
    await pass();
    return lost;
  };
  const written = Promise.all([
    ana.submit(roomId, 'no caminho'),
    ana.setTopic(roomId, 'gatos'),
    ana.setChannelLocale(roomId, { language: 'fr' }),
    ana.setLayoutPrefs({ largo: true }),
    ana.setFavorite(roomId, true),
  ]);
  // The 502 fails the probes of this address too, while the other one still answers. The switch
  // gives up the requests in flight, and buscar repeats those that are not a POST over the new
  // address.
  await until(() => ana.entrada !== entry);
  await written;
  expect(ana.room(roomId)).toMatchObject({ topic: 'gatos', language: 'fr', favorite: true });
  expect(ana.layoutPrefs()).toEqual({ largo: true });
  await until(() => said(bia, roomId).length);
  await until(() => ana.timeline(roomId).at(-1)?.id.startsWith('$'));
  // The server may get the same message twice. The repeat keeps its path, and with it the
  // transaction ID by which a homeserver recognizes it.
  expect([said(ana, roomId), said(bia, roomId)]).toEqual([['no caminho'], ['no caminho']]);
});

it.each(['rooms/!a/send/m.room.message/1', 'rooms/!a/messages?dir=b', 'createRoom', 'join/%23a'])(
  'gives up %s that gets no answer',
  async (path) => {
    const way = await door();
    way.answer = () => new Promise(() => {});
    // Date stays real, and so does the network: requests still travel while the test jumps over
    // their deadlines.
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    const asking = new Connection([way.url]).buscar(`${way.url}/_matrix/client/v3/${path}`);
    vi.advanceTimersByTime(60_000);
    // giveUp marks the request as cut, so buscar throws the kind of error that fetch gives for a
    // lost connection, and not an AbortError.
    await expect(asking).rejects.toThrow(TypeError);
  },
);

it("waits minutes for what a long absence brings, also after a portal's page, but not for later syncs", async () => {
  const way = await door();
  const { promise: asked, resolve: ask } = Promise.withResolvers<void>();
  const { promise: news, resolve: answer } = Promise.withResolvers<Response>();
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const connection = new Connection([way.url]);
  // The body has to be read here, because asSync checks it, and notes a successful sync, in
  // json().
  const sync = async () => (await connection.buscar(`${way.url}/_matrix/client/v3/sync?timeout=0&since=s1`)).json();
  way.answer = () => new Response('<html>Bem-vindo ao Wi-Fi');
  // The page fails to parse, so hasSynced stays false and the next request still counts as a first
  // sync.
  await expect(sync()).rejects.toThrow(SyntaxError);
  way.answer = () => {
    ask();
    return news;
  };
  const first = sync();
  await asked;
  // Five minutes are half of the 600,000 ms that a first sync gets. A later one with timeout=0
  // would be given up after 15,000 ms.
  vi.advanceTimersByTime(300_000);
  answer(Response.json({ next_batch: 's2' }));
  expect(await first).toEqual({ next_batch: 's2' });
  way.answer = () => new Promise(() => {});
  // The answer with next_batch has set hasSynced, so the limit is now 0 + 15,000 ms, and 60
  // seconds are well past it.
  const next = sync();
  vi.advanceTimersByTime(60_000);
  await expect(next).rejects.toThrow(TypeError);
});

/** Two people in a channel; the first comes over an address that can fail. */
async function talk() {
  const way = await door();
  const [ana, bia] = await Promise.all([
    signIn({ ...(await person(testServer(), 'ana')), baseUrl: way.url }),
    signIn('bia'),
  ]);
  return { way, ana, bia, roomId: await channel(ana, [bia]) };
}

it('shows what could not be sent while the server was away, and sends each once when it is back', async () => {
  const { way, ana, bia, roomId } = await talk();
  way.answer = async (request, pass) => {
    await pass();
    // The first PUT reaches the server, and then the proxy closes before this function answers.
    // What is typed afterwards finds no server at all.
    if (request.method === 'PUT') await way.close();
    return new Response();
  };
  const typed = ['chegou sem resposta', 'um', 'dois', 'três'];
  // A message that can't be sent doesn't reject; it stays in the timeline, marked as failed. The
  // command below does reject.
  for (const body of typed) expect(await ana.submit(roomId, body)).toEqual({});
  const failed = () => ana.timeline(roomId).filter((line) => line.failed);
  await until(() => failed().at(-1)?.body === 'três');
  // The last sync may still have brought the first.
  expect(
    failed()
      .map(({ body }) => body)
      .slice(-3),
  ).toEqual(typed.slice(1));
  await expect(ana.submit(roomId, '/topic longe')).rejects.toThrow('sem conexão');
  await until(() => ana.getStatus() !== 'syncing');

  way.answer = undefined;
  await way.open();
  ana.resume();
  await until(() => ana.getStatus() === 'syncing');
  // The first message may be among these although the server has it already, so a resend must not
  // create a second one. The count of four below would not hold otherwise.
  for (const { id } of failed()) ana.resend(roomId, id);
  await until(() => said(bia, roomId).length === 4);
  await until(() => !ana.timeline(roomId).some(({ pending, failed }) => pending || failed));
  expect([said(ana, roomId).sort(), said(bia, roomId).sort()]).toEqual([typed.toSorted(), typed.toSorted()]);
});

it('notices that a slow line is back', async () => {
  const { way, ana, bia, roomId } = await talk();
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Six seconds exceed PROBE_MS. The library's question whether the server is back gets its answer
  // only because flightOf applies that limit during the start alone.
  way.answer = (_, pass) => pause(6000).then(pass);
  await way.close();
  await way.open();
  await say(bia, roomId, 'oi');
  const arrived = () => {
    // Each try moves the faked clock on, or the delayed answers would never be released.
    vi.advanceTimersByTime(500);
    expect(said(ana, roomId)).toEqual(['oi']);
  };
  await vi.waitFor(arrived, 30_000);
});

it.each<[name: string, answer: Answer]>([
  ['429', () => Response.json({ errcode: 'M_LIMIT_EXCEEDED', retry_after_ms: 300 }, { status: 429 })],
  ['500', () => new Response('<html>Bad gateway', { status: 500 })],
  ['a page in JSON', () => Response.json({ status: 'maintenance' })],
  [
    'half an answer',
    async (_, pass) => {
      // Keeps what stands before the first colon: {"event_id":"x"} becomes {"event_id", which is
      // broken JSON under a JSON content type.
      const [answer] = (await (await pass()).text()).split(':');
      return new Response(answer, { headers: { 'content-type': 'application/json' } });
    },
  ],
])('outlives a server that gives %s', async (_, answer) => {
  const { way, ana, bia, roomId } = await talk();
  const late = await person(testServer(), 'caio');
  way.answer = answer;
  expect(await ana.submit(roomId, 'oi')).toEqual({});
  // Not awaited yet: this sign-in starts during the disturbance and has to complete after it.
  const caio = signIn({ ...late, baseUrl: way.url });
  await say(bia, roomId, 'sumiu?');
  await until(() => ana.getStatus() !== 'syncing');
  expect(said(ana, roomId)).toContain('oi');
  way.answer = undefined;
  ana.resume();
  // Exactly two lines are wanted, so a message sent twice would never let the wait end.
  const isWhole = (session: ChatSession) => said(session, roomId).length === 2;
  await until(() => isWhole(ana) && isWhole(bia) && ana.timeline(roomId).every(({ pending }) => !pending));
  for (const session of [ana, bia]) expect(said(session, roomId).sort()).toEqual(['oi', 'sumiu?']);
  expect((await caio).getStatus()).toBe('syncing');
});
