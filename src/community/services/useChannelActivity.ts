import { useMemo, useState } from 'react';
import { type AppContext, useSession } from '../../app/context';
import { kept, within } from '../../base/promises';
import { activityCounts, channelActivity } from '../activity';
import { type ForumTopic, forumUnread } from '../forum';
import { roomSinceOf, syncForumVisto, topicSeenOf } from './forumSeen';
import { usePolled } from './usePolled';
import type { Talking } from './useTalking';

const POLL_MS = 30_000;
/** Timeout of the forum's read markers, for which everything else waits. */
const MARKS_MS = 5000;

const orNone = async <T>(list: Promise<T[]> | false): Promise<T[]> => (list ? list.catch(() => []) : []);

/**
 * Polls what goes on in a channel. A source that fails counts as empty, but "nothing going on" is said only when all of
 * them have answered. After such an `error` the last events and topics stay, though stale.
 */
export function useChannelActivity({ session, api }: AppContext, roomId: string, talking: Talking, enabled = true) {
  const settings = useSession(session, (of) => of.community(roomId));
  // Fetched once for each room: what is read later is marked on this device too.
  const [stored] = useState(() => new Map<string, ReturnType<typeof syncForumVisto>>());
  const readMarks = () => kept(stored, roomId, () => syncForumVisto(api, roomId));
  const load = async () => {
    const planned = settings.events.on && session.channelEvents(roomId).then(({ upcoming }) => upcoming);
    const topics = settings.forum.on && session.forum(roomId, 'recent');
    const marks = settings.forum.on && within(MARKS_MS, readMarks());
    const [events, threads, seen] = await Promise.all([orNone(planned), orNone(topics), marks]);
    const now = session.serverNow();
    const since = Math.max(roomSinceOf(roomId, now), seen ? seen.since : 0);
    const isUnread = (topic: ForumTopic) => forumUnread(topic, since, topicSeenOf(topic.id), session.userId);
    const items = channelActivity({ events, threads, isUnread, now });
    if (!items.length) await Promise.all([planned, topics]);
    // The counts are part of the polled value, so that it also changes when an event comes within a day.
    return { items, counts: activityCounts(items, now) };
  };
  const { value: known, error, load: reload } = usePolled(load, POLL_MS, undefined, enabled && settings);

  const activity = useMemo(() => {
    const now = session.serverNow();
    const voices = channelActivity({ call: talking.call, sessions: settings.voice.on ? talking.sessions : [], now });
    const items = [...voices, ...(known?.items ?? [])];
    return { items, counts: activityCounts(items, now), loaded: items.length > 0 || (!!known && talking.known) };
  }, [session, settings, talking, known]);
  return { ...activity, error, reload };
}
