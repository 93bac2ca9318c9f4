/*
 * Follows live broadcasts from announcement to end: who gets a token, who may send picture and
 * sound, and when people are put out of the media room. Most tests begin with `scene`, which
 * publishes a live, and use `enters` to take a place in its room. What happens in that room lags
 * behind the API's answers, so it is polled for. The tests share the servers and their clock,
 * which they move by hand.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { path } from '../../../src/api/operation';
import type { NewPost } from '../../../src/api/posts';
import { HOUR, MINUTE } from '../../../src/base/calendar';
import { seat } from '../../media/testing';
import { channel, servers, type TestServers } from '../../testing';
import { mediaRoomsOf } from '../calls/mediaRooms';
import { supervised } from '../family/family';
import { befriend, unfriend } from '../people/people';
import { Refusal } from '../request';
import { impose } from '../safety/sanctions';
import { linked, refusal, type Somebody, somebody } from '../safety/testing';

let net: TestServers;
beforeAll(async () => {
  net = await servers();
});
afterAll(() => net.stop());

const OPTIONS = { chat: true, requests: true, record: false, guests: [] };
const NOT_YOURS = 'só quem publicou pode fazer isso';
const UNSEEN = 'esta publicação não está disponível';

const account = ({ userId }: Somebody) => net.product.account(userId);
/**
 * Asking for the token has effects of its own: for the host it starts the live.
 */
const enters = async ({ api }: Somebody, id: string) => seat(net.api, (await api.liveToken(id)).token);

/**
 * `fields` is a function because some tests need the friend's id, for instance to name a guest.
 * Its result is spread last, so a given `live_opts` replaces the default one whole.
 */
async function scene(fields?: (friend: Somebody) => Partial<NewPost>) {
  const [host, friend] = await Promise.all([somebody(net, 'ana'), somebody(net, 'rui')]);
  befriend(account(host), account(friend), 0);
  const { id } = await host.api.createPost({ kind: 'live', body: 'oi', live_opts: OPTIONS, ...fields?.(friend) });
  return { host, friend, id };
}

it("goes on the air with its author's token, and admits its audience as viewers", async () => {
  const { host, friend, id } = await scene(() => ({ audience: 'friends', starts: net.clock.now() + HOUR }));
  const stranger = await somebody(net, 'eva');
  expect(await refusal(friend.api.liveToken(id))).toBe('Esta live ainda não começou.');
  expect(await refusal(friend.api.startLive(id))).toBe(NOT_YOURS);
  // No `startLive` is needed, and the live begins although its announced time is an hour away.
  expect((await enters(host, id)).sources).toContain('CAMERA');
  expect((await friend.api.post(id)).post.live).toBe(true);
  expect(await friend.api.liveToken(id)).toMatchObject({
    host: false,
    stage: false,
    chat: true,
    identity: friend.userId,
  });
  const viewer = await enters(friend, id);
  // An empty list of sources means that a viewer can't send anything.
  expect(viewer.sources).toEqual([]);
  // A stranger gets the same words as somebody asking for a deleted post, which doesn't reveal
  // that the live exists.
  const tried = [stranger.api.liveToken(id), stranger.api.requestStage(id), stranger.api.stageRequests(id)];
  expect(await Promise.all(tried.map(refusal))).toEqual([UNSEEN, UNSEEN, UNSEEN]);
  // The lost friendship has to reach somebody already seated too, not just the next request for a
  // token.
  unfriend(net.product, account(host), friend.userId);
  await net.clock.advance(2000);
  await expect.poll(() => viewer.left, { timeout: 10_000 }).toBe('PARTICIPANT_REMOVED');
});

