// The rows above the members in `QuemSheet`: voice sessions and events.

import { Pressable, Text, View } from 'react-native';
import type { CallPerson } from '../../../api/calls';
import type { VoiceActions } from '../../../calls/services/useRoomCall';
import { callButtons } from '../../../calls/texts';
import type { ChatSession } from '../../../session/ChatSession';
import { roleSymbol } from '../../../text/modeTable';
import { Icon } from '../../../ui/Icon';
import { ink } from '../../../ui/ink';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useSession } from '../../../ui/useSession';
import type { ActivityItem } from '../../activity';
import { eventWhen } from '../../events';
import type { Talking } from '../../services/useTalking';

interface VoiceProps {
  session: ChatSession;
  roomId: string;
  talking: Talking;
  voices: VoiceActions;
  /** Called before a voice session is opened. */
  onClose(): void;
}

/**
 * Ends in one of three ways: a row for each running voice, a single invitation to start the
 * channel's main one, or nothing.
 */
export function VoiceRows({ session, roomId, talking: { call, sessions }, voices, onClose }: VoiceProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Consulted only for the invitation below. Voices that are already running are listed whatever
  // it says.
  const allowsVoice = useSession(session, (of) => callButtons(of.modeFlags(roomId)).voice);
  // The main call goes first and is the one row without a `name`; an empty call gets no row. A
  // call of two plus a session `Estudo` gives two rows, one unnamed and one `Estudo`.
  const rows: { name?: string; participants: CallPerson[] }[] = call.length
    ? [{ participants: call }, ...sessions]
    : sessions;
  // Two steps, so that the name is bound during render and the work waits for the press. With no
  // name it stands for the main call, which is how the invitation uses it.
  const open = (name?: string) => () => {
    onClose();
    voices.open(name);
  };
  const icon = <Icon n="volume" s={17} c={t.ok} />;

  // Nobody is talking. The invitation would be pointless to someone who is already in the voice,
  // and idle for someone whose room modes don't allow it, so both get nothing.
  if (!rows.length) {
    if (voices.isHere || !allowsVoice) return null;
    return (
      <Pressable role="button" onPress={open()} style={[s.box, s.entry, s.line]}>
        {icon}
        <Text style={s.title}>Entrar na voz do canal</Text>
        <Text style={s.quiet}>ninguém agora</Text>
      </Pressable>
    );
  }
  return (
    <View style={s.box}>
      {rows.map(({ name, participants }) => {
        // The fallback is for display only; `isIn` and `open` still get the undefined `name`,
        // which tells the main call from a session called `Chamada`.
        const label = name ?? 'Chamada';
        return (
          <Pressable
            key={name === undefined ? 'main' : `s:${name}`}
            role="button"
            aria-label={voices.isIn(name) ? `Abrir a voz ${label}, você está aqui` : `Entrar na voz ${label}`}
            onPress={open(name)}
            style={s.entry}
          >
            <View style={s.line}>
              {icon}
              <Text numberOfLines={1} style={[s.title, { color: ink(t.ok, t) }]}>
                {label}
              </Text>
              <Text style={s.quiet}>{participants.length}</Text>
            </View>
            <Text style={s.quiet}>
              {participants.map(({ id, name: nick }) => roleSymbol(session.shownPower(roomId, id)) + nick).join(' · ')}
            </Text>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * All rows share one `onPress` that isn't told which event was pressed, so the caller can only
 * lead to a common place, not to a single event.
 */
export function EventRows({ events, now, onPress }: { events: ActivityItem[]; now: number; onPress(): void }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  if (!events.length) return null;
  return (
    <View style={s.box}>
      {events.map(({ key, title, live, ts, ends }) => {
        // Worked out for every row, but a live event shows and speaks its own wording instead.
        const when = eventWhen(ts, now, ends);
        return (
          <Pressable
            key={key}
            role="button"
            aria-label={`Evento ${title}, ${live ? 'acontecendo agora' : when}`}
            onPress={onPress}
            style={[s.entry, s.line]}
          >
            <Icon n="calendar" s={17} c={live ? t.de : t.prt} />
            <Text numberOfLines={1} style={s.title}>
              {title}
            </Text>
            <Text style={[s.quiet, live && s.live]}>{live ? 'agora' : when}</Text>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * `overflow: 'hidden'` clips the rows to the box's rounded corners. `quiet` fixes the base
 * direction, so that a list of people beginning with a right-to-left nick isn't laid out from the
 * right.
 */
const makeStyles = styles((t) => ({
  box: {
    marginHorizontal: 16,
    marginBottom: 8,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radiusSm,
    overflow: 'hidden',
  },
  entry: { justifyContent: 'center', gap: 4, minHeight: 44, paddingHorizontal: 12, paddingVertical: 8 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  title: { flex: 1, fontFamily: t.font, fontSize: 14.5, fontWeight: '600', color: t.fg },
  quiet: { fontFamily: t.font, fontSize: 12.5, writingDirection: 'ltr', color: t.mf },
  live: { fontWeight: '700', color: t.de },
}));
