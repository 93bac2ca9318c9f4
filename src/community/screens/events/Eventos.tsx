/*
 * Shows the events of a channel, or a single one when an event id is given. Both cases read the
 * same polled answer: the list draws its rows from it, and the single screen looks its event up in
 * it, so a fresh answer updates either. Rows, the detail screen and the creation sheet call the
 * same load function to show a change without waiting for the next poll.
 */
import { useState } from 'react';
import { Pressable, ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { MINUTE } from '../../../base/calendar';
import { Answered } from '../../../ui/Answered';
import { cardStyle } from '../../../ui/card';
import { EmptyList } from '../../../ui/EmptyList';
import { fontOf } from '../../../ui/font';
import { Icon } from '../../../ui/Icon';
import { Label } from '../../../ui/Label';
import { Outcome } from '../../../ui/Outcome';
import { HeadBtn, TopBar } from '../../../ui/TopBar';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useSession } from '../../../ui/useSession';
import { Waiting } from '../../../ui/Waiting';
import { eventPresenceText } from '../../cardTexts';
import { type AttendedEvent, eventCountdown, eventEnd, eventWhen, eventWhenLong } from '../../events';
import { channelName } from '../../forumTexts';
import { whyNoEvents } from '../../services/eventRights';
import { useCommunity } from '../../services/useCommunity';
import { useCountdown } from '../../services/useCountdown';
import { BotaoVou, type EventProps } from './BotaoVou';
import { Detalhe } from './Detalhe';
import EventSheet from './EventSheet';

const POLL_MS = 30_000;
/**
 * Limits only the rows of the list. An event opened by its id is looked up among all the past ones
 * that were loaded.
 */
const PAST_SHOWN = 10;

/** A channel's events, or one of them. */
export default function Eventos({ app, roomId, eventId }: { app: AppContext; roomId: string; eventId?: string }) {
  const { session, nav } = app;
  const s = useStyles(makeStyles);
  const channel = useSession(session, (of) => channelName(of, roomId));
  // whyNoEvents gives a reason when creating is not possible, so no reason means the button may
  // show. The screen of a single event never offers it.
  const mayCreate = useSession(session, (of) => !eventId && !whyNoEvents(of, roomId));
  // A new object for each opening: a sheet that closes late, once its request is answered, must not close the next one.
  const [creating, setCreating] = useState<object>();
  const events = useCommunity(
    (depth) => session.channelEventsRsvp(roomId, depth),
    POLL_MS,
    'não deu para carregar os eventos',
    roomId,
  );

  const shared = { app, roomId, reload: events.load };
  // Stays undefined until there is a first answer, and then so does ev, which leaves the screen to
  // Answered.
  const all = events.value && [...events.value.upcoming, ...events.value.past];
  // Without an event id nothing matches, so the list is drawn. The event is looked up on each
  // render instead of being kept in state, so it follows the latest answer.
  const ev = all?.find(({ id }) => id === eventId);
  const gone = () => <EmptyList text="Este evento não existe mais." />;
  // Called by Answered with the loaded value. With 14 past events the caption is followed by the
  // first 10. The waiting sign stands at the end while older parts are still to come, and the
  // empty text depends on the full arrays, not on the rows shown.
  const list = ({ upcoming, past }: Lists) => (
    <ScrollView contentContainerStyle={s.list}>
      {upcoming.map((ev) => (
        <Linha key={ev.id} {...shared} ev={ev} past={false} />
      ))}
      {past.length > 0 && <Label style={s.caption}>JÁ ACONTECERAM</Label>}
      {past.slice(0, PAST_SHOWN).map((ev) => (
        <Linha key={ev.id} {...shared} ev={ev} past />
      ))}
      {!events.whole && <Waiting />}
      {!upcoming.length && !past.length && <EmptyList text="Nenhum evento marcado." />}
    </ScrollView>
  );
  return (
    <View style={s.screen}>
      <TopBar
        onBack={nav.back}
        title={eventId ? 'Evento' : 'Eventos'}
        sub={channel}
        right={mayCreate && <HeadBtn n="plus" label="Marcar evento" onPress={() => setCreating({})} />}
      />
      {ev ? (
        <Detalhe {...shared} ev={ev} />
      ) : (
        // Only a complete and fresh list proves that the event is gone.
        <Answered wide answer={eventId && (events.error || !events.whole) ? { ...events, value: undefined } : events}>
          {eventId ? gone : list}
        </Answered>
      )}
      {creating && (
        <EventSheet
          app={app}
          roomId={roomId}
          onClose={() => {
            // Here creating is the object from the render that made this callback, while shown is
            // the current one. If sheet A answers after sheet B was opened, shown is B and
            // creating is A, so B stays open.
            setCreating((shown) => (shown === creating ? undefined : shown));
            // Runs on every close, also a cancelled one. After a successful creation it brings the
            // new event in at once instead of up to 30 seconds later.
            events.load();
          }}
        />
      )}
    </View>
  );
}

