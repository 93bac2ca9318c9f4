/*
 * Checks profiles, walls and follows through the API of one server shared by all the tests. Each
 * test makes its own people with `cast`, `somebody` or `linked`, sets up what it needs of
 * friendships, ages and staff directly on `net.product`, and then compares what different readers
 * get. Refusals are compared by status with `statusOf` or by message with `refusal`. Since state
 * stays from test to test, expectations are about the people, walls and posts made in the same
 * test.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { EMPTY_EXTRAS } from '../../../src/people/extras';
import { EMPTY_BIO, type ScrapSettings } from '../../../src/people/profile';
import { CHANNEL_EVENT } from '../../../src/session/eventTypes';
import { type RunningServers, startServers } from '../../start';
import { channel } from '../../testing';
import { setChannelState } from '../channels/channelRooms';
import { sanction } from '../safety/sanctions';
import { staffOf } from '../safety/staff';
import { linked, refusal, type Somebody, somebody } from '../safety/testing';
import { befriend, unfriend } from './people';

let net: RunningServers;
beforeAll(async () => {
  net = await startServers({ log: () => {} });
});
afterAll(() => net.stop());

const account = ({ userId }: Somebody) => net.product.account(userId);

async function cast<Name extends string>(...names: Name[]) {
  const people = await Promise.all(names.map(async (name) => [name, await somebody(net, name)]));
  return Object.fromEntries(people) as Record<Name, Somebody>;
}

/**
 * Any success counts as 200. A failure gives the `status` of what was thrown, which is undefined
 * for an error without one, so such a failure can't pass for a refusal.
 */
const statusOf = (work: Promise<unknown>) =>
  work.then(
    () => 200,
    ({ status }) => status,
  );

/**
 * With `auto_friends` off, even a friend's scrap waits for approval, which `leave` counts on.
 */
const opened = (owner: Somebody) => owner.api.setScrapSettings({ who: 'everyone', auto_friends: false });

const wall = async (reader: Somebody, owner: Somebody) =>
  (await reader.api.userScraps(owner.userId)).scraps.map(({ body }) => body);

/**
 * Returns the scrap's id from the owner's pending list, whose newest entry comes first. It works
 * only if the scrap has to wait and its author isn't barred; otherwise the list may be empty and
 * reading `id` throws.
 */
async function leave(author: Somebody, owner: Somebody, body: string): Promise<string> {
  await author.api.leaveScrap(owner.userId, body);
  return (await owner.api.pendingScraps())[0]!.id;
}

