/*
 * Lets the staff follow a channel without joining it, by asking for its events every three
 * seconds. Each reply goes through watchRows together with the rows already drawn, so that
 * unchanged rows remain the same objects and the memoized Row skips them. The header, topic and
 * member count come from the latest reply. The button joins for real, asks for consent to the
 * rules through a dialog drawn at the end of the tree, and then opens the room.
 */
import { memo, useRef, useState } from 'react';
import { Text, View } from 'react-native';
import type { WatchReply } from '../../api/staff';
import type { AppContext } from '../../app/context';
import { hhmm } from '../../base/dates';
import { refusalOf } from '../../base/failures';
import { list, text } from '../../base/json';
import { useRegrasAoEntrar } from '../../channels/screens/discover/useRegrasAoEntrar';
import { Timeline } from '../../platform/views/Timeline';
import { Botao } from '../../ui/Botao';
import { EmptyList } from '../../ui/EmptyList';
import { Fmt } from '../../ui/Fmt';
import { Icon } from '../../ui/Icon';
import { ink, nickInk } from '../../ui/ink';
import { Outcome } from '../../ui/Outcome';
import { RoomHead } from '../../ui/TopBar';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useAction } from '../../ui/useAction';
import { useEvery } from '../../ui/useEvery';
import { type WatchRow, watchRoomName, watchRows } from '../watch';
import { textStyles } from './textStyles';

/**
 * This is also how long the error of a refused join is protected from being cleared.
 */
const POLL_MS = 3000;

/** A channel as the staff read it without being in it. `room` is its id, or "#" and its name. */
export default function Assistir({ app: { api, session, nav }, room }: { app: AppContext; room: string }) {
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  // The reply and its rows share one state, so that the header and the timeline change in the same
  // render. No reply yet means that nothing has loaded, which differs from a reply without events.
  const [{ reply, rows }, setSeen] = useState<{ reply?: WatchReply; rows: WatchRow[] }>({ rows: [] });
  const [error, setError] = useState('');
  const rules = useRegrasAoEntrar();
  const joining = useAction();
  // A ref, because only the poll reads it and nothing drawn depends on it.
  const joinEnded = useRef(0);

  useEvery(POLL_MS, async (stale) => {
    try {
      // The second argument is false until a first reply has been stored, and tells the server
      // call whether this is a follow-up.
      const next = await api.watchRoom(room, !!reply);
      // A late answer must not overwrite the state of a newer round.
      if (stale()) return;
      // The updater form hands watchRows the rows of the moment of storing, not those of when the
      // request began.
      setSeen((before) => ({ reply: next, rows: watchRows(next.events, before.rows) }));
      setError('');
      // The error of a refused join outlasts the next poll, so that it can be read.
      if (Date.now() - joinEnded.current > POLL_MS) joining.clear();
    } catch (failure) {
      // The rows stay on screen when a poll fails; only the error bar appears, and the next
      // success takes it away.
      if (!stale()) setError(refusalOf(failure, 'não deu para carregar'));
    }
  });

  // One leading # is dropped, so "#geral" and "geral" give the same title.
  const name = watchRoomName(reply?.room, room).replace(/^#/, '');
  // The reply is read through tolerant helpers, as its fields may not hold what their types say.
  const topic = text(reply?.room?.topic);
  const join = async () => {
    // The id from the reply is preferred, since `room` may be only a name. Before the first reply
    // `room` itself is passed on. The room opens only after the join has succeeded.
    await joining.run(async () => nav.openRoom(await session.joinWithRules(reply?.room_id ?? room, rules.ask(name))));
    // Taken when the attempt ends, not when it starts, because the rules dialog can stay open for
    // long. After a refusal at 10 000 ms, polls up to 13 000 ms keep the error, and the first one
    // after that clears it.
    joinEnded.current = Date.now();
  };

  return (
    <>
      <RoomHead
        mono
        title={name}
        onBack={nav.back}
        sub={
          <View style={[x.row, s.sub]}>
            <Icon n="eye" s={13} c={ink(t.wa, t)} />
            <Text numberOfLines={1} style={[x.small, x.warning, x.fill]}>
              Assistindo invisível · {reply ? list(reply.members).length : '…'} no canal
            </Text>
          </View>
        }
        right={
          <Botao
            primary
            small
            name="Entrar no canal"
            hint="Sua entrada aparece para todos"
            label={joining.busy ? 'Entrando…' : 'Entrar'}
            disabled={joining.busy}
            onPress={join}
          />
        }
      />
      <View style={[x.row, s.bar]}>
        <Icon n="eye" s={16} c={t.mf} />
        <Text style={[x.small, x.fill]}>
          Ninguém no canal vê você. Para escrever, entre no canal (a entrada aparece para todos). Este acesso fica na
          auditoria.
        </Text>
      </View>
      {!!topic && (
        <View style={s.bar}>
          <Text numberOfLines={2} style={x.body}>
            <Fmt text={topic} />
          </Text>
        </View>
      )}
      {!!(joining.error || error) && (
        <View style={s.bar}>
          <Outcome error={joining.error || error} />
        </View>
      )}
      {reply && !list(reply.events).length && <EmptyList text="Nada para mostrar ainda." />}
      {rows.length > 0 && <Timeline label="Mensagens" items={rows} draw={drawRow} textOf={textOf} below={FOOT} />}
      {rules.dialog}
    </>
  );
}

/**
 * Kept outside the components, like the two functions below, so that their identity doesn't change
 * with each poll.
 */
const ROW = { paddingHorizontal: 14, paddingVertical: 2 };
const FOOT = <View style={{ height: 8 }} />;

/**
 * The plain text of a row for the timeline. The reason of a system line is not part of it.
 */
const textOf = ({ line }: WatchRow) => (line.kind === 'sys' ? line.text : line.body);

const drawRow = (row: WatchRow) => (
  <View style={ROW}>
    <Row row={row} />
  </View>
);

/**
 * Compared by the `row` object, so it pays off only as long as watchRows gives back the old object
 * for an unchanged line.
 */
const Row = memo(({ row: { ts, sender, line } }: { row: WatchRow }) => {
  const [s, x, t] = [useStyles(makeStyles), useStyles(textStyles), useTheme()];
  return (
    <Text selectable style={[x.body, line.kind === 'sys' && [x.muted, s.italic]]}>
      <Text style={x.time}>{hhmm(ts)} </Text>
      {line.kind === 'sys' ? (
        <>
          <Fmt text={line.text} />
          {line.reason && ` (${line.reason})`}
        </>
      ) : (
        <>
          <Text style={[x.bold, { color: nickInk(sender, t) }]}>{line.who} </Text>
          <Text style={[(line.emote || line.removed) && s.italic, line.removed && x.muted]}>
            <Fmt text={line.emote ? `${line.who} ${line.body}` : line.body} />
          </Text>
          {line.edited && <Text style={x.small}> (editada)</Text>}
        </>
      )}
    </Text>
  );
});

const makeStyles = styles((t) => ({
  sub: { gap: 4 },
  bar: {
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: t.card,
  },
  italic: { fontStyle: 'italic' },
}));
