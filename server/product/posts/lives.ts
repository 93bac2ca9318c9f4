import { type Context, Hono } from 'hono';
import type { LiveAccess, StageRequest } from '../../../src/api/posts';
import { MINUTE } from '../../../src/base/calendar';
import { LATE_START_MS } from '../../../src/social/posts';
import { LIVE_GUESTS_MAX } from '../../../src/social/stories';
import { localpart } from '../../../src/text/nick';
import { mediaRoomsOf, type Rights } from '../calls/mediaRooms';
import { reaching, refuseHeld } from '../family/gate';
import type { Product } from '../product';
import { body, type Env, Refusal } from '../request';
import { keptQuiet } from '../restraints';
import { barred } from '../safety/sanctions';
import { announce, requireVoiceOf } from './publish';
import { ownPost, Reader, seenPost } from './reader';
import { type Post, postsOf } from './store';

/** Timeout after which a live ends whose host hasn't come, or come back. */
const HOST_AWAY_MS = 30 * MINUTE;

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

/** If the media server doesn't answer now, the next poll of the room disconnects its people. */
export async function endLive(product: Product, post: Post): Promise<void> {
  Object.assign(post, { live: false, ended: true });
  await mediaRoomsOf(product)
    .close(mediaRoom(post))
    .catch(() => {});
}

/** A live that its host has given up ends by itself. One that was only opened too early is announced again. */
function endAbandoned(product: Product): void {
  const dueAt = ({ live, starts, created, marks }: Post): number =>
    starts && !live ? starts + LATE_START_MS : (marks.hostSeenAt ?? created) + HOST_AWAY_MS;
  const giveUp = async (post: Post) => {
    const now = product.clock.now();
    post.marks.hostSeenAt = now;
    const people = await mediaRoomsOf(product)
      .people(mediaRoom(post))
      .catch(() => null);
    // While the media server is silent, nobody knows who is there.
    if (!people || (post.live && people.some(({ id }) => id === post.author))) return;
    if (post.starts && post.starts > now) post.live = false;
    else await endLive(product, post);
    announce(product, post);
  };
  product.clock.timers(() =>
    [...postsOf(product).values()]
      .filter(({ ended }) => ended === false)
      .map((post) => ({ at: dueAt(post), run: () => giveUp(post) })),
  );
}

/** Joining a live, and getting onto its stage. */
export function lives(product: Product): Hono<Env> {
  const media = mediaRoomsOf(product);
  endAbandoned(product);

  /** A channel's live goes on only while its host may speak for the channel. */
  async function receiveHost(c: Context<Env>, post: Post): Promise<void> {
    if (post.room_id) await requireVoiceOf(product, c, post.room_id);
    post.marks.hostSeenAt = product.clock.now();
  }

  /** Who is silenced watches, and sends nothing. */
  async function rightsOf(c: Context<Env>, id: string, isHeld: boolean): Promise<Rights> {
    const { me, token } = c.var;
    // Throws once the device has signed out.
    await product.matrix(token, 'GET', '/account/whoami');
    const post = unended(await new Reader(product, me).find(id));
    const quiet = keptQuiet(product, me.userId);
    const isHost = post.author === me.userId;
    refuseHeld(isHost ? quiet : barred(product, me.userId, false));
    if (isHost) await receiveHost(c, post);
    const onStage = !quiet && !isHeld && (isHost || guestsOf(post).has(me.userId));
    return { microphone: onStage && !me.modes.includes('m'), camera: onStage && !me.modes.includes('c'), data: !quiet };
  }

  function putOnAir(post: Post): void {
    if (unended(post).live) return;
    post.live = true;
    announce(product, post);
  }

  /** Accepts a guest. When the stage is full, guests who have left lose their places. */
  async function acceptGuest(post: Post, user: string): Promise<void> {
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
      // For a family's rules an invitation to the stage is a call.
      const isHeld = guestsOf(post).has(me.userId) && !!reaching(product, 'call', post.author, [me.userId]);
      const person = { id: me.userId, name: localpart(me.userId) };
      const judge = () => rightsOf(c, post.id, isHeld);
      const rights = await judge();
      const token = await media.admit(mediaRoom(post), person, rights, judge);
      const { microphone, camera, data } = rights;
      if (host) putOnAir(post);
      const chat = !!data && !!post.live_opts?.chat;
      return c.json({ token, host, stage: microphone || camera, chat, identity: me.userId } satisfies LiveAccess);
    })
    .post('/v1/posts/:post/start', async (c) => {
      const post = await ownLive(c);
      await receiveHost(c, post);
      putOnAir(post);
      return c.json({});
    })
    .post('/v1/posts/:post/end', async (c) => {
      const post = await ownPost(product, c);
      // Idempotent, since the first response may have been lost.
      if (!post.ended) await endLive(product, unended(post));
      announce(product, post);
      return c.json({});
    })

    .post('/v1/posts/:post/live/requests', async (c) => {
      const { userId } = c.var.me;
      const post = onAir(await seenPost(product, c));
      const isIn = post.author === userId || guestsOf(post).has(userId);
      if (!isIn && !post.live_opts?.requests) throw new Refusal(403, 'esta live não aceita pedidos para entrar');
      refuseHeld(reaching(product, 'call', userId, [post.author]));
      if (isIn) return c.json({ state: 'accepted' });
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
      if (accept === true) await acceptGuest(post, user);
      else post.marks.stage.set(user, 'refused');
      await media.review(mediaRoom(post));
      return c.json({});
    });
}
