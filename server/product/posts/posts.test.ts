/*
 * Drives publishing, visibility, feeds, stories, polls and trends through the API clients of
 * freshly made people. The tests share one set of servers, so posts and clock time carry over from
 * one to the next; they keep apart by using new people, tags or a later day. Where a state can't
 * be reached by a request, or would take many requests, the setup reaches into the product's
 * accounts and post store directly. The answers are then mostly checked through the API, as an app
 * would get them.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest';
import { path } from '../../../src/api/operation';
import type { NewPost } from '../../../src/api/posts';
import { DAY, HOUR } from '../../../src/base/calendar';
import { list, record } from '../../../src/base/json';
import { CHANNEL_EVENT, CHANNEL_POST_EVENT } from '../../../src/session/eventTypes';
import type { PostKind, SocialPost, StoryOverlay } from '../../../src/social/posts';
import { ask, channel, servers, type TestServers } from '../../testing';
import { channelState, setChannelState } from '../channels/channelRooms';
import { befriend } from '../people/people';
import { impose } from '../safety/sanctions';
import { refusal, type Somebody, somebody } from '../safety/testing';
import { addPost, type Post, postsOf } from './store';

let net: TestServers;
// Started once for the whole file. A test that advances the clock moves it for the tests after it
// too.
beforeAll(async () => {
  net = await servers();
});
afterAll(() => net.stop());

/**
 * The server's own account object, not a copy fetched by the app, so changes to its maps and sets
 * take effect without a request.
 */
const account = ({ userId }: Somebody) => net.product.account(userId);
/**
 * The names repeat between calls, but the people don't: the tab test calls this twice and needs
 * four separate accounts.
 */
const pair = () => Promise.all([somebody(net, 'ana'), somebody(net, 'rui')]);
/**
 * The extra fields are spread last, so they may replace the kind and the body as well.
 */
const says = (who: Somebody, body: string, more?: Partial<NewPost>) =>
  who.api.createPost({ kind: 'status', body, ...more });
const bodies = (posts: SocialPost[]) => posts.map(({ body }) => body);
/**
 * Turns success into 200 and a failure into its status. The result doesn't reject, so many actions
 * can be awaited together and compared as a list of numbers.
 */
const statusOf = (work: Promise<unknown>) =>
  work.then(
    () => 200,
    ({ status }) => status,
  );
/**
 * The id equals the type, which is why answers and votes below address a sticker as "question" or
 * "slider". Extra fields override the defaults.
 */
const sticker = (type: StoryOverlay['type'], more?: object) => ({
  id: type,
  type,
  x: 0.5,
  y: 0.5,
  rot: 0,
  scale: 1,
  text: 'e aí?',
  ...more,
});
const story = { overlays: [sticker('question'), sticker('slider')], replies: true };
const poll = { options: ['sim', 'não'], hours: 24 };

/**
 * The returned setter lets a test tighten the channel after people have joined and posted. It
 * merges at the top level, so a change to "posts" replaces that whole object and keeps the other
 * settings.
 */
async function channelOf(founder: Somebody, settings: object = {}) {
  const { roomId } = await channel(net, founder, { registered: true });
  const set = async (change: object) =>
    setChannelState(net.product, roomId, CHANNEL_EVENT, {
      ...(await channelState(net.product, roomId, CHANNEL_EVENT)),
      ...change,
    });
  await set(settings);
  return { roomId, set };
}

