import { useMemo } from 'react';
import { type AppContext, useSession } from '../../app/context';
import { activityCounts, channelActivity } from '../activity';
import { usePolled } from './usePolled';
import type { Talking } from './useTalking';

const POLL_MS = 30_000;

const orNone = async <T>(list: Promise<T[]> | false): Promise<T[]> => (list ? list.catch(() => []) : []);

/**
 * What goes on in a channel. Each source fails alone, and is empty then; but that nothing goes on is said only when all
 * have answered. After such an `error` the last events and topics stay.
 */
export function useChannelActivity({ session }: AppContext, roomId: string, talking: Talking, enabled = true) {
  const settings = useSession(session, (of) => of.community(roomId));
  const load = async () => {
    const planned = settings.events.on && session.channelEvents(roomId).then(({ upcoming }) => upcoming);
    const topics = settings.forum.on && session.forum(roomId, 'recent');
    const [events, threads] = await Promise.all([orNone(planned), orNone(topics)]);
    const now = session.serverNow();
    const items = channelActivity({ events, threads, now });
    if (!items.length) await Promise.all([planned, topics]);
    // With the counts, an event that has come within a day is a change too.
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
