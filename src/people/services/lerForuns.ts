import type { AppContext } from '../../app/context';
import { withOwn } from '../../channels/services/findChannels';
import { requireAccount } from '../../session/rooms/arrival';
import { FORUM_READ_BATCH, type ForumHit, forumHits, forumSearchChannels, mergeForumHits } from '../search';

/**
 * No server searches forums: those of a few public channels are fetched whole, in batches, and searched here. One that
 * can't be read counts as a failure only where the others hold nothing.
 */
export async function lerForuns(
  { session, api }: Pick<AppContext, 'session' | 'api'>,
  query: string,
  isCurrent: () => boolean,
): Promise<ForumHit[]> {
  const me = await api.myAge();
  const [directory, listings] = await Promise.all([
    session.publicChannels(),
    // Only the listing tells which of the other channels are above somebody's age.
    api.channels().catch((failure) => (me.band === '18+' ? [] : Promise.reject(failure))),
    requireAccount(session),
  ]);
  const minAges = new Map(listings.map(({ room_id, min_age }) => [room_id, min_age]));
  const own = session.ownChannels();
  const joined = new Set(own.map(({ roomId }) => roomId));
  const channels = forumSearchChannels(
    withOwn(directory, own).map((one) => ({
      ...one,
      minAge: minAges.get(one.roomId) ?? session.room(one.roomId)?.minAge,
      joined: joined.has(one.roomId),
    })),
    me.band,
    me.age,
  );

  const found: ForumHit[][] = [];
  const failures: unknown[] = [];
  while (channels.length && isCurrent()) {
    const reads = channels.splice(0, FORUM_READ_BATCH).map(async ({ roomId, name, joined }) => {
      const topics = await session.forum(roomId).catch((failure) => {
        if (joined) failures.push(failure);
        return [];
      });
      return forumHits(roomId, name, topics, query);
    });
    found.push(...(await Promise.all(reads)));
  }
  const hits = mergeForumHits(found);
  if (!hits.length && failures.length) throw failures[0];
  return hits;
}
