/*
 * Lists who is in a channel, in groups, below the voice sessions and events going on there. The
 * channel's own members and those of linked channels are merged first, and names, groups and
 * counts all work from that merged list. The groups are then flattened into one array of heading
 * strings and member objects, which FlatList can draw in batches. The talking data does not change
 * the list; it feeds the voice rows in the header and decides which members are marked as in
 * voice.
 */
import { useEffect, useMemo } from 'react';
import { FlatList, Text } from 'react-native';
import type { SheetProps } from '../../app/context';
import type { VoiceActions } from '../../calls/services/useRoomCall';
import { groupMembers, isOffline, memberGroupingOf } from '../../channels/memberGroups';
import { type ExternalUser, membrosComExternos } from '../../irc/channelLinks';
import { namesakes } from '../../text/namesakes';
import { Sheet } from '../../ui/Sheet';
import { SheetHead } from '../../ui/SheetHead';
import { styles, useStyles } from '../../ui/theme';
import { useSession } from '../../ui/useSession';
import type { ActivityItem } from '../activity';
import type { Talking } from '../services/useTalking';
import { EventRows, VoiceRows } from './activity/GoingOn';
import { MemberRow } from './MemberRow';

interface Props extends SheetProps {
  roomId: string;
  talking: Talking;
  /** Absent in a partner network's channel, and in one that the user is no longer in. */
  voices?: VoiceActions;
  events: ActivityItem[];
  onEvents(): void;
  /** Who is in the partner channels that the channel is linked to. */
  externos: ExternalUser[];
  /**
   * Handed to the rows as it is; without it they can't be pressed.
   */
  onPerson?(id: string, name: string): void;
}

/** Who is in a channel, and what they are doing. */
export const QuemSheet = ({ open, ...props }: Props) => open && <OpenSheet {...props} />;

/**
 * Mounted only while the sheet is open. Hooks can't be called conditionally, so this split keeps
 * the subscriptions, the grouping and the app watch from running behind a closed sheet.
 */
function OpenSheet(props: Omit<Props, 'open'>) {
  const { app, roomId, onClose, talking, voices, events, onEvents, externos, onPerson } = props;
  const { session } = app;
  const { call, sessions } = talking;
  const s = useStyles(makeStyles);
  const name = useSession(session, (of) => of.room(roomId)?.name) ?? '';
  const own = useSession(session, (of) => of.members(roomId));
  const members = useMemo(() => membrosComExternos(own, externos), [own, externos]);
  const grouping = memberGroupingOf(useSession(session, (of) => of.layoutPrefs().members_group));
  // Works on the whole list and not on each group, so two people with one name are told apart even
  // when they stand in different groups. Whoever has no entry here gets no account in the row.
  const accounts = useMemo(() => namesakes(members, session.userId), [members, session]);
  const groups = useMemo(() => groupMembers(members, grouping), [members, grouping]);
  // A group with symbol "@", label "Donos" and 3 people becomes "— @ donos (3) —" followed by the
  // three members; an empty symbol leaves no extra space. The type of an item tells headings from
  // people, and the heading text is also its list key, so no two groups may produce the same one.
  const items = useMemo(
    () =>
      groups.flatMap(({ symbol, label, members: people }) => [
        `— ${symbol && `${symbol} `}${label.toLowerCase()} (${people.length}) —`,
        ...people,
      ]),
    [groups],
  );
  // The effect returns what watchApps gives back, which React calls as the cleanup when the sheet
  // closes or the room changes. Dropping the return would leave the watch without its end.
  useEffect(() => session.watchApps(roomId), [session, roomId]);

  // Joins the call and all the sessions by id, so somebody present in several counts once, and
  // each row needs just one lookup.
  const inVoice = new Set([...call, ...sessions.flatMap(({ participants }) => participants)].map(({ id }) => id));
  const showEvents = () => {
    onClose();
    onEvents();
  };
  // Counted from the groups and not from members, so the total matches the people under the
  // headings.
  const listed = groups.flatMap(({ members: people }) => people);
  const online = listed.filter((member) => !isOffline(member)).length;
  return (
    <Sheet open onClose={onClose} label="Quem está onde" height="90%">
      <SheetHead
        mono
        title={`#${name}`}
        right={
          <Text aria-label={`${online} online de ${listed.length}`} style={s.count}>
            {online}/{listed.length}
          </Text>
        }
      />
      <FlatList
        data={items}
        keyExtractor={(item) => (typeof item === 'string' ? item : item.id)}
        initialNumToRender={24}
        maxToRenderPerBatch={24}
        windowSize={7}
        ListHeaderComponent={
          <>
            {voices && (
              <VoiceRows session={session} roomId={roomId} talking={talking} voices={voices} onClose={onClose} />
            )}
            <EventRows events={events} now={session.serverNow()} onPress={showEvents} />
          </>
        }
        renderItem={({ item }) =>
          typeof item === 'string' ? (
            <Text role="heading" aria-level={3} style={s.group}>
              {item}
            </Text>
          ) : (
            <MemberRow
              m={item}
              me={item.id === session.userId}
              voice={inVoice.has(item.id)}
              account={accounts.get(item.id)}
              onPress={onPerson}
            />
          )
        }
      />
    </Sheet>
  );
}

const makeStyles = styles((t) => ({
  count: { fontFamily: t.mono, fontSize: 13, color: t.mf },
  group: { paddingHorizontal: 20, paddingTop: 12, paddingBottom: 4, fontFamily: t.mono, fontSize: 12.5, color: t.mf },
}));