describe('who sees a post', () => {
  // The order counts: people are matched to roles by index, and the author must stay first because
  // the loop below recognises index 0 as the author.
  const ROLES = [
    'author',
    'close',
    'friend',
    'follower',
    'member',
    'stranger',
    'blocked',
    'blocker',
    'young',
    'banned',
  ] as const;

  // Each row names an audience and the roles that may see the post. Those on either side of a
  // block appear in no row. The young and the banned see a public post, but not a channel's public
  // one, since the age limit and the ban belong to the channel.
  test.each([
    ['public', 'author close friend follower member stranger young banned'],
    ['friends_followers', 'author close friend follower'],
    ['friends', 'author close friend'],
    ['close_friends', 'author close'],
    ['channel public', 'author close friend follower member stranger'],
    ['channel members_followers', 'author follower member'],
    ['channel members', 'author member'],
  ])('%s: %s', async (name, allowed) => {
    const people = await Promise.all(ROLES.map((role) => somebody(net, role, role === 'young' ? 15 : 35)));
    const { author, close, friend, follower, member, blocked, blocker, young, banned } = Object.fromEntries(
      ROLES.map((role, place) => [role, people[place]]),
    ) as Record<(typeof ROLES)[number], Somebody>;
    // Empty for a plain audience. "channel members" gives "members", which is set further down as
    // the channel's privacy, whereas "friends_followers" has no space and stays an audience.
    const [, ofChannel] = name.split(' ');
    const { roomId, set } = await channelOf(author);
    // Both sides of a block are friends, channel members and on the close list as well, so that
    // nothing except the block can hide the post from them.
    for (const one of [close, friend, blocked, blocker]) befriend(account(author), account(one), 0);
    // Joining comes before the age limit and the ban, so the test shows that neither an earlier
    // membership nor following the room outweighs them.
    for (const one of [member, blocked, blocker, young, banned]) await one.joins(roomId);
    account(follower).following.add(author.userId).add(roomId);
    account(banned).following.add(roomId);
    await author.tries('POST', path`/rooms/${roomId}/ban`, { user_id: banned.userId });
    // The follower is on this list without being a friend, yet is missing from the "close_friends"
    // row: the list counts only for friends.
    await author.api.setCloseFriends([close, blocked, blocker, follower].map(({ userId }) => userId));

    // A random tag keeps the rows apart, since they share one server and its public feed and
    // trends.
    const tag = `tag${crypto.randomUUID().slice(0, 8)}`;
    const place = (ofChannel ? { room_id: roomId } : { audience: name }) as Partial<NewPost>;
    const post = await says(author, `#${tag}`, { ...place, poll });
    // Saved for everybody straight in the store, because the API answers 404 to those who can't
    // see the post. The saved list must then leave it out by itself.
    for (const { userId } of people) postsOf(net.product).get(post.id)!.marks.saves.set(userId, 1);
    const { id: storyId } = await author.api.createPost({ kind: 'story', body: '', story, ...place });
    const note = ofChannel ? undefined : await author.api.createPost({ kind: 'note', body: 'oi', ...place });
    const reply = await says(author, 'resposta', { parent_id: post.id });
    // The quoter is a role that each row of its sort allows. It isn't the author, so a block
    // between the author and a reader hides the quoted post but leaves the quote itself readable.
    const quoter = ofChannel ? member : close;
    const quote = await says(quoter, 'olha isso', { repost_of: post.id });
    await set({ min_age: 18, posts: { privacy: { status: ofChannel, story: ofChannel } } });
    // One block in each direction, written into the maps so that friendship and close-friend
    // entries stay as they were.
    account(author).blocks.set(blocked.userId, { user: blocked.userId, motivo: '', at: 0 } as never);
    account(blocker).blocks.set(author.userId, { user: author.userId, motivo: '', at: 0 } as never);

    for (const [index, { api }] of people.entries()) {
      const sees = allowed.split(' ').includes(ROLES[index]!);
      const has = (posts: (SocialPost | null | undefined)[], { id } = post) => posts.some((one) => one?.id === id);
      // Five ways to come across the post, or four in a channel, which has no notes. They must
      // agree with one another and with the row.
      const shown = {
        feed: has(await api.feed(undefined, { tab: 'for_you', tag })),
        list: has(await (ofChannel ? api.channelPosts(roomId) : api.userPosts(author.userId))),
        saved: has((await api.saved()).items.map((item) => item.post)),
        quoted: has([(await api.post(quote.id)).post.quoted]),
        ...(note && { note: has(Object.values(await api.notes([author.userId])), note) }),
      };
      expect(shown, ROLES[index]).toEqual(Object.fromEntries(Object.keys(shown).map((key) => [key, sees])));
      // A hidden post answers 404 to reading and to acting alike, just as if it didn't exist. The
      // replies and reposts made here carry no tag, so they don't affect the trend checked next.
      const actions = [
        api.post(post.id),
        api.post(reply.id),
        api.like(post.id, true),
        api.like(post.id, false),
        api.savePost(post.id, true),
        api.vote(post.id, 0),
        api.createPost({ kind: 'status', body: 'oi', parent_id: post.id }),
        api.createPost({ kind: 'status', body: '', repost_of: post.id }),
        api.answerStory(storyId, 'question', 'oi'),
        api.voteStorySlider(storyId, 'slider', 50),
      ];
      expect(await Promise.all(actions.map(statusOf)), ROLES[index]).toEqual(actions.map(() => (sees ? 200 : 404)));
      // Trends count public posts only. A close friend who can read a "close_friends" post still
      // doesn't find its tag here.
      const isTrend = (await api.trending()).some((trend) => trend.tag === tag);
      expect(isTrend, ROLES[index]).toBe(sees && name.endsWith('public'));
      // The author is left out because deleting would succeed and take the post from the people
      // still to come. The others get 403 if they see the post and 404 if they don't; ending a
      // live checks ownership before it checks that the post is a live.
      if (!index) continue;
      const authors = [api.storyResults(storyId), api.endLive(post.id), api.deletePost(post.id)];
      expect(await Promise.all(authors.map(statusOf))).toEqual(authors.map(() => (sees ? 403 : 404)));
    }
  });

  test('an unfriending holds at once, also for a close friend and what they reposted', async () => {
    const [ana, rui] = await pair();
    const other = await somebody(net, 'eva');
    befriend(account(ana), account(rui), 0);
    await ana.api.setCloseFriends([rui.userId]);
    const { id } = await says(ana, 'segredo', { audience: 'close_friends' });
    await says(rui, '', { repost_of: id });
    // A repost doesn't widen the audience: eva can't see the original, so rui's repost of it isn't
    // listed for her either.
    expect(await other.api.userPosts(rui.userId)).toEqual([]);
    // Nobody edits the close list here. Ending the friendship is enough to close the post to rui
    // and to drop his own repost from his feed.
    await ana.api.call('DELETE', path`/v1/friends/${rui.userId}`);
    expect(await statusOf(rui.api.post(id))).toBe(404);
    expect(await rui.api.feed()).toEqual([]);
  });
});

