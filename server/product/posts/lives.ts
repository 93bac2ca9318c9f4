import { type Context, Hono } from 'hono';
import type { LiveAccess, StageRequest } from '../../../src/api/posts';
import { LIVE_GUESTS_MAX } from '../../../src/social/stories';
import { localpart } from '../../../src/text/nick';
import { reaching, refuseHeld } from '../family/gate';
import { mediaOf, type Rights } from '../mediaRooms';
import type { Account, Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { keptQuiet } from '../restraints';
import { barred } from '../safety/sanctions';
import { announce } from './publish';
import { ownPost, Reader, seenPost } from './reader';
import type { Post } from './store';

const mediaRoom = ({ id }: Post): string => `live/${id}`;

function unended(post: Post): Post {
  if (post.kind !== 'live') throw new Refusal(400, 'esta publicação não é uma live');
  if (post.ended) throw new Refusal(410, 'A live terminou.');
  return post;
}

function onAir(post: Post): Post {
  if (!unended(post).live) throw new Refusal(409, 'Esta live ainda não começou.');
  return post;
}

/** The invited, and those whose request was accepted. */
const guestsOf = ({ live_opts, marks }: Post): Set<string> =>
  new Set([
    ...(live_opts?.guests ?? []),
    ...[...marks.stage.keys()].filter((user) => marks.stage.get(user) === 'accepted'),
  ]);

/** Where the media server doesn't answer now, the next look at the room's people sends them away. */
export async function endLive(product: Product, post: Post): Promise<void> {
  Object.assign(post, { live: false, ended: true });
  await mediaOf(product)
    .close(mediaRoom(post))
    .catch(() => {});
}

/** The way into a live, and onto its stage. */
export function lives(product: Product): Hono<Env> {
  const media = mediaOf(product);

  /** Who is silenced watches, and sends nothing. */
  async function rightsOf(me: Account, id: string): Promise<Rights> {
    const post = unended(await new Reader(product, me).find(id));
    const quiet = keptQuiet(product, me.userId);
    const isHost = post.author === me.userId;
    refuseHeld(isHost ? quiet : barred(product, me.userId, false));
    const onStage = !quiet && (isHost || guestsOf(post).has(me.userId));
    return { microphone: onStage && !me.modes.includes('m'), camera: onStage && !me.modes.includes('c'), data: !quiet };
  }

  function putOnAir(post: Post): void {
    if (unended(post).live) return;
    post.live = true;
    announce(product, post);
  }

  /** A guest who has left gives the place up when it is needed. */
  async function findPlace(post: Post, user: string): Promise<void> {
    const present = new Set((await media.people(mediaRoom(post))).map(({ id }) => id));
    const isFull = () => guestsOf(post).add(user).size > LIVE_GUESTS_MAX;
    for (const [guest, state] of post.marks.stage)
      if (isFull() && state === 'accepted' && guest !== user && !present.has(guest)) post.marks.stage.delete(guest);
    if (isFull()) throw new Refusal(409, `até ${LIVE_GUESTS_MAX} convidados na tela`);
    post.marks.stage.set(user, 'accepted');
  }

  const ownLive = async (c: Context<Env>) => unended(await ownPost(product, c));

  return new Hono<Env>()
    .post('/v1/posts/:post/live', async (c) => {
      const { me } = c.var;
      const post = await seenPost(product, c);
      const host = post.author === me.userId;
      if (!host) onAir(post);
      const person = { id: me.userId, name: localpart(me.userId) };
      const { token, microphone, camera, data } = await media.admit(mediaRoom(post), person, () =>
        rightsOf(me, post.id),
      );
      if (host) putOnAir(post);
      const chat = !!data && !!post.live_opts?.chat;
      return c.json({ token, host, stage: microphone || camera, chat, identity: me.userId } satisfies LiveAccess);
    })
    .post('/v1/posts/:post/start', async (c) => {
      putOnAir(await ownLive(c));
      return c.json({});
    })
    .post('/v1/posts/:post/end', async (c) => {
      const post = await ownPost(product, c);
      // Once more is no fault: the first answer may have been lost.
      if (!post.ended) await endLive(product, unended(post));
      announce(product, post);
      return c.json({});
    })

    .post('/v1/posts/:post/live/requests', async (c) => {
      const { userId } = c.var.me;
      const post = onAir(await seenPost(product, c));
      if (post.author === userId || guestsOf(post).has(userId)) return c.json({ state: 'accepted' });
      if (!post.live_opts?.requests) throw new Refusal(403, 'esta live não aceita pedidos para entrar');
      refuseHeld(reaching(product, 'call', userId, [post.author]));
      const state = post.marks.stage.get(userId) ?? 'pending';
      post.marks.stage.set(userId, state);
      return c.json({ state });
    })
    .get('/v1/posts/:post/live/requests', async (c) => {
      const reader = new Reader(product, c.var.me);
      const requests = Array.from((await ownLive(c)).marks.stage, ([user, state]): StageRequest => ({ user, state }));
      return c.json({ requests: requests.filter(({ user }) => !reader.shuns(user)) });
    })
    .post('/v1/posts/:post/live/requests/:user', async (c) => {
      const { accept } = await body(c);
      const post = await ownLive(c);
      const user = c.req.param('user');
      if (!post.marks.stage.has(user)) throw new Refusal(404, 'este pedido não existe mais');
      if (accept === true) await findPlace(post, user);
      else post.marks.stage.set(user, 'refused');
      await media.review(mediaRoom(post));
      return c.json({});
    });
}
