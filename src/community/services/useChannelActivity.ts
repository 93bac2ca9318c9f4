import { useMemo } from 'react';
import type { AppContext } from '../../app/context';
import { usePolled } from '../../ui/usePolled';
import { useSession } from '../../ui/useSession';
import { activityCounts, channelActivity } from '../activity';
import type { Talking } from './useTalking';

const POLL_MS = 30_000;

const orNone = async <T>(list: Promise<T[]> | false): Promise<T[]> => (list ? list.catch(() => []) : []);

/**
 * Polls what goes on in a channel. A source that fails counts as empty, but "nothing going on" is said only when all of
 * them have answered. After such an `error` the last events and topics stay, though stale.
 */
export function useChannelActivity({ session }: AppContext, roomId: string, talking: Talking, enabled = true) {
  const settings = useSession(session, (of) => of.community(roomId));
  const isSynced = useSession(session, (of) => of.prepared);
  const load = async () => {
    const planned = settings.events.on && session.channelEvents(roomId).then(({ upcoming }) => upcoming);
    const topics = settings.forum.on && session.forum(roomId, 'recent');
    const [events, threads] = await Promise.all([orNone(planned), orNone(topics)]);
    const now = session.serverNow();
    const items = channelActivity({ events, threads, now });
    if (!items.length) await Promise.all([planned, topics]);
    // The counts are part of the polled value, so that it also changes when an event comes within a day.
    return { items, counts: activityCounts(items, now) };
  };
  // Before the first sync there is only what the last run had stored.
  const about = enabled && (isSynced ? settings : 'stored');
  const { value: known, error, load: reload } = usePolled(load, POLL_MS, undefined, about);

  const activity = useMemo(() => {
    const now = session.serverNow();
    const voices = channelActivity({ call: talking.call, sessions: settings.voice.on ? talking.sessions : [], now });
    const items = [...voices, ...(known?.items ?? [])];
    return { items, counts: activityCounts(items, now), loaded: items.length > 0 || (!!known && talking.known) };
  }, [session, settings, talking, known]);
  return { ...activity, error, reload };
}
