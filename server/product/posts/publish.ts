/*
 * Turns a request into a stored post and tells a channel's room about it. The content is parsed
 * and held against the staff's restrictions first; then the request is settled as a reply, a
 * repost or a post of its own, with a channel or an audience as its place. Refusals are thrown
 * before anything is stored or removed. The channel check and the announcement also serve lives,
 * which call them outside of publishing.
 */
import type { Context } from 'hono';
import { path } from '../../../src/api/operation';
import { ignore } from '../../../src/base/ignore';
import { text } from '../../../src/base/json';
import { canSendLinks, canSendMedia } from '../../../src/session/account/permissions';
import { CHANNEL_EVENT, CHANNEL_POST_EVENT } from '../../../src/session/eventTypes';
import { canPostFromChannel, channelSocialSettings } from '../../../src/social/channelSocial';
import { POST_AUDIENCES } from '../../../src/social/posts';
import { tooYoung } from '../channels/admission';
import { asChanserv, channelOf, channelState } from '../channels/channelRooms';
import { refuseHeld } from '../family/gate';
import type { Account, Product } from '../product';
import { body, type Env, levelIn, Refusal } from '../request';
import { restrictionsOf } from '../safety/sanctions';
import { check, readContent } from './content';
import { Reader } from './reader';
import { addPost, type Content, isBareRepost, type Post, postsOf, removePost } from './store';

/** Has the members' apps load the channel's feed again. The post stands even when this event can't be sent. */
export function announce(product: Product, { id, room_id }: Post): void {
  if (!room_id) return;
  // The random last part is the transaction id. The homeserver treats a repeated id as the same
  // event, so a fresh one lets a post be announced again, as a live is when it starts and ends.
  const address = path`/rooms/${room_id}/send/${CHANNEL_POST_EVENT}/${crypto.randomUUID()}`;
  ignore(asChanserv(product, 'PUT', address, { post_id: id }));
}

/**
 * Throws unless this person may speak for the channel. The level is looked up before the role is
 * compared, so somebody outside the room is refused for that reason first.
 */
export async function requireVoiceOf(product: Product, c: Context<Env>, room: string): Promise<void> {
  const level = await levelIn(product, c, channelOf(product, room).roomId);
  const settings = await channelState(product, room, CHANNEL_EVENT);
  if (!canPostFromChannel(level, channelSocialSettings(settings).postRoles))
    throw new Refusal(403, 'você não pode publicar como este canal');
  refuseHeld(tooYoung(product, c.var.me.userId, settings));
}

/** The staff's limits on media and links. */
function refuseRestricted(product: Product, me: Account, { body, media, poll, story, note, live_opts }: Content): void {
  const restrictions = restrictionsOf(product, me);
  const stickers = story?.overlays ?? [];
  // Joined by line breaks, so that the end of one field and the start of the next can't form a
  // link together.
  const words = [body, note?.music, ...(poll?.options ?? []), ...stickers.map((one) => one.text)].join('\n');
  const hasMedia = media || live_opts?.cover || stickers.some((one) => one.media);
  for (const answer of [canSendLinks(restrictions, words), canSendMedia(hasMedia ? restrictions : null)])
    if (!answer.ok) throw new Refusal(403, answer.reason);
}

/** Creates the post that the request describes. A second repost undoes the first, and returns that one. */
export async function publish(product: Product, c: Context<Env>): Promise<Post> {
  const { me } = c.var;
  const asked = await body(c);
  const content = readContent(asked, product.clock.now());
  refuseRestricted(product, me, content);
  const { kind } = content;
  const reader = new Reader(product, me);
  // Stops at the first of this person's posts that fits. One is enough, since a new note or a
  // second bare repost removes the one before.
  const mine = (wanted: (post: Post) => boolean) =>
    postsOf(product)
      .values()
      .find((post) => post.author === me.userId && wanted(post));
  // A check refuses with the text it is given and passes on false.
  check(kind !== 'status' && !!(asked.parent_id || asked.repost_of) && 'só uma publicação responde ou reposta');

  // Replies leave here, with no audience or room of their own and no announcement. Answering reply
  // R under post P stores P as the parent.
  if (asked.parent_id) {
    check(!!asked.repost_of && 'uma resposta não reposta');
    const parent = await reader.find(text(asked.parent_id));
    if (parent.story?.replies === false) throw new Refusal(403, 'este story não aceita respostas');
    // A thread has one level.
    return addPost(product, me.userId, { ...content, parent_id: parent.parent_id ?? parent.id });
  }

  // Reposting a bare repost points to its original, which is looked up again so that the reader
  // must be able to see that one too.
  if (asked.repost_of) {
    const named = await reader.find(text(asked.repost_of));
    const original = isBareRepost(named) ? await reader.find(named.repost_of!) : named;
    check(!!(original.parent_id || original.expires) && 'isto não pode ser repostado');
    content.repost_of = original.id;
  }

  if (asked.room_id) {
    check(kind === 'note' && 'um canal não tem status');
    content.room_id = text(asked.room_id);
    await requireVoiceOf(product, c, content.room_id);
  } else {
    // Notes have no privacy setting of their own and use the one for statuses. An unknown audience
    // finds no entry and is refused below.
    const wanted = asked.audience ?? me.privacy[kind === 'note' ? 'status' : kind];
    content.audience = POST_AUDIENCES.find(({ id }) => id === wanted)?.id;
    check(!content.audience && 'público desconhecido');
  }

  // There is no await from here to the store, so a simultaneous request can't slip in between the
  // search and the change. A repost with words of its own is a quote and undoes nothing.
  const undone = isBareRepost(content) && mine((post) => isBareRepost(post) && post.repost_of === content.repost_of);
  const replaced = undone || (kind === 'note' && mine((post) => post.kind === 'note'));
  if (replaced) removePost(product, replaced);
  if (undone) return undone;
  const post = addPost(product, me.userId, content);
  announce(product, post);
  return post;
}
