/*
 * Assembles the message list of a room around the shared `Timeline`. The rows are built first, and
 * the place to show, the line just written and the scroll goal are derived from them. Reaching the
 * oldest row loads more history, and what stands above the rows depends on whether any is left.
 * Below them comes the typing line, or plain spacing in a direct conversation outside the `irc`
 * mode.
 */
import { memo, useCallback } from 'react';
import { Text, View } from 'react-native';
import type { ExternalUser } from '../../irc/channelLinks';
import { Timeline } from '../../platform/views/Timeline';
import type { RoomEntry } from '../../session/records';
import { ChatPattern } from '../../ui/ChatPattern';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useSession } from '../../ui/useSession';
import { Waiting } from '../../ui/Waiting';
import type { RowContext } from '../rowContext';
import { useGoal } from '../services/useGoal';
import { useOlder } from '../services/useOlder';
import { usePlace } from '../services/usePlace';
import { useReading } from '../services/useReading';
import { useRows } from '../services/useRows';
import { useSpeaking } from '../services/useSpeaking';
import { bodyOf, justWritten, type Row } from '../timelineRows';
import { TimelineRow } from './rows/TimelineRow';
import { TypingLine } from './TypingLine';

interface Props {
  c: RowContext;
  kind: RoomEntry['kind'];
  name: string;
  /** Who is in the partner channels that the room is linked to. */
  externos: ExternalUser[];
  /** The line to show first, instead of the newest. */
  lineId?: string;
}

/** The messages of a room. */
export const RoomTimeline = memo(function RoomTimeline({ c, kind, name, externos, lineId }: Props) {
  const { app, roomId } = c;
  const s = useStyles(makeStyles);
  const t = useTheme();
  const rows = useRows(app, roomId, kind, externos);
  const { first, inView } = usePlace(rows, lineId);
  // Computed once and used twice: it feeds the goal, and it is what the `Timeline` is told to
  // follow.
  const written = justWritten(rows, c.me);
  const goal = useGoal(app.session, roomId, rows, first, written);
  useReading(app.session, roomId);
  useSpeaking(app.session, roomId);
  const older = useOlder(app.session, roomId);
  // Until the history is whole, a fixed area stays above the rows and holds the spinner during a
  // load. Afterwards that area goes, and a direct conversation in `irc` mode shows its private
  // notice there.
  const isWhole = useSession(app.session, (of) => !of.canPaginate(roomId));
  // Keeps its identity until `c` or `kind` changes, so a render caused by new rows or a finished
  // load passes the same `draw` to the `Timeline`.
  const draw = useCallback((row: Row) => <TimelineRow c={c} row={row} kind={kind} />, [c, kind]);
  return (
    <View style={s.area}>
      {!app.irc && <ChatPattern kind={t.tokens.chatBg} color={t.bd} />}
      <Timeline
        label="Mensagens"
        items={rows}
        draw={draw}
        textOf={bodyOf}
        onOldest={older.load}
        follow={written}
        goal={goal}
        inView={inView}
        above={
          !isWhole ? (
            <View style={s.older}>{older.busy && <Waiting />}</View>
          ) : app.irc && kind === 'dm' ? (
            <Text style={s.private}>
              conversa privada com <Text style={s.name}>{name}</Text>
            </Text>
          ) : undefined
        }
        below={app.irc || kind !== 'dm' ? <TypingLine app={app} roomId={roomId} /> : <View style={s.foot} />}
      />
    </View>
  );
});

const makeStyles = styles((t) => ({
  area: { flex: 1, minHeight: 0 },
  // Reserved for the spinner, so that its coming and going causes no layout shift.
  older: { minHeight: 96 },
  foot: { height: 10 },
  private: { padding: 12, fontFamily: t.mono, fontSize: 11.5, textAlign: 'center', color: t.mf },
  name: { fontWeight: '700' },
}));
