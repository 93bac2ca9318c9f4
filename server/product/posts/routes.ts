/*
 * Serves the post routes of the API: publishing, reading, deleting, likes, saves, votes and the
 * stickers of stories. A handler that acts on an existing post first gets it through `seenPost`,
 * `ownPost` or a `Reader`, so a post that the person may not see answers 404 just like one that
 * doesn't exist. What people do is then written straight into the post's `marks`, and counts in
 * the answers are taken from those marks after the change. Each request makes its own `Reader`,
 * because that caches standings.
 */
import { type Context, Hono } from 'hono';
import type { StoryResults } from '../../../src/api/posts';
import { number, text } from '../../../src/base/json';
import { storyAnswerError } from '../../../src/social/stories';
import { reaching, refuseHeld } from '../family/gate';
import type { Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { check } from './content';
import { feeds } from './feeds';
import { endLive, lives } from './lives';
import { announce, publish } from './publish';
import { ownPost, pollFor, Reader, seenPost } from './reader';
import { type Post, postsOf, removePost } from './store';

/**
 * Per person and story: the eleventh answer gets a 429.
 */
const ANSWERS_EACH = 10;

const stickerOf = (post: Post, type: 'question' | 'slider') => post.story?.overlays.find((one) => one.type === type);

function sliderResult({ marks: { slider } }: Post) {
  const sum = slider.values().reduce((total, value) => total + value, 0);
  // Without any marks, 0 / 0 would be NaN, so the average is 0 and `count` tells that nobody
  // answered. Marks of 50 and 75 give 125 / 2 = 62.5, rounded to 63.
  return { avg: slider.size ? Math.round(sum / slider.size) : 0, count: slider.size };
}

/** Posts, stories, notes and lives, and what people do with them. */
export function posts(product: Product): Hono<Env> {
  /** The story that the address names, and what is said to its sticker of that type. */
  async function atSticker(c: Context<Env>, type: 'question' | 'slider') {
    const asked = await body(c);
    const post = await seenPost(product, c);
    const overlay = stickerOf(post, type)?.id;
    // The first test matters when the story has no such sticker and the body names none: both ids
    // are then undefined and would pass as equal.
    if (overlay === undefined || overlay !== asked.overlay) throw new Refusal(400, 'este story não tem essa figurinha');
    return { post, overlay, asked };
  }

  return new Hono<Env>()
    .route('/', feeds(product))
    .route('/', lives(product))
    .post('/v1/posts', async (c) => {
      const post = await publish(product, c);
      return c.json(await new Reader(product, c.var.me).shown(post));
    })
    .get('/v1/posts/:post', async (c) => {
      const reader = new Reader(product, c.var.me);
      const post = await reader.find(c.req.param('post'));
      const replies = await reader.list(({ parent_id }) => parent_id === post.id);
      // `list` gives the newest first, while the replies go out with the oldest first.
      return c.json({ post: await reader.shown(post), replies: replies.reverse() });
    })
    .delete('/v1/posts/:post', async (c) => {
      const post = await ownPost(product, c);
      // This comes before the removal, so if ending the live fails, the post is still there.
      if (post.live) await endLive(product, post);
      removePost(product, post);
      announce(product, post);
      return c.json({});
    })

    .on(['POST', 'DELETE'], '/v1/posts/:post/like', async (c) => {
      const { likes } = (await seenPost(product, c)).marks;
      const liked = c.req.method === 'POST';
      // A repeated like or unlike changes nothing in a Set, so clients can retry.
      likes[liked ? 'add' : 'delete'](c.var.me.userId);
      return c.json({ liked, likes: likes.size });
    })
    .put('/v1/posts/:post/save', async (c) => {
      const { userId } = c.var.me;
      const { saves } = (await seenPost(product, c)).marks;
      // The time is the pagination cursor of the saved list, so it has to be unique.
      const at = postsOf(product)
        .values()
        .reduce((least, { marks }) => Math.max(least, (marks.saves.get(userId) ?? 0) + 1), product.clock.now());
      // Saving again keeps the first time, and with it the place in the list. If the clock says
      // 1000 and this person's latest save is also at 1000, `at` is 1001.
      if (!saves.has(userId)) saves.set(userId, at);
      return c.json({});
    })
    .delete('/v1/posts/:post/save', async (c) => {
      (await seenPost(product, c)).marks.saves.delete(c.var.me.userId);
      return c.json({});
    })
    .post('/v1/posts/:post/vote', async (c) => {
      // The fallback -1 is no index of the options, so it ends in the 400 below.
      const option = number((await body(c)).option, -1);
      const post = await seenPost(product, c);
      if (!post.poll?.options[option]) throw new Refusal(400, 'esta opção não existe');
      if (post.poll.closes <= product.clock.now()) throw new Refusal(409, 'a enquete já fechou');
      // A later vote replaces the earlier one, so the total counts people and not votes.
      post.marks.votes.set(c.var.me.userId, option);
      return c.json(pollFor(post, c.var.me.userId));
    })

    .post('/v1/posts/:post/story/answer', async (c) => {
      const user = c.var.me.userId;
      const { post, overlay, asked } = await atSticker(c, 'question');
      const { answers } = post.marks;
      check(storyAnswerError(text(asked.text)));
      // Only the author reads it, like a direct message.
      refuseHeld(reaching(product, 'dm', user, [post.author]));
      // Nothing is awaited between this count and the push, so parallel requests can't slip past
      // the limit together.
      if (answers.filter((answer) => answer.user === user).length >= ANSWERS_EACH)
        throw new Refusal(429, 'você já respondeu bastante a este story');
      answers.push({ overlay, user, text: text(asked.text).trim() });
      return c.json({});
    })
    .post('/v1/posts/:post/story/slider', async (c) => {
      const { post, asked } = await atSticker(c, 'slider');
      const mine = number(asked.value, -1);
      // Both 0 and 100 are allowed, and the fallback -1 falls outside the range and is refused.
      check((mine < 0 || mine > 100) && 'o valor vai de 0 a 100');
      post.marks.slider.set(c.var.me.userId, mine);
      return c.json({ ...sliderResult(post), mine });
    })
    .get('/v1/posts/:post/story/results', async (c) => {
      const post = await ownPost(product, c);
      const reader = new Reader(product, c.var.me);
      const slider = stickerOf(post, 'slider');
      return c.json({
        answers: post.marks.answers.filter(({ user }) => !reader.shuns(user)).reverse(),
        sliders: slider ? [{ overlay: slider.id, ...sliderResult(post) }] : [],
      } satisfies StoryResults);
    });
}
