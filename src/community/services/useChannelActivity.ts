import { type AppContext, useSession } from '../../app/context';
import { within } from '../../base/promises';
import { type ActivityCounts, type ActivityItem, activityCounts, channelActivity, forumSince } from '../activity';
import { usePolled } from './usePolled';

const POLL_MS = 30_000;
/** The events and the topics wait no longer for the call service. */
const VOICES_WAIT_MS = 5000;

interface Activity {
  items: ActivityItem[];
  counts: ActivityCounts;
  loaded: boolean;
}

const NOT_YET: Activity = { items: [], counts: activityCounts([], 0), loaded: false };

const orNone = async <T>(list: Promise<T[] | undefined> | false): Promise<T[]> =>
  (list && (await list.catch(() => []))) || [];

/**
 * What goes on in a channel. Each source fails alone, and is empty then; but that nothing goes on is said only when the
 * events and the forum have answered. After such an `error` the last activity stays.
 */
export function useChannelActivity({ session, api }: AppContext, roomId: string, enabled = true) {
  const settings = useSession(session, (of) => of.community(roomId));
  const load = async (): Promise<Activity> => {
    const planned = settings.events.on && session.channelEvents(roomId).then(({ upcoming }) => upcoming);
    const topics = settings.forum.on && session.forum(roomId);
    const [call, sessions, events, threads] = await Promise.all([
      orNone(within(VOICES_WAIT_MS, api.callParticipants(roomId))),
      orNone(settings.voice.on && within(VOICES_WAIT_MS, api.callSessions(roomId))),
      orNone(planned),
      orNone(topics),
    ]);
    const now = session.serverNow();
    const items = channelActivity({ call, sessions, events, threads, now, forumSince: forumSince(now) });
    if (!items.length) await Promise.all([planned, topics]);
    return { items, counts: activityCounts(items, now), loaded: true };
  };
  const { data = NOT_YET, error, reload } = usePolled(load, POLL_MS, undefined, enabled && settings);
  return { ...data, error, reload };
}
