/*
 * Tests the creation of channels, and what follows it, against running test servers instead of
 * mocks. Every test signs in its own people through `someone` and shares the servers, which start
 * once and stop at the end. Failures are staged by replacing the global `fetch` for chosen
 * addresses, and the stub is removed after each test. Where a change reaches the session later,
 * `until` waits for it before the test goes on.
 */
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { ask, person, productApi, servers, type TestServers } from '../../../server/testing';
import { OFFLINE_ERROR } from '../../base/failures';
import { signIn, until } from '../../session/testing';
import { MODES_EVENT } from '../../text/modesState';
import { applyChannelKind, blankChannelForm, type ChannelForm, DEFAULT_CREATION_FLAGS } from '../creation';
import { createChannel } from './createChannel';

let net: TestServers;
beforeAll(async () => {
  net = await servers();
});
afterAll(() => net.stop());
// `void` drops the returned value, so the hook returns nothing. Without this step a stubbed
// `fetch` would reach the next test.
afterEach(() => void vi.unstubAllGlobals());

/**
 * Signs in a new person with both a session and the product API. The session gets the same `api`
 * object, so a spy on it also sees the calls that go through the session.
 */
async function someone() {
  const who = await person(net);
  const api = productApi(net, who);
  await api.declareAge('1990-01-01');
  const session = await signIn(who);
  session.product = api;
  // The random name keeps channels apart on the shared servers. Fields in `form` replace the blank
  // ones, the name included.
  const create = (form: Partial<ChannelForm>) =>
    createChannel({ session, api }, { ...blankChannelForm(), name: `c-${crypto.randomUUID()}`, ...form });
  const state = (room: string, type: string) => ask(who, 'GET', `/rooms/${room}/state/${type}/`);
  return { session, api, create, state };
}

it('gives every kind its modes and contents with every way in, and keeps the minimum age', async () => {
  const { session, api, create, state } = await someone();
  const asked = vi.spyOn(api, 'createChannel');
  // Maps each kind to the one part that stays on; the empty text of "anuncios" means that neither
  // does. With three ways in, the loops make 12 channels, hence the long timeout.
  for (const [kind, on] of Object.entries({ texto: 'forum', voz: 'voice', anuncios: '', forum: 'forum' })) {
    for (const entry of ['open', 'key', 'invite'] as const) {
      // The key is given with every way in, yet `k` is expected only for "key".
      const form = { ...applyChannelKind(kind, DEFAULT_CREATION_FLAGS), entry, key: ' x ', minAge: 16 };
      const { roomId, problems } = await create(form);
      expect(problems).toEqual([]);
      // Some APIs list only channels that were made open.
      expect(asked.mock.lastCall![0].entry_mode).toBe(entry === 'invite' ? 'invite' : 'open');
      expect(session.modeFlags(roomId)).toMatchObject({
        m: kind === 'anuncios',
        t: true,
        N: kind !== 'voz',
        k: entry === 'key',
        i: entry === 'invite',
      });
      // For "texto" this is [['voice', { off: true }]], and for "anuncios" it holds both parts. A
      // part that is on must be absent, because `toEqual` below also refuses extra fields.
      const off = ['forum', 'voice'].filter((part) => part !== on).map((part) => [part, { off: true }]);
      expect(await state(roomId, 'net.brevantis.channel')).toEqual({
        registered: false,
        min_age: 16,
        ...Object.fromEntries(off),
      });
    }
  }
}, 120_000);

it('asks for +m and -t with the channel, and sets the password also where the server leaves them out', async () => {
  const { session, create } = await someone();
  const form = { flags: { ...DEFAULT_CREATION_FLAGS, m: true, t: false }, entry: 'key', key: 'x' } as const;
  expect(session.modeFlags((await create(form)).roomId)).toMatchObject({ m: true, t: false, k: true });

  // Kept before the stub replaces it, or the stub would call itself.
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', (address: URL, init?: RequestInit) => {
    if (!String(address).endsWith('/v1/channels')) return fetch(address, init);
    // Takes the two fields out of the request, so the server behaves like one that does not know
    // them.
    const { moderated, open_topic, ...known } = JSON.parse(String(init?.body));
    return fetch(address, { ...init, body: JSON.stringify(known) });
  });
  const { roomId, problems } = await create(form);
  // One problem is reported for the modes, but the password is still set: `m` and `t` stay at the
  // server's values while `k` is true.
  expect(problems).toEqual([expect.stringMatching(/^modos: este canal não é registrado/)]);
  expect(session.modeFlags(roomId)).toMatchObject({ m: false, t: true, k: true });
});

