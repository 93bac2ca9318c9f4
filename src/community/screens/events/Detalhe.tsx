/*
 * Shows one event in full, with RSVP, personal reminders, attendance and cancellation. One ticking
 * `now` decides the countdown, whether the event is over and which reminders can still be set, so
 * buttons disappear as time passes. RSVP runs through its own action, while reminders and
 * cancelling share another, and one outcome line reports on both.
 */
import { useState } from 'react';
import { ScrollView, Text, View } from 'react-native';
import { MINUTE } from '../../../base/calendar';
import { agendaWhenLabel } from '../../../notify/agenda';
import { Botao } from '../../../ui/Botao';
import { fontOf } from '../../../ui/font';
import { ink } from '../../../ui/ink';
import { Label } from '../../../ui/Label';
import { Labelled } from '../../../ui/Labelled';
import { drawerOf } from '../../../ui/longText';
import { MenuRow } from '../../../ui/MenuRow';
import { Outcome } from '../../../ui/Outcome';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { useIsShown } from '../../../ui/useIsShown';
import { useSession } from '../../../ui/useSession';
import { eventPresenceText, REMINDER_NOTE } from '../../cardTexts';
import { eventCountdown, eventEnd, eventReminderChoices, eventReminderText, REMINDER_AHEAD } from '../../events';
import { useCountdown } from '../../services/useCountdown';
import { BotaoVou, type EventProps } from './BotaoVou';
import { EventFacts, GoingList } from './eventParts';

/** All about one event. */
export function Detalhe(props: EventProps) {
  const { app, roomId, ev } = props;
  const { session, api, nav } = app;
  const { id, title, description, starts, ends, sender, senderName, going, mine } = ev;
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Staff of the channel and the event's own creator may cancel it.
  const mayCancel = useSession(session, (of) => of.isChannelStaff(roomId)) || sender === session.userId;
  const [unfolded, setUnfolded] = useState(false);
  const [note, setNote] = useState('');
  // Kept apart from the action below so that a pending answer doesn't disable cancelling.
  // `BotaoVou` runs it, but its error is shown here.
  const answering = useAction();
  const { busy, error, run } = useAction();
  const isShown = useIsShown();

  const now = useCountdown(session, eventEnd(ev), MINUTE);
  const { text: countdown, live } = eventCountdown(starts, now, ends);
  // Depends on the exact word that `eventCountdown` returns. If that wording changed without this
  // line, a finished event would keep its RSVP and cancel buttons.
  const ended = countdown === 'acabou';
  // Computed anew with each `now`; once no choice is left, the whole reminder box goes away.
  const choices = eventReminderChoices(starts, now);

  const remind = ({ label, at }: (typeof choices)[number]) =>
    run(async () => {
      // Clears the last confirmation first, so that a failure doesn't appear next to an older
      // success.
      setNote('');
      // The text is sent to the server with the reminder, so in an encrypted room the title is
      // left out of it.
      const text = eventReminderText(session.isEncrypted(roomId) ? '' : title, starts, at);
      await api.createReminder({ at, text, room_id: roomId, event_id: id });
      // Reached only once the reminder exists. If the call above throws, the choices stay unfolded
      // for another try and no confirmation is written.
      setUnfolded(false);
      setNote(
        `Vou te lembrar ${label.toLowerCase()} (${agendaWhenLabel(at, session.serverNow())}), na Caixa de entrada.`,
      );
    }, 'Não deu para marcar o lembrete.');
  const cancel = async () => {
    // Goes back only if the removal worked and this screen is still showing. Without the second
    // check, a user who had already moved on would have a different screen closed under them.
    const done = await run(() => session.removeCommunity(roomId, id), 'Não deu para cancelar.');
    if (done && isShown()) nav.back();
  };

  // In the heading a live event wins over an ended one, and the countdown is used only when
  // neither applies. The reminder note needs an RSVP, enough time left and no failed answer,
  // because a failed answer may have been saved without its reminder. With a lead of 15 minutes
  // and a start at 20:00, it would disappear at 19:45.
  return (
    <ScrollView tabIndex={0} contentContainerStyle={s.page}>
      <View style={s.head}>
        <Label style={live && s.live}>{live ? 'AGORA' : ended ? 'JÁ ACONTECEU' : countdown.toUpperCase()}</Label>
        <Text role="heading" aria-level={2} selectable style={s.title}>
          {title}
        </Text>
        <Text style={s.quiet}>marcado por {senderName}</Text>
      </View>
      <EventFacts ev={ev} online="Online" />
      {!!description && (
        <Text selectable style={s.description}>
          {drawerOf(description)(description)}
        </Text>
      )}
      {!ended && <BotaoVou {...props} action={answering} />}
      {mine && now < starts - REMINDER_AHEAD && !answering.error && <Text style={s.quiet}>{REMINDER_NOTE}</Text>}
      {choices.length > 0 && (
        <View style={s.box}>
          <MenuRow
            icon="bell"
            label="Lembrar-me"
            detail={unfolded ? undefined : '15 min, 1 hora ou 1 dia antes'}
            onPress={() => setUnfolded(!unfolded)}
          />
          {unfolded &&
            choices.map((choice) => (
              <MenuRow
                key={choice.id}
                icon="clock"
                label={choice.label}
                detail={agendaWhenLabel(choice.at, now)}
                onPress={() => remind(choice)}
              />
            ))}
        </View>
      )}
      <Outcome note={note} color={ink(t.ok, t)} error={error || answering.error} />
      <Labelled label={`${ended ? 'QUEM FOI' : 'QUEM VAI'} · ${going.length}`}>
        <Text style={s.quiet}>{eventPresenceText(ev, ended, session.userId)}</Text>
        {going.length > 0 && <GoingList going={going} me={session.userId} size={32} />}
      </Labelled>
      {!ended && mayCancel && <Botao danger label="Cancelar evento" disabled={busy} onPress={cancel} />}
    </ScrollView>
  );
}

const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    page: { gap: 16, padding: 16, paddingBottom: 32 },
    head: { gap: 4 },
    live: { color: t.de },
    title: f(24, { fontFamily: t.display, fontWeight: '700', letterSpacing: -0.3 }),
    description: f(15, { lineHeight: 22 }),
    quiet: f(13, { color: t.mf }),
    box: { borderWidth: 1, borderBottomWidth: 0, borderColor: t.bd, borderRadius: t.radiusSm, overflow: 'hidden' },
  };
});
