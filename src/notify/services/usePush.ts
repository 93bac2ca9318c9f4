import { useEffect, useEffectEvent } from 'react';
import type { AppContext } from '../../app/context';
import { ignore } from '../../base/ignore';
import { onForeground } from '../../platform/foreground';
import { useSession } from '../../ui/useSession';
import type { InboxItem } from '../inboxItems';
import { afterChanges } from './afterChanges';
import type { NotificationTap } from './localNotifications';
import { enablePush, mirrorSession, notifyInbox, onPushOpen, scheduleEvents, setActiveRoom } from './push';

const MIRROR_MS = 2000;

interface Wiring extends Pick<AppContext, 'session' | 'api' | 'nav'> {
  /** None until the inbox is known: an empty list would cancel the alarms of the last run. */
  items?: InboxItem[];
  activeRoomId?: string;
}

/** Ties the phone's pushes and notifications to the running app. */
export function usePush({ session, api, items, nav, activeRoomId }: Wiring): void {
  useEffect(() => {
    const enabling = enablePush(session, api).catch(() => undefined);
    return () => ignore(enabling.then((stop) => stop?.()));
  }, [session, api]);

  useEffect(() => {
    const mirror = () => mirrorSession(session);
    mirror();
    // In a busy hour the debounce may not fire before the app goes to the background, so going there saves the mirror
    // too.
    const stops = [afterChanges(session, MIRROR_MS, mirror), onForeground((front) => front || mirror())];
    return () => {
      for (const stop of stops) stop();
    };
  }, [session]);

  useEffect(() => {
    setActiveRoom(activeRoomId);
    return () => setActiveRoom(null);
  }, [activeRoomId]);

  useEffect(() => {
    if (items?.length) ignore(notifyInbox(session, items));
  }, [session, items]);

  const prefs = useSession(session, (of) => of.notifyPrefs());
  const levels = useSession(session, (of) =>
    items?.map(({ kind, roomId }) => kind === 'event' && roomId && of.notifyLevel(roomId)).join(),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the preferences and the channels' levels decide on alarms
  useEffect(() => {
    if (items) ignore(scheduleEvents(session, items));
  }, [session, items, prefs, levels]);

  const open = useEffectEvent(({ roomId, eventId, kind }: NotificationTap) => {
    // The talk about an event that begins is at the room's end, far from its announcement.
    if (roomId && kind !== 'contact' && kind !== 'friend')
      return nav.openRoom(roomId, kind === 'event' ? undefined : eventId);
    nav.tab('inicio');
    nav.push({ k: 'inbox' });
  });
  useEffect(() => onPushOpen((tap) => open(tap)), []);
}