type Lists = Record<'upcoming' | 'past', AttendedEvent[]>;

/**
 * One row of the list. The action is created here and handed to the button, so that its error can
 * stand under the whole row. The button is a sibling of the pressable area, not its child, so
 * pressing it does not also open the event.
 */
function Linha({ past, ...props }: EventProps & { past: boolean }) {
  const { app, roomId, ev } = props;
  const { id, title, starts, ends } = ev;
  const s = useStyles(makeStyles);
  const t = useTheme();
  const action = useAction();
  // The countdown aims at the end of the event, not its start, because the row still has to change
  // while the event is running.
  const now = useCountdown(app.session, eventEnd(ev), MINUTE);
  // A row in the past section never counts as live, whatever its times say, so it cannot get the
  // highlighted badge or the AGORA prefix.
  const live = !past && eventCountdown(starts, now, ends).live;
  const presence = eventPresenceText(ev, past, app.session.userId);
  return (
    <View style={s.card}>
      <View style={s.row}>
        <Pressable
          role="button"
          aria-label={`${title}, ${eventWhen(starts, now, ends)}, ${presence}`}
          onPress={() => app.nav.push({ k: 'event', roomId, eventId: id })}
          style={[s.row, s.wide]}
        >
          <View style={[s.badge, live && s.liveBadge]}>
            <Icon n="calendar" s={20} c={live ? t.card : t.prt} />
          </View>
          <View style={s.wide}>
            <Text numberOfLines={2} style={s.title}>
              {title}
            </Text>
            <Text style={[s.line, live && s.live]}>{`${live ? 'AGORA · ' : ''}${eventWhenLong(starts, ends)}`}</Text>
            <Text numberOfLines={1} style={s.line}>
              {presence}
            </Text>
          </View>
        </Pressable>
        {!past && <BotaoVou {...props} action={action} compact />}
      </View>
      <Outcome error={action.error} />
    </View>
  );
}

/**
 * The live styles come after the base ones in the style arrays, so their colours win. The suffix
 * 1f is an alpha of about 12% and needs a theme colour written as six hex digits. In card, the
 * keys of cardStyle are spread last and override the gap and padding before them.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    screen: { flex: 1, backgroundColor: t.bg },
    list: { gap: 8, padding: 12 },
    caption: { marginTop: 12, marginLeft: 4 },
    card: { gap: 6, padding: 12, ...cardStyle(t) },
    row: { flexDirection: 'row', alignItems: 'center', gap: 12, borderRadius: t.radiusSm },
    wide: { flex: 1 },
    badge: {
      alignItems: 'center',
      justifyContent: 'center',
      width: 42,
      height: 42,
      borderRadius: t.radiusSm,
      backgroundColor: `${t.pr}1f`,
    },
    liveBadge: { backgroundColor: t.de },
    title: f(15.5, { fontWeight: '700' }),
    line: f(12.5, { lineHeight: 18, color: t.mf }),
    live: { fontWeight: '700', color: t.de },
  };
});
