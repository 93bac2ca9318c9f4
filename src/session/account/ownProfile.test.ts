/*
 * Drives the profile side of a session against a test server: presence, nick, interests and the
 * device list. Where others must notice a change, a second account that shares a channel waits
 * until its own sync shows it. Signing the same account in again shows what outlives a session.
 * Failures come from a replaced `fetch` or a fake product API.
 */
import { expect, it, vi } from 'vitest';
import { person } from '../../../server/testing';
import { ChatSession } from '../ChatSession';
import { channel, productWith, signIn, testServer, until } from '../testing';
import { asPresence, presenceToWire } from './presence';

// The names are looked up in a Map, so "constructor" finds no inherited property and falls back to
// offline like any unknown value. The second assertion goes the other way: busy leaves under its
// MSC3026 name and must read back as busy.
it.each([
  ['org.matrix.msc3026.busy', 'busy'],
  ['busy', 'busy'],
  ['online', 'online'],
  ['unavailable', 'unavailable'],
  ['constructor', 'offline'],
  [undefined, 'offline'],
])('reads the presence %s as %s', (wire, state) => {
  expect(asPresence(wire)).toBe(state);
  expect(asPresence(presenceToWire(state as never))).toBe(state);
});

it('stays in the chosen presence while the app goes on syncing', async () => {
  const [ana, bia] = await Promise.all([signIn('ana'), signIn('bia')]);
  const id = await channel(ana, [bia]);
  // Busy is the delicate case: the sync requests then say online, and the server must still report
  // busy.
  for (const state of ['unavailable', 'busy', 'offline', 'online'] as const) {
    await ana.setMyPresence(state, ' no trem ');
    await until(() => bia.presenceOf(ana.userId) === state);
    // Collects whatever presence bia sees at each change. An empty set would fail the comparison
    // below too, so at least one notification has to arrive.
    const seen = new Set<string>();
    const off = bia.subscribe(() => seen.add(bia.presenceOf(ana.userId)));
    for (let i = 0; i < 3; i += 1) {
      const { event_id } = await bia.client.sendMessage(id, { msgtype: 'm.text', body: 'oi' } as never);
      // The message reaches ana only through her sync, so each of the three rounds proves that she
      // has synced again, which is when a wrong `set_presence` would overwrite the chosen state.
      await until(() => ana.client.getRoom(id)!.findEventById(event_id));
    }
    off();
    expect([...seen]).toEqual([state]);
    const { presence, statusMsg, common } = await bia.profile(ana.userId);
    expect({ presence, statusMsg, common }).toEqual({
      presence: state,
      statusMsg: state === 'offline' ? undefined : 'no trem',
      common: [bia.room(id)!.name],
    });
  }
});

// Invisible is stored at the server like any other state, but reading it back at the start turns
// it into online.
it('starts in the presence of the last time, but never invisible', async () => {
  const account = await person(testServer(), 'ana');
  const before = await signIn(account);
  await before.setMyPresence('busy', 'reunião');
  before.stop();
  const next = await signIn(account);
  expect([next.myPresence(), next.myStatusMsg()]).toEqual(['busy', 'reunião']);
  // No message is given, so the session keeps "reunião" for itself, although an empty one goes to
  // the server while offline.
  await next.setMyPresence('offline');
  expect(next.myStatusMsg()).toBe('reunião');
  next.stop();
  const last = new ChatSession(account);
  // Only the message is given, so the server is still asked for the presence. It answers offline,
  // which becomes online, while "oi" wins over whatever is stored.
  await last.readOwnPresence(undefined, 'oi');
  expect([last.myPresence(), last.myStatusMsg()]).toEqual(['online', 'oi']);
});

it('goes back to the presence before when the homeserver refuses the new one', async () => {
  const ana = await signIn('ana');
  await ana.setMyPresence('busy', 'oi');
  // Taken before the spy is installed; the fake passes other requests on to it and would otherwise
  // call itself without end.
  const { fetch } = globalThis;
  const refusing = vi.spyOn(globalThis, 'fetch');
  const changes = [
    [429, 'muitas trocas de status seguidas; espere alguns segundos'],
    [403, 'o servidor recusou a troca de status'],
  ] as const;
  for (const [status, reason] of changes) {
    refusing.mockImplementation(async (request, init) =>
      String(request).includes('/presence/') ? Response.json({ errcode: 'M_X' }, { status }) : fetch(request, init),
    );
    const changed = ana.setMyPresence('unavailable', 'tchau');
    // Checked before awaiting: the new state is set before the first request is answered.
    expect(ana.myPresence()).toBe('unavailable');
    await expect(changed).rejects.toThrow(reason);
    expect([ana.myPresence(), ana.myStatusMsg()]).toEqual(['busy', 'oi']);
  }
  refusing.mockRestore();
});

it('changes the nick unless somebody else has it', async () => {
  const [ana, bia] = await Promise.all([signIn('ana'), signIn('bia')]);
  const id = await channel(ana, [bia]);
  // "zed" is neither free nor mine and is refused; "minha" is not free but already belongs to the
  // account, so it passes.
  const checkNick = vi.fn(async (nick: string) => ({ free: nick === 'livre', mine: nick === 'minha' }));
  ana.product = productWith({ checkNick });
  await expect(ana.setMyName('zed')).rejects.toThrow('O apelido zed já está em uso.');
  await ana.setMyName(' minha ');
  expect(ana.myName()).toBe('minha');
  await ana.setMyName('livre');
  expect(ana.myName()).toBe('livre');
  await until(() => bia.client.getRoom(id)!.getMember(ana.userId)!.rawDisplayName === 'livre');

  // A failing product API counts as no answer, so the "zed" refused above now goes through to the
  // homeserver.
  checkNick.mockRejectedValue(new Error('offline'));
  await ana.setMyName('zed');
  ana.stop();
  const again = await signIn(ana.creds);
  await until(() => again.myName() === 'zed');
});

it('keeps interests that the catalogue knows, and lists this device first', async () => {
  const ana = await signIn('ana');
  expect(ana.interessesDaConta()).toEqual([]);
  // Unknown "x" and the second "games" are dropped; the order of the rest stays.
  await ana.salvarInteresses(['games', 'x', 'games', 'humor']);
  expect(ana.interessesDaConta()).toEqual(['games', 'humor']);
  expect(await ana.devices()).toMatchObject([{ id: ana.creds.deviceId, current: true }]);
});
