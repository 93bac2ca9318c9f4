import type { AppContext } from '../../app/context';
import { FORUM_READ_BATCH, type ForumHit, forumHits, forumSearchChannels, mergeForumHits } from '../search';

/** No server searches forums: those of a few public channels are read whole, and searched here. */
export async function lerForuns(
  { session, api }: Pick<AppContext, 'session' | 'api'>,
  query: string,
  isCurrent: () => boolean,
): Promise<ForumHit[]> {
  const me = await api.myAge().catch(() => undefined);
  const [directory, listings] = await Promise.all([session.publicChannels(), api.channels().catch(() => [])]);
  const minAges = new Map(listings.map(({ room_id, min_age }) => [room_id, min_age]));
  const joined = new Set(session.ownChannels().map(({ roomId }) => roomId));
  const channels = forumSearchChannels(
    directory.map((one) => ({ ...one, minAge: minAges.get(one.roomId), joined: joined.has(one.roomId) })),
    me?.band ?? 'unknown',
    me?.age,
  );

  const found: ForumHit[][] = [];
  while (channels.length && isCurrent()) {
    const reads = channels
      .splice(0, FORUM_READ_BATCH)
      .map(async ({ roomId, name }) => forumHits(roomId, name, await session.forum(roomId).catch(() => []), query));
    found.push(...(await Promise.all(reads)));
  }
  return mergeForumHits(found);
}