it('is nothing to see before its host is in, and holds to its options', async () => {
  const live_opts = { ...OPTIONS, chat: false, requests: false };
  const { host, friend, id } = await scene(({ userId }) => ({ live_opts: { ...live_opts, guests: [userId] } }));
  const other = await somebody(net, 'eva');
  // Without `starts` nothing is announced, so even a friend named as guest finds no post.
  expect(await friend.api.userPosts(host.userId)).toEqual([]);
  await host.api.startLive(id);
  // A named guest may go on stage without asking first.
  expect(await friend.api.liveToken(id)).toMatchObject({ stage: true, chat: false });
  expect(await refusal(other.api.requestStage(id))).toBe('esta live não aceita pedidos para entrar');
});

it('lets only the author answer requests, for three guests at a time', async () => {
  const { host, friend, id } = await scene();
  await enters(host, id);
  // Four people for three places, so that one has to be turned down.
  const guests = [friend, ...(await Promise.all([...'abc'].map((name) => somebody(net, name))))];
  const seats = await Promise.all(guests.map((guest) => enters(guest, id)));
  // `refusal` gives the error text, or 'ok' if the call succeeds.
  const accept = ({ userId }: Somebody, yes = true) => refusal(host.api.answerStage(id, userId, yes));
  expect(await accept(friend)).toBe('este pedido não existe mais');
  for (const { api } of guests) expect(await api.requestStage(id)).toEqual({ state: 'pending' });
  const own = [friend.api.stageRequests(id), friend.api.answerStage(id, friend.userId, true), friend.api.endLive(id)];
  expect(await Promise.all(own.map(refusal))).toEqual([NOT_YOURS, NOT_YOURS, NOT_YOURS]);

  // All four are accepted at once, so the limit has to hold between answers that overlap. Which
  // guest loses isn't fixed, hence the sorting here and the search by index below.
  const answers = await Promise.all(guests.map((guest) => accept(guest)));
  expect(answers.toSorted()).toEqual(['até 3 convidados na tela', 'ok', 'ok', 'ok']);
  const [first, last] = [answers.indexOf('ok'), answers.findIndex((answer) => answer !== 'ok')];
  await expect.poll(() => seats.map(({ sources }) => sources.length > 0)).toEqual(answers.map((one) => one === 'ok'));
  // Leaving the media room frees a place, and the request turned down for lack of room is still
  // there to be accepted.
  await seats[first]!.leave();
  expect(await accept(guests[last]!)).toBe('ok');
  await expect.poll(() => seats[last]!.sources).toContain('CAMERA');
  // A no after a yes takes the guest off the stage, and the refusal outlasts a new request.
  await accept(guests[last]!, false);
  await expect.poll(() => seats[last]!.sources).toEqual([]);
  expect(await guests[last]!.api.requestStage(id)).toEqual({ state: 'refused' });
});

it('lets the silenced watch, and nothing else', async () => {
  // The friend is a named guest, who would otherwise have the stage, so the denial below can come
  // only from the sanction.
  const { host, friend, id } = await scene(({ userId }) => ({ live_opts: { ...OPTIONS, guests: [userId] } }));
  await host.api.startLive(id);
  for (const who of [host, friend]) impose(net.product, account(who), 'silenciar', 'spam');
  const { token, ...access } = await friend.api.liveToken(id);
  expect(access).toMatchObject({ stage: false, chat: false });
  // The middle part of the token is its JSON payload. The ban on chat has to be in there, where
  // the media server reads it, and not just in the API's answer.
  expect(JSON.parse(Buffer.from(token.split('.')[1]!, 'base64url').toString()).video.canPublishData).toBe(false);
  await expect(host.api.liveToken(id)).rejects.toMatchObject({ status: 403 });
});

it("keeps an invited teenager off the stage while the family's rules hold calls", async () => {
  const [, teen] = await linked(net);
  const { host, id } = await scene(() => ({ live_opts: { ...OPTIONS, guests: [teen.userId] } }));
  await host.api.startLive(id);
  // The rule is switched while the live runs, so both the token and the request must go by its
  // current value.
  for (const isHeld of [true, false]) {
    supervised(net.product, teen.userId)!.rules.calls_approved_only = isHeld;
    expect((await teen.api.liveToken(id)).stage).toBe(!isHeld);
    expect(await refusal(teen.api.requestStage(id))).toMatch(isHeld ? /aprova/ : 'ok');
  }
});

