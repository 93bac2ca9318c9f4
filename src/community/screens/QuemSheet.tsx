import { useEffect, useMemo } from 'react';
import { FlatList, Text, View } from 'react-native';
import { type SheetProps, useSession } from '../../app/context';
import { VOICES_MS, type VoiceActions } from '../../calls/services/useRoomCall';
import { groupMembers, memberGroupingOf } from '../../channels/memberGroups';
import { type ExternalUser, membrosComExternos } from '../../irc/channelLinks';
import { ehSalaExterna } from '../../session/rooms/externalRooms';
import { Sheet } from '../../ui/Sheet';
import { styles, useStyles } from '../../ui/theme';
import type { ActivityItem, VoiceSessionInfo } from '../activity';
import { usePolled } from '../services/usePolled';
import { EventRows, VoiceRows } from './activity/GoingOn';
import { MemberRow } from './MemberRow';

interface Props extends SheetProps {
  roomId: string;
  sessions: VoiceSessionInfo[];
  /** Without them the voices are only shown. */
  voices?: VoiceActions;
  events?: ActivityItem[];
  onEvents?(): void;
  /** Who is in the partner channels that it is linked to. */
  externos: ExternalUser[];
  onPerson?(id: string, name: string): void;
}

/** Who is in a channel, and what they are doing. */
export const QuemSheet = ({ open, ...props }: Props) => open && <OpenSheet {...props} />;

function OpenSheet(props: Omit<Props, 'open'>) {
  const { app, roomId, onClose, sessions, voices, events = [], onEvents, externos, onPerson } = props;
  const { session, api } = app;
  const s = useStyles(makeStyles);
  const name = useSession(session, (of) => of.room(roomId)?.name) ?? '';
  const own = useSession(session, (of) => of.members(roomId));
  const members = useMemo(() => membrosComExternos(own, externos), [own, externos]);
  const grouping = memberGroupingOf(useSession(session, (of) => of.layoutPrefs().members_group));
  const items = useMemo(
    () =>
      groupMembers(members, grouping).flatMap(({ symbol, label, members: people }) => [
        `— ${symbol && `${symbol} `}${label.toLowerCase()} (${people.length}) —`,
        ...people,
      ]),
    [members, grouping],
  );
  useEffect(() => session.watchApps(roomId), [session, roomId]);
  const inCall = () => api.callParticipants(roomId).catch(() => []);
  const { data: call = [] } = usePolled(inCall, VOICES_MS, undefined, !ehSalaExterna(roomId));

  const inVoice = new Set([...call, ...sessions.flatMap(({ participants }) => participants)].map(({ id }) => id));
  const showEvents = () => {
    onClose();
    onEvents?.();
  };
  const online = members.filter(({ presence }) => presence === 'online').length;
  return (
    <Sheet open onClose={onClose} label="Quem está onde" height="90%">
      <View style={s.head}>
        <Text role="heading" aria-level={2} numberOfLines={1} style={s.name}>
          #{name}
        </Text>
        <Text aria-label={`${online} online de ${members.length}`} style={s.count}>
          {online}/{members.length}
        </Text>
      </View>
      <FlatList
        data={items}
        keyExtractor={(item) => (typeof item === 'string' ? item : item.id)}
        initialNumToRender={24}
        maxToRenderPerBatch={24}
        windowSize={7}
        ListHeaderComponent={
          <>
            <VoiceRows
              session={session}
              roomId={roomId}
              call={call}
              sessions={sessions}
              voices={voices}
              onClose={onClose}
            />
            <EventRows events={events} now={session.serverNow()} onPress={showEvents} />
          </>
        }
        renderItem={({ item }) =>
          typeof item === 'string' ? (
            <Text role="heading" aria-level={3} style={s.group}>
              {item}
            </Text>
          ) : (
            <MemberRow m={item} me={item.id === session.userId} voice={inVoice.has(item.id)} onPress={onPerson} />
          )
        }
      />
    </Sheet>
  );
}

const makeStyles = styles((t) => ({
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 20,
    paddingTop: 4,
    paddingBottom: 10,
  },
  name: { flex: 1, fontFamily: t.mono, fontSize: 17, fontWeight: '700', color: t.fg },
  count: { fontFamily: t.mono, fontSize: 13, color: t.mf },
  group: { paddingHorizontal: 20, paddingTop: 12, paddingBottom: 4, fontFamily: t.mono, fontSize: 12.5, color: t.mf },
}));