test('each tab holds its own posts, newest first and without replies', async () => {
  const [ana, rui] = await pair();
  const [followed, stranger] = await pair();
  // Rui founds both channels and ana joins one, which separates "canal" from "alheio" by
  // membership and not by author.
  const [joined, other] = [await channelOf(rui), await channelOf(rui)];
  befriend(account(ana), account(rui), 0);
  account(ana).following.add(followed.userId);
  await ana.joins(joined.roomId);
  const { id } = await says(ana, 'minha #aba');
  await says(rui, 'resposta #aba', { parent_id: id });
  await says(rui, 'amigo #aba');
  await says(followed, 'seguido #Aba');
  await says(stranger, 'estranho #aba');
  await says(stranger, 'código `#aba`');
  await says(rui, 'canal #aba', { room_id: joined.roomId });
  await says(rui, 'alheio #aba', { room_id: other.roomId });
  // Strips the tag in either case, so that "#Aba" also leaves just the word that identifies the
  // post.
  const tab = async (tab?: string) =>
    bodies(await ana.api.feed(undefined, { tab, tag: 'aba' }))
      .join()
      .replace(/ #aba/gi, '');
  // The reply is missing, and so is the post whose tag stands in backticks, which is code and not
  // a tag. "#Aba" is found by "aba".
  expect(await tab('for_you')).toBe('alheio,canal,estranho,seguido,amigo,minha');
  // Rui is a friend, yet what he posts as a channel belongs to "channels" and not here. Without a
  // tab the feed joins both sets.
  expect(await tab('following')).toBe('seguido,amigo,minha');
  expect(await tab('channels')).toBe('canal');
  expect(await tab()).toBe('canal,seguido,amigo,minha');
});

test('the feed holds 200 publications, however many stories are newer', async () => {
  const ana = await somebody(net, 'ana');
  // Goes straight to the store, which spares 402 requests. No request is parsed here, so the
  // story's expiry has to be passed in by hand.
  const made = (kind: PostKind, more?: Partial<Post>) =>
    Array.from({ length: 201 }, () => addPost(net.product, ana.userId, { kind, body: '', ...more }));
  // Statuses come first, so the 201 stories are newer. If both kinds shared the limit, the stories
  // would push the statuses out.
  made('status');
  made('story', { expires: net.clock.now() + DAY });
  const kinds = Map.groupBy(await ana.api.feed(), ({ kind }) => kind);
  expect([kinds.get('status')?.length, kinds.get('story')?.length]).toEqual([200, 201]);
});

test('posting as a channel takes the role that its state names, and tells the room', async () => {
  const [ana, rui] = await pair();
  const { roomId } = await channelOf(ana);
  expect(await refusal(says(rui, 'oi', { room_id: roomId }))).toBe('você não está neste canal');
  await rui.joins(roomId);
  expect(await refusal(says(rui, 'oi', { room_id: roomId }))).toBe('você não pode publicar como este canal');
  const { id } = await says(ana, 'oi', { room_id: roomId });
  // Reads the room backwards with a limit of one, which gives its latest event.
  const newest = async () =>
    record(list((await ask(rui, 'GET', path`/rooms/${roomId}/messages?dir=b&limit=1`)).chunk)[0]);
  // Polled, because publishing doesn't wait for the event to be sent.
  await expect.poll(newest).toMatchObject({ type: CHANNEL_POST_EVENT, content: { post_id: id } });
});

// Each case overrides fields of a valid status and names the refusal. "constructor" is a name that
// plain objects inherit, so a careless lookup by kind would find it. " sim" repeats "Sim" once
// trimmed and lowercased.
test.each<[string, object]>([
  ['escreva algo ou escolha uma foto', { body: '  ' }],
  ['o texto vai até 2000 letras', { body: 'a'.repeat(2001) }],
  ['tipo de publicação desconhecido', { kind: 'constructor' }],
  ['público desconhecido', { audience: 'members' }],
  ['a mídia precisa estar no servidor de conversas', { attachments: [{ media: 'https://example.org/a.png' }] }],
  ['a mídia precisa estar no servidor de conversas', { kind: 'live', live_opts: { cover: 'mxc://a/../b' } }],
  ['até 4 mídias por publicação', { attachments: Array(5).fill({ media: 'mxc://a/b' }) }],
  ['opções repetidas', { poll: { options: ['Sim', ' sim'] } }],
  ['uma enquete por story', { kind: 'story', story: { overlays: [sticker('poll'), sticker('poll')] } }],
  ['o status dura 1, 4, 8 ou 24 horas', { kind: 'note', hours: 999 }],
  ['agende de 5 minutos a 30 dias à frente', { kind: 'live', starts: 0 }],
])('refuses with "%s"', async (words, fields) => {
  expect(await refusal(says(await somebody(net, 'ana'), 'oi', fields))).toBe(words);
});

test('keeps nothing that a changed app adds, and the silenced publish nothing', async () => {
  const [ana, rui] = await pair();
  const forged = {
    author: rui.userId,
    likes: 9,
    expires: 1,
    attachments: [{ media: 'mxc://a/b', media_type: 'image/png' }],
  };
  // The author comes from the session and the likes start at 0, whatever the request claims. The
  // first attachment supplies the media.
  expect(await says(ana, 'oi', forged)).toMatchObject({ author: ana.userId, likes: 0, media: 'mxc://a/b' });
  const overlays = [sticker('text', { x: 9, scale: 99, media: 'https://example.org' })];
  const made = await ana.api.createPost({
    kind: 'story',
    body: '',
    story: { overlays, replies: true, bg: 'url(//x)' },
  });
  // Numbers out of range are clamped, x from 9 to 1 and scale from 99 to 3, while the foreign
  // media address and the background are dropped without refusing the story.
  expect(made.story).toEqual({ overlays: [sticker('text', { x: 1, scale: 3 })], replies: true });
  impose(net.product, account(ana), 'silenciar', 'spam');
  expect(await statusOf(says(ana, 'oi'))).toBe(403);
});

// The plain post must pass under either sanction. The link sits in a poll option, since the limit
// covers more than the body.
test.each<[string, string, Partial<NewPost>]>([
  ['sem_links', 'links', { poll: { ...poll, options: ['sim', 'www.exemplo.org'] } }],
  ['sem_midia', 'mídia', { attachments: [{ media: 'mxc://a/b', media_type: 'image/png' }] }],
])('%s holds for posts', async (kind, what, fields) => {
  const ana = await somebody(net, 'ana');
  impose(net.product, account(ana), kind, 'spam');
  const answers = await Promise.all([says(ana, 'oi'), says(ana, 'oi', fields)].map(refusal));
  expect(answers).toEqual(['ok', `envio de ${what} bloqueado pela equipe: spam`]);
});

test('counts each person once, undoes a repost, and deleting takes a post away everywhere', async () => {
  const [ana, rui] = await pair();
  const { id } = await says(ana, 'enquete', { poll });
  // The two likes run together and must still count as one. The vote that follows moves the first
  // one, so the total stays 1.
  await Promise.all([rui.api.like(id, true), rui.api.like(id, true), rui.api.vote(id, 0), rui.api.savePost(id, true)]);
  expect(await rui.api.vote(id, 1)).toMatchObject({ total: 1, mine: 1, options: [{ votes: 0 }, { votes: 1 }] });
  const reply = await says(rui, 'boa', { parent_id: id });
  // Sends the same bare repost each time, so calls alternate between making and undoing it. The
  // third call below leaves one in place for the deletion to take away.
  const reposts = async () => {
    await says(rui, '', { repost_of: id });
    return (await rui.api.post(id)).post;
  };
  expect(await reposts()).toMatchObject({ likes: 1, reposted: true, reposts: 1, replies: 1, repliers: [rui.userId] });
  expect(await reposts()).toMatchObject({ reposted: false, reposts: 0 });
  await reposts();
  expect(await rui.api.call('GET', '/v1/me/export')).toMatchObject({
    publicacoes: [{ repost_of: id }, { body: 'boa' }],
  });
  // An answer to a reply is attached to the post at the top, so its parent is the poll and not the
  // reply.
  expect(await says(ana, 'valeu', { parent_id: reply.id })).toMatchObject({ parent_id: id });
  await ana.api.deletePost(id);
  expect([await rui.api.userPosts(rui.userId), (await rui.api.saved()).items]).toEqual([[], []]);
  expect(await statusOf(rui.api.post(reply.id))).toBe(404);
});

test('a story loses what somebody blocked said to it, and gets no replies where it takes none', async () => {
  const [ana, rui] = await pair();
  const tell = (replies: boolean) => ana.api.createPost({ kind: 'story', body: '', story: { ...story, replies } });
  const [{ id }, closed] = [await tell(true), await tell(false)];
  expect(await refusal(says(rui, 'oi', { parent_id: closed.id }))).toBe('este story não aceita respostas');
  await says(rui, 'oi', { parent_id: id });
  await rui.api.answerStory(id, 'question', 'oi');
  // The block comes after the reply and the answer, so both must be filtered from what the story
  // already holds.
  await ana.api.registrarBloqueio(rui.userId, 'outro');
  expect(await ana.api.post(id)).toMatchObject({ post: { replies: 0, repliers: [] }, replies: [] });
  expect((await ana.api.storyResults(id)).answers).toEqual([]);
});

test('shows a reposted quote with what it quotes', async () => {
  const [ana, rui] = await pair();
  const { id } = await says(ana, 'o ipê floriu');
  const quote = await says(rui, 'olha isso', { repost_of: id });
  await says(ana, '', { repost_of: quote.id });
  const [repost] = await ana.api.userPosts(ana.userId);
  expect(repost).toMatchObject({ quoted: { body: 'olha isso', quoted: { body: 'o ipê floriu' } } });
});

// The five saves share one time on the test clock, so a cursor made of the time alone would skip
// or repeat some. The bodies are sorted because the order among equals isn't fixed; the second
// page holds the last two and names no next one.
test('pages through what was saved in one moment', async () => {
  const [ana] = await pair();
  const made = await Promise.all([...'abcde'].map((body) => says(ana, body)));
  await Promise.all(made.map(({ id }) => ana.api.savePost(id, true)));
  const first = await ana.api.saved({ limit: 3 });
  const second = await ana.api.saved({ limit: 3, before: first.next });
  expect([...first.items, ...second.items].map(({ post }) => post.body).sort()).toEqual([...'abcde']);
  expect(second.next).toBeUndefined();
});

test('notes, stories and polls end, and trends compare two days', async () => {
  const [ana, rui] = await pair();
  await ana.api.createPost({ kind: 'note', body: 'antigo' });
  // A new note replaces the earlier one, so "antigo" is gone before any time passes.
  await ana.api.createPost({ kind: 'note', body: 'novo', hours: 1 });
  const { id: storyId } = await ana.api.createPost({ kind: 'story', body: 'story', story });
  const { id } = await says(ana, '#maré', { poll });
  await rui.api.answerStory(storyId, 'question', ' tudo bem ');
  await rui.api.voteStorySlider(storyId, 'slider', 0);
  // The second value replaces the first: an average of 75 from one person, not 37.5 from two
  // votes.
  await rui.api.voteStorySlider(storyId, 'slider', 75);
  expect(await ana.api.storyResults(storyId)).toEqual({
    answers: [{ overlay: 'question', user: rui.userId, text: 'tudo bem' }],
    sliders: [{ overlay: 'slider', avg: 75, count: 1 }],
  });
  const left = async () => bodies(await rui.api.userPosts(ana.userId));
  expect(await left()).toEqual(['#maré', 'story', 'novo']);
  await net.clock.advance(HOUR);
  expect(await left()).toEqual(['#maré', 'story']);
  // Brings the total to exactly one day, at which the story has ended and the 24-hour poll is
  // closed.
  await net.clock.advance(DAY - HOUR);
  expect(await left()).toEqual(['#maré']);
  expect(await refusal(rui.api.vote(id, 0))).toBe('a enquete já fechou');
  // A tag counts once per post, so "maré" has 3 and not 4. Against 1 the day before, that is (3 -
  // 1) / 1 = 200% growth; "lua" had none, so its growth is null.
  for (const body of ['#maré #maré', '#maré #lua', '#maré']) await says(rui, body);
  expect(await ana.api.trending()).toEqual([
    { tag: 'maré', count: 3, growth: 200 },
    { tag: 'lua', count: 1, growth: null },
  ]);
});