// Each row gives the end of the title and the address to post to; signing out ignores the room.
it.each([
  ['signs out', () => '/logout'],
  ['is no longer in the channel', (room: string) => path`/rooms/${room}/leave`],
])('takes a host who %s off the air', async (_, address) => {
  const host = await somebody(net, 'ana');
  const { roomId } = await channel(net, host, { registered: true });
  const { id } = await host.api.createPost({ kind: 'live', body: 'oi', room_id: roomId });
  const place = await enters(host, id);
  await host.tries('POST', address(roomId));
  await expect.poll(() => place.left, { timeout: 15_000 }).toBe('PARTICIPANT_REMOVED');
  // The wording differs between the two cases, so any refusal will do.
  expect(await refusal(host.api.liveToken(id))).not.toBe('ok');
});

it.each(['endLive', 'deletePost'] as const)('%s closes the room for good', async (end) => {
  const { host, friend, id } = await scene();
  await enters(host, id);
  const { token } = await friend.api.liveToken(id);
  // Keeps the token itself, to try it again after the end.
  const viewer = await seat(net.api, token);
  await host.api[end](id);
  await expect.poll(() => viewer.left).toBe('ROOM_DELETED');
  // An ended live remains as a post, whereas a deleted one is gone even for its author.
  const words = end === 'endLive' ? 'A live terminou.' : UNSEEN;
  const tried = [host.api.liveToken(id), host.api.startLive(id), friend.api.liveToken(id)];
  expect(await Promise.all(tried.map(refusal))).toEqual([words, words, words]);
  // The token from before the end still gets its holder a seat, so people have to be put out
  // again. For an ended live the whole room is deleted; for a deleted post the person is removed.
  const again = await seat(net.api, token);
  await net.clock.advance(2000);
  const reason = end === 'endLive' ? 'ROOM_DELETED' : 'PARTICIPANT_REMOVED';
  await expect.poll(() => again.left, { timeout: 10_000 }).toBe(reason);
});

it('ends when its host stays away, unless its time is still to come', async () => {
  const later = () => ({ starts: net.clock.now() + 2 * HOUR });
  // The first host takes a seat and stays. The other two only fetch a token, which starts their
  // lives, and the last has a time two hours ahead.
  const [held, left, early] = await Promise.all([scene(), scene(), scene(later)]);
  await enters(held.host, held.id);
  for (const { host, id } of [left, early]) await host.api.liveToken(id);
  const viewer = await enters(left.friend, left.id);
  // Moves the clock on by `ms` and gives the states in the order held, left, early. The times add
  // up from call to call.
  const after = async (ms: number) => {
    await net.clock.advance(ms);
    const posts = await Promise.all([held, left, early].map(({ friend, id }) => friend.api.post(id)));
    return posts.map(({ post }) => (post.ended ? 'ended' : post.live ? 'live' : 'announced')).join(' ');
  };
  expect(await after(25 * MINUTE)).toBe('live live live');
  // After 35 minutes in all, the live without a host has ended, while the one whose time is still
  // to come goes back to being announced.
  expect(await after(10 * MINUTE)).toBe('live ended announced');
  await expect.poll(() => viewer.left).toBeDefined();
  // While the media server can't say who is in the room, a live must not end, as an unknown host
  // isn't an absent one.
  const silent = vi.spyOn(mediaRoomsOf(net.product), 'people').mockRejectedValue(new Refusal(503, ''));
  expect(await after(35 * MINUTE)).toBe('live ended announced');
  silent.mockRestore();
  // At 9 hours and 10 minutes in all, the announced time is over 7 hours past and its host never
  // came. The seated host's live still runs.
  expect(await after(8 * HOUR)).toBe('live ended ended');
});
