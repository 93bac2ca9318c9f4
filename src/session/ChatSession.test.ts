/*
 * Checks how a chat session starts, announces changes and ends, against a test homeserver. Most
 * tests record what happens in an array and compare its order, since the order of opening keys,
 * asking the server and deleting stores is what matters. To hold a step open they replace the
 * static crypto hook, a method of one session or the answer to a request.
 */
import { Method } from 'matrix-js-sdk';
import { afterEach, expect, it, vi } from 'vitest';
import { person } from '../../server/testing';
import { pause } from '../base/promises';
import { ChatSession } from './ChatSession';
import { intercept, signIn, testServer, until } from './testing';

const { prepararCifra } = ChatSession;
// The hook is static, so a replacement would otherwise carry over into the next test.
afterEach(() => {
  ChatSession.prepararCifra = prepararCifra;
});

it("leaves a device's keys to one session at a time, also when it ends while it opens them", async () => {
  const account = await person(testServer(), 'ana');
  const steps: string[] = [];
  ChatSession.prepararCifra = async () => {
    steps.push('opening');
    // Keeps the engine opening long enough for `stop` to fall in the middle of it.
    await pause(100);
    await prepararCifra?.();
    steps.push('open');
  };
  const first = new ChatSession(account);
  const started = first.start();
  await until(() => steps.length);
  first.stop();
  const second = await signIn(account);
  // Two "opening" in a row would mean that the second session did not wait for the first to let go
  // of the keys.
  expect(steps).toEqual(['opening', 'open', 'opening', 'open']);
  // The first session was stopped before its sync ran, so its status never left "starting".
  expect([first.getStatus(), second.cryptoReady]).toEqual(['starting', true]);
  // A stopped session's start must still resolve, not hang.
  await started;
});

it('asks the homeserver what a start has to know while the store opens, and only once', async () => {
  const account = await person(testServer(), 'ana');
  const asked: string[] = [];
  intercept({ creds: account }, (address, send) => {
    asked.push(address.split('/').at(-1)!);
    return send();
  });
  const ana = new ChatSession(account);
  const { store } = ana.client;
  const startup = store.startup.bind(store);
  // The store can't open until `open()` is called, so whatever is asked before that did not wait
  // for it.
  const { promise: gate, resolve: open } = Promise.withResolvers<void>();
  store.startup = () => gate.then(startup);
  ana.start();
  await until(() => asked.length > 1);
  // Sorted because the two requests may go out in either order.
  expect(asked.toSorted()).toEqual(['status', 'versions']);
  open();
  await until(() => ana.prepared);
  // `startClient` needs the versions too and has to reuse the answer of the prefetch.
  expect(asked.filter((end) => end === 'versions')).toHaveLength(1);
  ana.stop();
});

it('announces changes once a frame while the rooms stream in, and each turn from then on', async () => {
  const ana = new ChatSession(await person(testServer(), 'ana'));
  const isAnnounced = async () => {
    const before = ana.getVersion();
    ana.emit('account');
    // Lets a single microtask turn pass: a change announced by turn has raised the version by
    // then, one that waits for a frame has not.
    await null;
    return ana.getVersion() > before;
  };
  // Before the start nothing is prepared and no earlier run is loaded, so the session still counts
  // as filling.
  expect(await isAnnounced()).toBe(false);
  ana.start();
  await until(() => ana.prepared);
  await until(isAnnounced);
  ana.stop();
});

it('deletes the keys at a sign-out once an engine that is just starting has opened them', async () => {
  const steps: string[] = [];
  ChatSession.prepararCifra = async () => {
    steps.push('opening');
    // Must stay below the 4 s that `logout` waits for the engine, or the stores would be deleted
    // first.
    await pause(500);
    steps.push('open');
  };
  const ana = new ChatSession(await person(testServer(), 'ana'));
  ana.start();
  await until(() => steps.length);
  ana.client.clearStores = async () => void steps.push('deleted');
  await ana.logout();
  expect(steps).toEqual(['opening', 'open', 'deleted']);
});

it('goes on without encryption where the device has none', async () => {
  // A failing hook must not make the start fail; the session only lacks encryption, and so do its
  // new rooms.
  ChatSession.prepararCifra = async () => {
    throw new Error('motor ausente');
  };
  const ana = await signIn('ana');
  expect(ana.cryptoReady).toBe(false);
  const roomId = await ana.createGroup([(await person(testServer())).userId]);
  expect(ana.isEncrypted(roomId)).toBe(false);
});

it('ends also when the homeserver refuses to sign it out', async () => {
  const ana = await signIn('ana');
  // Ends the token behind the session's back, so that the request of `logout` itself gets the 401.
  await ana.client.http.authedRequest(Method.Post, '/logout');
  await expect(ana.logout()).rejects.toMatchObject({ httpStatus: 401 });
  expect(ana.client.clientRunning).toBe(false);
});

it('waits at a sign-out until the keys are in the backup, and fails where the homeserver stays silent', async () => {
  const ana = await signIn('ana');
  const steps: string[] = [];
  ana.e2ee.flushBackup = async (maxMs = 8000) => {
    // With the default this takes 8.5 s, within the 10 s that `logout` grants the backup. A
    // shorter limit there would put "asked" before "saved".
    await pause(maxMs + 500);
    return steps.push('saved');
  };
  intercept(ana, (address, send) => {
    if (!address.endsWith('/logout')) return send();
    steps.push('asked');
    // Never settles, so only the session's own 4 s timeout can end the request.
    return new Promise(() => {});
  });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The expectation is attached before the clock moves, so the rejection has a handler when it
  // comes.
  const ending = expect(ana.logout()).rejects.toThrow('sem conexão com o servidor');
  // Covers 8.5 s of backup, 4 s for the silent request and up to 4 s of waiting for the engine:
  // 16.5 s.
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  await ending;
  expect(steps).toEqual(['saved', 'asked']);
  expect(ana.client.clientRunning).toBe(false);
});
