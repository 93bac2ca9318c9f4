/*
 * Builds the row of activity buttons for a channel's header from its community settings and the
 * current counts. `CountBtns` decides which areas get a button and where each leads, and
 * `CountBtn` draws one with its badge and spoken label.
 */
import type { AppContext } from '../../../app/context';
import type { IconName } from '../../../ui/iconPaths';
import { ink } from '../../../ui/ink';
import { HeadBtn } from '../../../ui/TopBar';
import { useTheme } from '../../../ui/theme';
import { useSession } from '../../../ui/useSession';
import type { ActivityCounts } from '../../activity';

/** The buttons in a channel's header to its voice, events and forum, with badges for what is going on there. */
export function CountBtns({
  app: { session, nav },
  roomId,
  counts,
}: {
  app: AppContext;
  roomId: string;
  counts: ActivityCounts;
}) {
  const t = useTheme();
  const { voice, events, forum } = useSession(session, (of) => of.community(roomId));
  // Returns a handler, so each button can name its route while all three push the same `roomId`.
  const to = (k: 'channelFeed' | 'events' | 'forum') => () => nav.push({ k, roomId });
  // Voice is also shown while its setting is off if someone is talking, so a running call can
  // still be reached. Events and forum depend on their setting alone.
  return (
    <>
      {(voice.on || counts.voice > 0) && (
        <CountBtn n="volume" label="Voz agora" count={counts.voice} color={t.ok} onPress={to('channelFeed')} />
      )}
      {events.on && (
        <CountBtn n="calendar" label="Eventos" count={counts.events} color={t.prt} onPress={to('events')} />
      )}
      {forum.on && <CountBtn n="forum" label={forum.label} count={counts.forum} onPress={to('forum')} />}
    </>
  );
}

interface Props {
  n: IconName;
  label: string;
  count: number;
  color?: string;
  onPress(): void;
}

/**
 * A count of 0 drops the number from the label and the tint from the icon; 3 gives `Eventos, 3` in
 * the readable form of `color`. Without a `color`, as for the forum, both tints stay undefined.
 */
export function CountBtn({ n, label, count, color, onPress }: Props) {
  const t = useTheme();
  return (
    <HeadBtn
      n={n}
      label={count ? `${label}, ${count}` : label}
      color={count && color ? ink(color, t) : undefined}
      badge={count}
      badgeColor={color}
      onPress={onPress}
    />
  );
}
