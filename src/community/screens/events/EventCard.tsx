/*
 * Draws an event as a card within a conversation, where the user can answer, see who is going or
 * open the full screen. The event comes from the chat line, and a ticking `now` settles its tag,
 * whether it is over and whether a reminder is still ahead. Those flags then shape the RSVP row
 * and the attendance sheet, which differ in wording before and after the end.
 */
import { useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import { MINUTE } from '../../../base/calendar';
import { counted } from '../../../base/strings';
import type { LineCardProps } from '../../../chat/screens/rows/lineCards';
import { AvatarStack } from '../../../ui/AvatarStack';
import { Botao } from '../../../ui/Botao';
import { Count } from '../../../ui/Count';
import { fontOf } from '../../../ui/font';
import { Icon } from '../../../ui/Icon';
import { drawerOf } from '../../../ui/longText';
import { Tag } from '../../../ui/Tag';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useAction } from '../../../ui/useAction';
import { goingText, REMINDER_NOTE } from '../../cardTexts';
import { type Attendance, eventCountdown, eventEnd, REMINDER_AHEAD } from '../../events';
import { useCountdown } from '../../services/useCountdown';
import { CardFrame } from '../CardFrame';
import { FormSheet } from '../form';
import { EventFacts, GoingList } from './eventParts';

/** An event in the conversation, with who goes to it. */
export function EventCard({ app: { session, nav }, roomId, l }: LineCardProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The line must carry an event; the `!` only satisfies the type check, and the destructuring
  // below would throw without one.
  const ev = l.event!;
  const { id, title, description, starts, ends, senderName, going, mine } = ev;
  const [showsWho, setShowsWho] = useState(false);
  const { busy, error, run } = useAction();
  const now = useCountdown(session, eventEnd(ev), MINUTE);
  const { text: countdown, live } = eventCountdown(starts, now, ends);
  // The end itself already counts as over: with an end at 22:00, the card changes at 22:00 sharp
  // and the RSVP row gives way to a sentence.
  const over = now >= eventEnd(ev);
  // Strictly before the lead time. At exactly `REMINDER_AHEAD` before the start, the card no
  // longer promises a reminder.
  const reminds = now < starts - REMINDER_AHEAD;
  // Sends the opposite of the answer now shown. A failure ends up in `error`, which the frame
  // displays.
  const answer = () => run(() => session.rsvpEvent(roomId, id, !mine), 'Não deu para confirmar agora.');

  const count = going.length;
  // Only the title opens the details; the attendance row is a separate button, disabled while
  // nobody is going, as its sheet would be empty. After a failed answer `reminds` is passed as
  // false, so the card doesn't promise a reminder that may not have been made.
  return (
    <CardFrame
      label={`Evento: ${title}`}
      icon="calendar"
      kind="EVENTO"
      about={`marcado por ${senderName}`}
      tag={live ? <Count label="AGORA" color={t.de} /> : <Tag label={countdown} />}
      error={error}
    >
      <Pressable
        role="button"
        aria-label={`${title}. Abrir detalhes do evento`}
        onPress={() => nav.push({ k: 'event', roomId, eventId: id })}
      >
        <Text numberOfLines={4} style={s.title}>
          {title}
        </Text>
      </Pressable>
      <EventFacts ev={ev} online="online" />
      {!!description && <Text style={s.description}>{drawerOf(description)(description)}</Text>}
      <Pressable
        role="button"
        aria-label={count ? `${counted(count, 'vai', 'vão')}. Ver a lista de presença` : 'Ninguém confirmou ainda'}
        aria-live="polite"
        disabled={!count}
        onPress={() => setShowsWho(true)}
        style={s.row}
      >
        {count > 0 && <AvatarStack people={going} size={22} max={4} />}
        <Text numberOfLines={2} style={[s.quiet, s.wide]}>
          {goingText(going, over, session.userId)}
        </Text>
        {count > 0 && <Icon n="chevR" s={16} c={t.mf} />}
      </Pressable>
      {over ? (
        <Text style={s.quiet}>O evento já acabou.</Text>
      ) : (
        <Rsvp mine={mine} reminds={reminds && !error} busy={busy} onPress={answer} />
      )}
      <GoingSheet
        open={showsWho}
        onClose={() => setShowsWho(false)}
        title={title}
        over={over}
        me={session.userId}
        going={going}
      />
    </CardFrame>
  );
}

interface RsvpProps {
  mine: boolean;
  /** The reminder that comes with an RSVP is still ahead. */
  reminds: boolean;
  busy: boolean;
  onPress(): void;
}

/**
 * A single button serves both answers through one of two sets of props. To someone not going it is
 * the primary action, with a hint that mentions the reminder only while that is still ahead. To
 * someone going it is a plain way out beside the status, whose spoken label includes the reminder
 * note.
 */
function Rsvp({ mine, reminds, busy, onPress }: RsvpProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  return (
    <>
      <View style={s.row}>
        {mine && (
          <View role="status" aria-label={reminds ? `Você vai. ${REMINDER_NOTE}` : 'Você vai.'} style={s.goes}>
            <Icon n="check" s={16} c={t.prt} />
            <Text style={s.goesText}>Você vai</Text>
          </View>
        )}
        <Botao
          flex
          small
          disabled={busy}
          onPress={onPress}
          {...(mine
            ? { label: busy ? 'Aguarde…' : 'Não vou mais' }
            : {
                label: busy ? 'Confirmando…' : 'Vou',
                hint: `Confirma presença${reminds ? ' e marca um lembrete 15 minutos antes' : ''}`,
                icon: 'check',
                primary: true,
              })}
        />
      </View>
      {mine && reminds && <Text style={s.quiet}>{REMINDER_NOTE}</Text>}
    </>
  );
}

interface GoingProps extends Pick<Attendance, 'going'> {
  open: boolean;
  onClose(): void;
  title: string;
  /**
   * Changes only the wording of the title; the list is the same before and after the event.
   */
  over: boolean;
  me: string;
}

/**
 * Returns `false` while closed, which React draws as nothing, so the sheet is mounted afresh at
 * each opening. Three people going to a coming event give the title `Quem vai · 3`.
 */
export const GoingSheet = ({ open, onClose, title, over, me, going }: GoingProps) =>
  open && (
    <FormSheet
      icon="users"
      title={`${over ? 'Quem foi' : 'Quem vai'} · ${going.length}`}
      sub={title}
      height="60%"
      onClose={onClose}
    >
      <GoingList going={going} me={me} size={34} />
    </FormSheet>
  );

/**
 * `goes` shares the row with the button: `flexBasis` replaces the zero basis that `flex: 1`
 * implies, and `alignSelf` stretches it to the row's height. Its background appends `1a` to
 * `t.pr`, about 10% opaque, so that token must be a six-digit hex colour. The `minHeight` of `row`
 * keeps the attendance line from shrinking when there are no faces.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  return {
    title: f(17, { fontFamily: t.display, fontWeight: '700' }),
    description: f(14, { lineHeight: 20 }),
    row: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 32 },
    wide: { flex: 1 },
    quiet: f(12.5, { color: t.mf }),
    goes: {
      flex: 1,
      alignSelf: 'stretch',
      flexDirection: 'row',
      flexBasis: 100,
      alignItems: 'center',
      justifyContent: 'center',
      gap: 6,
      borderRadius: look === 'compact' ? 4 : t.radiusSm,
      backgroundColor: `${t.pr}1a`,
    },
    goesText: f(13.5, { fontWeight: '700', color: t.prt }),
  };
});