describe('bio and extras', () => {
  test('are stored as checked, exported, and blank for who is blocked', async () => {
    const { ana, rui, eva } = await cast('ana', 'rui', 'eva');
    befriend(account(ana), account(rui), 1);
    await ana.api.registrarBloqueio(eva.userId, 'outro');
    const bio = { vorla: '<b>oi</b>', link: 'https://example.com', social: { github: 'https://github.com/ana' } };
    const extras = { ...EMPTY_EXTRAS, cover: 'noite', top_friends: [rui.userId], interests: ['rock'] };
    expect(await ana.api.setMyBio({ vorla: ' <b>oi</b> ', link: 'example.com', social: { github: '@ana' } })).toEqual(
      bio,
    );
    // '#rock' and 'Rock' both become 'rock' and count once, and the overlong interest is dropped,
    // so the answer equals `extras`.
    expect(await ana.api.setMyExtras({ ...extras, interests: ['#rock', 'Rock', 'a'.repeat(999)] })).toEqual(extras);

    const seenBy = ({ api }: Somebody) => Promise.all([api.userBio(ana.userId), api.profileExtras(ana.userId)]);
    expect(await seenBy(rui)).toEqual([bio, extras]);
    expect(await seenBy(eva)).toEqual([EMPTY_BIO, EMPTY_EXTRAS]);
    await leave(rui, ana, 'olá');
    await leave(ana, rui, 'oi');
    const recados = { recebidos: [{ body: 'olá' }], enviados: [{ body: 'oi' }] };
    expect(await ana.api.exportMyData()).toMatchObject({ bio, extras, recados });

    // Rui remains in the stored `top_friends`, so sending him again is allowed; in the next test
    // he was never a friend and is refused.
    unfriend(net.product, account(ana), rui.userId);
    expect(await ana.api.setMyExtras(extras)).toEqual(extras);
  });

  test('stay as they are when something unfit is sent', async () => {
    const { ana, rui } = await cast('ana', 'rui');
    const bio = await ana.api.setMyBio({ ...EMPTY_BIO, vorla: 'eu' });
    const extras = await ana.api.setMyExtras({ ...EMPTY_EXTRAS, cover: 'brasa' });
    // Each entry spoils one field of the valid bio. `undefined` overrides 'eu' in the spread, so
    // no text is left for `vorla`.
    const bios = [
      { link: 'javascript:alert(1)' },
      { link: 'http://example.com' },
      { social: { github: 'https://github.com.example.com/ana' } },
      { social: { instagram: 'https://instagram.com@example.com/ana' } },
      { social: { github: 'https://gіthub.com/ana' } },
      { social: { github: 7 } },
      { social: [] },
      { vorla: 'a'.repeat(501) },
      { vorla: undefined },
    ];
    // Some fail on shape, like a mood that is no record, and some on value, like an unknown cover
    // or a featured person who isn't a friend. All end in 400 before anything is stored.
    const decorations = [
      { cover: 'verde' },
      { mood: 'feliz' },
      { mood: { emoji: '', text: 'a'.repeat(61) } },
      { top_friends: [rui.userId] },
      { interests: [{}] },
      { tabs: null },
    ];
    for (const change of bios) expect(await statusOf(ana.api.setMyBio({ ...bio, ...change } as never))).toBe(400);
    for (const change of decorations)
      expect(await statusOf(ana.api.setMyExtras({ ...extras, ...change } as never))).toBe(400);
    for (const settings of [{ who: 'todos', auto_friends: true }, { who: 'nobody' }])
      expect(await statusOf(ana.api.setScrapSettings(settings as never))).toBe(400);
    await opened(ana);
    for (const body of [' \n', 'a'.repeat(281), {}])
      expect(await statusOf(rui.api.leaveScrap(ana.userId, body as never))).toBe(400);
    expect([await rui.api.userBio(ana.userId), await rui.api.profileExtras(ana.userId)]).toEqual([bio, extras]);
  });
});

