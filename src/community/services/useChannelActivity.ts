import { type AppContext, useSession } from '../../app/context';
import { type ActivityCounts, type ActivityItem, activityCounts, channelActivity, forumSince } from '../activity';
import { usePolled } from './usePolled';

const POLL_MS = 30_000;

export interface Activity {
  items: ActivityItem[];
  counts: ActivityCounts;
  loaded: boolean;
}

const NOT_YET: Activity = { items: [], counts: activityCounts([], 0), loaded: false };

/** Each source fails alone, and is empty then. */
const orNone = async <T>(list: Promise<T[]> | false): Promise<T[]> => (list ? list.catch(() => []) : []);

/** What goes on in a channel. */
export function useChannelActivity({ session, api }: AppContext, roomId: string, enabled = true): Activity {
  const settings = useSession(session, (of) => of.community(roomId));
  const load = async (): Promise<Activity> => {
    const [call, sessions, events, threads] = await Promise.all([
      orNone(api.callParticipants(roomId)),
      orNone(settings.voice.on && api.callSessions(roomId)),
      orNone(settings.events.on && session.channelEvents(roomId).then(({ upcoming }) => upcoming)),
      orNone(settings.forum.on && session.forum(roomId)),
    ]);
    const now = session.serverNow();
    const items = channelActivity({ call, sessions, events, threads, now, forumSince: forumSince(now) });
    return { items, counts: activityCounts(items, now), loaded: true };
  };
  return usePolled(load, POLL_MS, '', enabled && settings).data ?? NOT_YET;
}
