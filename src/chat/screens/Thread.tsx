/*
 * Shows one line of a room as the head of a screen, with its replies in a `Timeline` below and a
 * composer that answers in the thread. The head comes from the loaded lines when it is there, and
 * otherwise from a separate fetch. Meanwhile an effect loads the room's history back to that line
 * so that the replies can appear. A room that was left gets a `LeftBar` in place of the composer.
 */
import { useCallback, useEffect, useMemo, useState } from 'react';
import { Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { sameDay } from '../../base/calendar';
import { useLabelledLines } from '../../irc/services/useLabelledLines';
import { Timeline } from '../../platform/views/Timeline';
import type { ChatLine } from '../../session/records';
import { roomLabel } from '../../text/conversation';
import { compact } from '../../ui/compact';
import { Failed } from '../../ui/Failed';
import { TopBar } from '../../ui/TopBar';
import { styles, useStyles } from '../../ui/theme';
import { useAnswer } from '../../ui/useAnswer';
import type { RowContext } from '../rowContext';
import { findLine } from '../services/findLine';
import { useReading } from '../services/useReading';
import { useRoom } from '../services/useRoom';
import { useRowContext } from '../services/useRowContext';
import { useThreadRows } from '../services/useRows';
import { useSpeaking } from '../services/useSpeaking';
import { answersText, bodyOf, justWritten, type Row } from '../timelineRows';
import { useImageViewer } from './ImageViewer';
import { LeftBar } from './LeftBar';
import { MessageSheet } from './MessageSheet';
import { RoomComposer } from './RoomComposer';
import { TimelineRow } from './rows/TimelineRow';
import { TypingLine } from './TypingLine';

interface Props {
  app: AppContext;
  roomId: string;
  /**
   * The id of the thread's root. It also ties the composer and the speaking hook to this thread.
   */
  lineId: string;
}

/** A thread: a line of a room with the replies to it. */
export default function Thread({ app, roomId, lineId }: Props) {
  const { session, nav } = app;
  const s = useStyles(makeStyles);
  const room = useRoom(session, roomId);
  const lines = useLabelledLines(session, roomId);
  const rows = useThreadRows(session, lines, lineId);
  // Preferred over the fetched copy: when it exists it overrides `value` in what `Head` receives.
  // Since `Head` tests the line first, an earlier fetch error is then no longer shown.
  const loaded = useMemo(() => lines.find(({ id }) => id === lineId), [lines, lineId]);
  const root = useAnswer(() => session.fetchLine(roomId, lineId), !loaded);
  // The line whose message sheet is open, or null when none is. Rows set it through `openSheet` in
  // the row context.
  const [line, openSheet] = useState<ChatLine | null>(null);
  const [viewer, openImage] = useImageViewer(session, roomId);
  // The room may not be known yet, in which case `encrypted` is false. `quoteHidden` names the
  // root, which already stands at the top of the screen.
  const c = useRowContext(app, { roomId, encrypted: !!room?.encrypted, openSheet, openImage, quoteHidden: lineId });
  // The rows are drawn with the kind "group" whatever the room really is, and so is the head.
  const draw = useCallback((row: Row) => <TimelineRow c={c} row={row} kind="group" />, [c]);
  useReading(session, roomId);
  useSpeaking(session, roomId, lineId);

  // `fetchLine` brings the root alone. Its first replies are as old, so the history is loaded back to it.
  useEffect(() => findLine(session, roomId, lineId), [session, roomId, lineId]);

  return (
    <View style={s.screen}>
      <TopBar onBack={nav.back} title="Fio" sub={room && `em ${roomLabel(room)}`} />
      <Timeline
        fromTop
        label="Respostas"
        items={rows}
        draw={draw}
        textOf={bodyOf}
        follow={justWritten(rows, c.me)}
        above={
          <Head
            c={c}
            root={loaded ? { ...root, value: loaded } : root}
            count={rows.filter(({ line: { replyTo, failed } }) => replyTo && !failed).length}
          />
        }
        below={<TypingLine app={app} roomId={roomId} />}
      />
      {room?.left ? (
        <LeftBar app={app} room={room} />
      ) : (
        <RoomComposer app={app} roomId={roomId} placeholder="Responder no fio" threadOf={lineId} />
      )}
      <MessageSheet c={c} line={line} onClose={() => openSheet(null)} thread={false} />
      {viewer}
    </View>
  );
}

interface HeadProps {
  c: RowContext;
  /** `value` is null when the line no longer exists. */
  root: Pick<ReturnType<typeof useAnswer<ChatLine | null>>, 'value' | 'error' | 'load'>;
  /**
   * Counts rows that have a `replyTo` and did not fail. With four replies of which one failed to
   * send, it is 3. Zero shows a text of its own instead of a number.
   */
  count: number;
}

/** The root of the thread, always drawn as somebody else's line, and the number of replies. */
function Head({ c, root: { value: line, error, load }, count }: HeadProps) {
  const s = useStyles(makeStyles);
  // An empty `me` makes the root's sender differ from the current user, so the user's own line is
  // drawn like the others. It is a copy, so the replies keep the real `me`, and it is memoized to
  // stay the same object between renders.
  const others = useMemo(() => ({ ...c, me: '' }), [c]);
  // Asks for a date above the root when it was not written today, by the server's clock rather
  // than the device's. A line from yesterday evening gets one, and a line from this morning
  // doesn't.
  const opensDay = !!line && !sameDay(line.ts, c.app.session.serverNow());
  return (
    <>
      {line ? (
        <TimelineRow
          c={others}
          kind="group"
          row={{ id: line.id, line, starts: true, ends: true, opensDay, threads: [], power: 0 }}
        />
      ) : line === undefined && error ? (
        <Failed text={error} onRetry={load} />
      ) : (
        <Text style={s.missing}>
          {line === undefined ? 'Buscando a mensagem do fio…' : 'A mensagem do fio não está mais disponível.'}
        </Text>
      )}
      <View style={s.divider}>
        <View style={s.rule} />
        <Text style={s.count}>{count ? answersText(count) : 'nenhuma resposta ainda'}</Text>
        <View style={s.rule} />
      </View>
    </>
  );
}

const makeStyles = styles((t, look) => {
  // `ff` can be missing here, so the styles below fall back to the theme's font where they use it.
  const { k, ff } = compact(look === 'compact');
  return {
    screen: { flex: 1, backgroundColor: look === 'compact' ? t.card : t.bg },
    missing: { padding: 16, fontFamily: ff ?? t.font, fontSize: 13 * k, textAlign: 'center', color: t.mf },
    divider: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 14 },
    rule: { flex: 1, height: 1, backgroundColor: t.bd },
    count: { fontFamily: ff ?? t.font, fontSize: 12 * k, fontWeight: '600', color: t.mf },
  };
});