describe('the wall', () => {
  test.each<[ScrapSettings['who'], string]>([
    ['everyone', 'friend follower stranger'],
    ['friends_followers', 'friend follower'],
    ['friends', 'friend'],
    ['nobody', ''],
  ])('for %s takes scraps of: %s', async (who, allowed) => {
    const people = await cast('owner', 'friend', 'follower', 'stranger', 'barred', 'blocked', 'blocker');
    const { owner, friend, follower, stranger, barred, blocked, blocker } = people;
    // All four are friends, so it is only the barring or the block that shuts out the last three.
    for (const one of [friend, barred, blocked, blocker]) befriend(account(owner), account(one), 1);
    await follower.api.follow(owner.userId);
    // The follow that counts goes from author to owner; this one runs the other way and mustn't
    // let the stranger in.
    await owner.api.follow(stranger.userId);
    await owner.api.blockScrapper(barred.userId);
    await owner.api.registrarBloqueio(blocked.userId, 'outro');
    await blocker.api.registrarBloqueio(owner.userId, 'outro');
    await owner.api.setScrapSettings({ who, auto_friends: true });

    const taken = [];
    for (const [name, { api }] of Object.entries(people)) {
      const { can_leave, reason = 'ok' } = await api.userScraps(owner.userId);
      // The reason that the wall announces must be the one that leaving a scrap gives, with 'ok'
      // for none. The owner is in the loop too and is refused on their own wall.
      expect(await refusal(api.leaveScrap(owner.userId, name))).toBe(reason);
      if (can_leave) taken.push(name);
    }
    expect(taken.join(' ')).toBe(allowed);
    // `auto_friends` publishes the friend's scrap at once, while those of the follower and the
    // stranger wait. For 'nobody' both sides are empty.
    expect(await wall(stranger, owner)).toEqual(taken.filter((name) => name === 'friend'));
    // A block between reader and author hides the scrap as well, though the owner has no part in
    // it.
    await stranger.api.registrarBloqueio(friend.userId, 'outro');
    for (const one of [stranger, blocked, blocker]) expect(await wall(one, owner)).toEqual([]);
  });

  test('keeps from its owner all that waits of somebody who is barred', async () => {
    const { owner, author, other } = await cast('owner', 'author', 'other');
    await opened(owner);
    for (const one of [author, other, author]) await leave(one, owner, 'oi');
    await owner.api.blockScrapper(author.userId);
    expect(await owner.api.pendingScraps()).toMatchObject([{ author: other.userId }]);
  });

  test('is changed only by who may', async () => {
    const { owner, author, other } = await cast('owner', 'author', 'other');
    await opened(owner);
    const id = await leave(author, owner, 'oi');
    const tries = async ({ api }: Somebody) => [
      await statusOf(api.approveScrap(id)),
      await statusOf(api.rejectScrap(id)),
    ];
    expect([await wall(author, owner), await author.api.pendingScraps()]).toEqual([[], []]);
    // The author knows that the scrap exists and gets 403; from the other it is still hidden, so
    // 404. Once it is approved the other can see it, and their answers turn into 403.
    expect([...(await tries(author)), ...(await tries(other))]).toEqual([403, 403, 404, 404]);
    expect(await statusOf(other.api.reportScrap(id, 'Spam'))).toBe(404);

    await owner.api.approveScrap(id);
    expect([...(await tries(other)), await statusOf(other.api.deleteScrap(id))]).toEqual([403, 403, 403]);
    expect(await statusOf(author.api.reportScrap(id, 'Spam'))).toBe(403);
    expect(await wall(other, owner)).toEqual(['oi']);
    await author.api.deleteScrap(id);
    expect(await wall(owner, owner)).toEqual([]);
  });

  test('loses a reported scrap for the reporter, and for everybody when that is the owner', async () => {
    const { owner, author, other } = await cast('owner', 'author', 'other');
    await opened(owner);
    const id = await leave(author, owner, 'feio');
    await owner.api.approveScrap(id);
    await other.api.reportScrap(id, 'Assédio');
    expect([await wall(other, owner), await wall(author, owner)]).toEqual([[], ['feio']]);
    // The report is against the scrap's author, and 'Assédio' is filed as 'assedio' once folded.
    expect(await other.api.myReports()).toMatchObject([{ target: author.userId, reason: 'assedio' }]);
    await owner.api.reportScrap(id, 'Outro');
    expect(await wall(author, owner)).toEqual([]);
  });

  test('is no way round a silence or a family’s rules', async () => {
    const [{ ana, rui }, [mother, teo]] = await Promise.all([cast('ana', 'rui'), linked(net)]);
    befriend(account(rui), account(teo), 1);
    // Rui is teo's friend, but the rule asks for an approved contact, and a scrap counts as a
    // direct message.
    await Promise.all([opened(ana), mother.family.setRules(teo.userId, { dm_approved_only: true })]);
    expect(await refusal(rui.api.leaveScrap(teo.userId, 'oi'))).toMatch(/contatos aprovados/);
    staffOf(net.product).set(ana.userId, 'super');
    sanction(net.product, ana.userId, account(rui), 'silenciar', 'spam', 1);
    for (const speak of [() => rui.api.leaveScrap(ana.userId, 'oi'), () => rui.api.setMyBio(EMPTY_BIO)])
      expect(await refusal(speak())).toMatch(/silenciado/);
  });
});

