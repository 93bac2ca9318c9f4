// What a direct conversation or a group shows of its call.

import { Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { counted } from '../../base/strings';
import { isBotDm } from '../../session/people/accounts';
import type { RoomEntry } from '../../session/records';
import { HeadBtn } from '../../ui/TopBar';
import { styles, useStyles } from '../../ui/theme';
import { useSession } from '../../ui/useSession';
import { callIn, useIsInCall } from '../services/useRoomCall';
import { CallButton } from './CallButton';

/**
 * Shared by the header buttons and the banner, which adds the number of people.
 */
interface Props {
  app: AppContext;
  room: RoomEntry;
}

/** The call buttons in the room's header. */
export function CallBtns({ app, room }: Props) {
  // Selected from the session, so the buttons follow when its list of bots changes.
  const isBot = useSession(app.session, (of) => isBotDm(room, of.userId, of.bots));
  // `useIsInCall` is a hook and has to stay first: behind another condition, `||` would skip it in
  // some renders and break React's order of hooks.
  if (useIsInCall(app, room.id) || isBot || room.partner) return null;
  // A group gets the voice button only; the video button is for direct conversations.
  const isGroup = room.kind === 'group';
  return (
    <>
      <HeadBtn n="phone" label={isGroup ? 'Ligar para o grupo' : 'Ligar'} onPress={() => callIn(app, room, false)} />
      {!isGroup && <HeadBtn n="video" label="Vídeo" onPress={() => callIn(app, room, true)} />}
    </>
  );
}

/** Offers to join a call in progress that the user isn't in. */
export function CallBanner({ app, room, people }: Props & { people: number }) {
  // The hooks come before the early return, so they run even when there is no banner to show.
  const s = useStyles(makeStyles);
  const isBlocked = useSession(app.session, (of) => of.hasBlocked(room.dmUserId ?? ''));
  // The hook comes first here too. A count of 0 means that there is no call to join, and a blocked
  // person's call isn't offered.
  if (useIsInCall(app, room.id) || !people || isBlocked) return null;
  // Both buttons look the same; `as const` keeps `tone` a literal, which a plain object would
  // widen to `string`.
  const look = { round: true, size: 36, tone: 'green' } as const;
  return (
    <View style={s.banner}>
      <View style={s.dot} />
      <Text style={s.text}>
        <Text style={s.strong}>Chamada em andamento</Text> · {counted(people, 'pessoa')}
      </Text>
      <CallButton {...look} n="phone" label="Entrar com voz" onPress={() => callIn(app, room, false)} />
      <CallButton {...look} n="video" label="Entrar com vídeo" onPress={() => callIn(app, room, true)} />
    </View>
  );
}

/**
 * `text` takes the free width, which pushes the two buttons to the right edge.
 */
const makeStyles = styles((t) => ({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: t.bd,
    backgroundColor: t.card,
  },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: t.de },
  text: { flex: 1, fontFamily: t.font, fontSize: 13.5, color: t.mf },
  strong: { fontWeight: '700', color: t.fg },
}));