const LATE = 'o canal ainda não chegou a este aparelho';

// Each row has a part of an address and the exact problems, in order, when requests to it fail.
// Losing "/join/" costs most: the modes, the contents and the location all need the channel on the
// device.
it.each([
  ['/join/', [`modos: ${LATE}`, LATE, 'localidade: você não está neste canal']],
  [MODES_EVENT, [`modos: ${OFFLINE_ERROR}`]],
  ['net.brevantis.channel', [OFFLINE_ERROR]],
  ['/location', [`localidade: ${OFFLINE_ERROR}`]],
])('tells what was not applied when the server is away at %s', async (step, problems) => {
  const { create } = await someone();
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', async (address: URL, init?: RequestInit) => {
    // A `TypeError` is what `fetch` rejects with when the network fails, as opposed to an answer
    // with an error status.
    if (String(address).includes(step)) throw new TypeError('fetch failed');
    return fetch(address, init);
  });
  expect(await create({ entry: 'key', key: 'x', cep: '80010-000', categories: 'Dúvidas' })).toMatchObject({ problems });
});

it('follows the invitation of a link only past the rules, for one use', async () => {
  const [ana, bia] = [await someone(), await someone()];
  const { roomId } = await ana.create({ entry: 'invite' });
  await ana.session.setRules(roomId, ['Respeito']);
  await ana.session.setRulesOnJoin(roomId, true);
  const { code } = await ana.api.createInviteLink(roomId, { max_uses: 1 });
  // Goes the whole way from the link to the rules, with `accepts` as the person's answer to them.
  const follow = async (accepts: boolean) => {
    await bia.api.acceptInvite(code);
    await until(() => bia.session.client.getRoom(roomId));
    await bia.session.acceptInvites();
    return bia.session.joinWithRules(roomId, async () => accepts);
  };
  await expect(follow(false)).rejects.toThrow('Entrada cancelada.');
  // Refusing the rules must not use up the link: with `max_uses` 1 it is still valid and Ana is
  // the only member, so the same code works in the second try.
  expect(await bia.api.invitePreview(code)).toMatchObject({ state: 'valid', members: 1 });
  await follow(true);
  expect(await bia.api.invitePreview(code)).toMatchObject({ members: 2 });
});

it('keeps both of two quick changes of one list, and takes an id out of the bans', async () => {
  const [{ session, api, create }, bia] = [await someone(), await person(net)];
  const { roomId } = await create({});
  await api.registerChannel(roomId);
  await until(() => session.room(roomId)?.registered);
  // The new list is computed from the `forum` handed to the function, not from one read
  // beforehand.
  const allow = (letter: string) =>
    session.setCommunity(roomId, 'forum', ({ forum }) => ({ roles: [...(forum.roles ?? []), letter] }));
  // Both start before either has finished. Writes based on the same old list would leave only one
  // of the letters.
  await Promise.all([allow('o'), allow('v')]);
  expect(session.community(roomId).forum.roles).toEqual(['o', 'v']);

  // First the id is only in the stored list, then the person is really banned as well. Removing
  // the mode has to clear both places and leave the "*bot*" mask alone.
  for (const isBanned of [false, true]) {
    await session.writeState(roomId, MODES_EVENT, { bans: [bia.userId, '*bot*'] });
    if (isBanned) await session.ban(roomId, bia.userId);
    // `Number` turns the case into the expected count: 0 without the ban, 1 with it.
    await until(() => session.bannedUsers(roomId).length === Number(isBanned));
    await session.setModes(roomId, [{ sign: '-', mode: 'b', arg: bia.userId }]);
    expect(session.modesState(roomId).bans).toEqual(['*bot*']);
    await until(() => !session.bannedUsers(roomId).length);
  }
});