test('a profile under 18 is for friends, guardians and the staff, on every way to it', async () => {
  const [[guardian, owner], peer, people] = await Promise.all([
    linked(net),
    somebody(net, 'peer', 15),
    cast('friend', 'staff', 'follower', 'stranger'),
  ]);
  const { friend, staff, follower, stranger } = people;
  befriend(account(owner), account(friend), 1);
  // Without this the guardian could get in as a friend, and the guardian rule would go untested.
  unfriend(net.product, account(owner), guardian.userId);
  staffOf(net.product).set(staff.userId, 'operador');
  await follower.api.follow(owner.userId);

  // The server is shared, so a tag of its own keeps other tests' posts out of the feed search.
  const tag = `tag${crypto.randomUUID().slice(0, 8)}`;
  const says = (who: Somebody, more: object) => who.api.createPost({ kind: 'status', body: `#${tag}`, ...more });
  await owner.api.setMyBio({ ...EMPTY_BIO, vorla: 'eu' });
  await owner.api.setMyExtras({ ...EMPTY_EXTRAS, interests: ['rock'] });
  await owner.api.setScrapSettings({ who: 'everyone', auto_friends: true });
  await friend.api.leaveScrap(owner.userId, 'oi');
  const post = await says(owner, { audience: 'public' });
  const note = await owner.api.createPost({ kind: 'note', body: 'oi', audience: 'public' });
  const quote = await says(friend, { repost_of: post.id });
  // A post in a channel and a reply are not bound to the profile: `open` expects them to load for
  // every reader.
  const { roomId } = await channel({ api: net.url, url: net.url }, owner, { registered: true });
  const ofChannel = await says(owner, { room_id: roomId });
  const reply = await says(owner, { parent_id: (await says(stranger, {})).id });

  // Each way gives something truthy when the reader gets in, and something falsy, such as '' or 0,
  // when not; `open` turns that into the list of names that worked.
  const ways: Record<string, (reader: Somebody['api']) => Promise<unknown>> = {
    bio: async (api) => (await api.userBio(owner.userId)).vorla,
    extras: async (api) => (await api.profileExtras(owner.userId)).interests.length,
    posts: async (api) => (await api.userPosts(owner.userId)).length,
    feed: async (api) => (await api.feed(undefined, { tab: 'for_you', tag })).some(({ id }) => id === post.id),
    post: async (api) => (await statusOf(api.post(post.id))) === 200,
    quoted: async (api) => (await api.post(quote.id)).post.quoted,
    note: async (api) => (await api.notes([owner.userId]))[owner.userId]?.id === note.id,
    wall: async (api) => (await api.userScraps(owner.userId)).scraps.length,
    scrap: async (api) => (await refusal(api.leaveScrap(owner.userId, 'oi'))) === 'ok',
  };
  const open = async ({ api }: Somebody) => {
    for (const { id } of [ofChannel, reply]) expect(await statusOf(api.post(id))).toBe(200);
    const seen = await Promise.all(Object.entries(ways).map(async ([name, way]) => (await way(api)) && name));
    return seen.filter(Boolean);
  };
  for (const one of [friend, guardian, staff]) expect(await open(one), one.userId).toEqual(Object.keys(ways));
  for (const one of [follower, stranger, peer]) expect(await open(one), one.userId).toEqual([]);
  // The age is worked out at each request, so the changed birth date opens the profile to a
  // stranger at once.
  account(owner).birthday.nascimento = '1996-05-14';
  expect(await open(stranger)).toEqual(Object.keys(ways));
});

describe('following', () => {
  test('ends with a block, both ways, and is refused while it lasts', async () => {
    const { ana, rui } = await cast('ana', 'rui');
    const both = () => Promise.all([statusOf(ana.api.follow(rui.userId)), statusOf(rui.api.follow(ana.userId))]);
    expect(await both()).toEqual([200, 200]);
    await ana.api.registrarBloqueio(rui.userId, 'outro');
    // Only ana has blocked, yet neither can follow; the block has also removed both earlier
    // follows.
    expect(await both()).toEqual([403, 403]);
    expect(await rui.api.userSocial(ana.userId)).toMatchObject({ followers: 0, follows: 0 });
  });

  test('takes a channel that exists and is for one’s age', async () => {
    const [ana, teo] = await Promise.all([somebody(net, 'ana'), somebody(net, 'teo', 15)]);
    const { roomId } = await channel({ api: net.url, url: net.url }, ana);
    await setChannelState(net.product, roomId, CHANNEL_EVENT, { min_age: 18 });
    // Ana may follow, teo at 15 is under the channel's 18, and the third channel doesn't exist.
    const asked = [ana.api.follow(roomId), teo.api.follow(roomId), ana.api.follow('!nada:aqui')];
    expect(await Promise.all(asked.map(statusOf))).toEqual([200, 403, 404]);
  });
});
