/*
 * Picks one of three headers by the kind of room; all of them fill the same `RoomHead` with a lead
 * picture, a title, a subtitle and buttons. What changes while the bar is open, such as presence,
 * typing or slow mode, is read from the session through `useSession` selectors. Nothing is stored
 * here: a press calls a callback of the parent or navigates, and the title opens the same menu as
 * the button with the dots.
 */
import type { ReactNode } from 'react';
import { Text, useWindowDimensions, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { dotted } from '../../base/strings';
import { CallBtns } from '../../calls/screens/RoomCall';
import type { ActivityCounts } from '../../community/activity';
import { CountBtns } from '../../community/screens/activity/CountBtn';
import { PRESENCE_TEXT } from '../../session/account/presence';
import type { RoomEntry } from '../../session/records';
import { networkShown } from '../../session/rooms/externalRooms';
import { DM_REFUSED, groupMembersText, typingText } from '../../text/chatTexts';
import { Avatar } from '../../ui/Avatar';
import { AvatarStack } from '../../ui/AvatarStack';
import { ChanBadge } from '../../ui/ChanBadge';
import { compact } from '../../ui/compact';
import { Icon } from '../../ui/Icon';
import { HeadBtn, RoomHead, useIsNarrow } from '../../ui/TopBar';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useSession } from '../../ui/useSession';

interface Props {
  app: AppContext;
  room: RoomEntry;
  /** People in voice, coming events and news of the forum, for the badges; absent in a room without these features. */
  counts?: ActivityCounts;
  onPeople(): void;
  onMenu(): void;
}

/** The bar above a conversation: its name, and who is there. */
export function RoomHeader(props: Props) {
  // The table holds components defined at module level, so React sees the same type on every
  // render and keeps their hooks. Each header calls different hooks, which is why they are
  // separate components and not branches of one.
  const Header = { channel: ChannelHeader, dm: DmHeader, group: GroupHeader }[props.room.kind];
  return <Header {...props} />;
}

function ChannelHeader({ app, room, counts, onPeople, onMenu }: Props) {
  const { session, nav } = app;
  const { id, name, avatar, left } = room;
  // These settings serve the width check below, whereas the numbers on the badges come from
  // `counts`.
  const { voice, events, forum } = useSession(session, (of) => of.community(id));
  // Five buttons leave a small phone room for the picture or for the name.
  const isTight = useWindowDimensions().width < 400 && !!counts && voice.on && events.on && forum.on;
  // The selector reduces the member list to a number, which is all that the subtitle needs. The
  // user is counted as well if the list has them as online.
  const online = useSession(session, (of) => of.members(id).filter(({ presence }) => presence === 'online').length);
  // Seconds between messages, as the subtitle words it. At 0 the condition there yields `false`
  // instead of a text, so no "modo lento 0 s" is written.
  const slow = useSession(session, (of) => of.modeFlags(id).slow);
  const network = useSession(session, (of) => networkShown(room, of.rooms()));
  return (
    <RoomHead
      mono
      onBack={nav.back}
      lead={!isTight && <ChanBadge session={session} name={name} avatar={avatar} size={28} />}
      title={name}
      onTitle={onMenu}
      // Who has left a channel no longer hears who is there.
      sub={left ? '' : dotted(network, `${online} online`, slow > 0 && `modo lento ${slow} s`)}
      right={
        <>
          {counts && <CountBtns app={app} roomId={id} counts={counts} />}
          <HeadBtn n="users" label="Quem está onde" onPress={onPeople} />
          <HeadBtn n="dotsV" label="Mais opções" onPress={onMenu} />
        </>
      }
    />
  );
}

function DmHeader({ app, room, onMenu }: Props) {
  const { session, nav } = app;
  const s = useStyles(makeStyles);
  const t = useTheme();
  // A room without `dmUserId` falls back to its own id, which then serves for both the avatar and
  // the presence lookup.
  const { id, name, dmUserId = id, dmRefused, encrypted } = room;
  const typing = useSession(session, (of) => of.typing(id));
  const presence = useSession(session, (of) => of.members(id).find((member) => member.id === dmUserId)?.presence);
  const network = useSession(session, (of) => networkShown(room, of.rooms()));
  // The order of the tests is the priority. Typing hides everything else, and a refusal comes
  // before any word on encryption. The partner test stands before `encrypted`, so such a room
  // reads "Não cifrada" whatever that flag says.
  const sub = (): ReactNode => {
    if (typing.length) return <Text style={[s.sub, s.ok]}>{typingText(typing)}</Text>;
    if (dmRefused) return DM_REFUSED;
    if (room.partner) {
      return (
        <View style={s.cipher}>
          <Icon n="info" s={11} c={t.wa} />
          <Text numberOfLines={1} style={[s.sub, s.clear]}>
            {dotted(network, 'Não cifrada')}
          </Text>
        </View>
      );
    }
    // An unknown presence and "offline" both fall back to "conversa direta". In an encrypted room
    // the subtitle is taken by the lock, so presence shows through the avatar alone.
    if (!encrypted) return presence && presence !== 'offline' ? PRESENCE_TEXT[presence] : 'conversa direta';
    return (
      <View style={s.cipher}>
        <Icon n="lock" s={11} c={t.ok} />
        <Text numberOfLines={1} style={[s.sub, s.ok, s.sealed]}>
          cifrada de ponta a ponta
        </Text>
      </View>
    );
  };
  return (
    <RoomHead
      onBack={nav.back}
      lead={<Avatar id={dmUserId} name={name} size={36} presence={presence} />}
      title={name}
      onTitle={onMenu}
      sub={sub()}
      right={
        <>
          <CallBtns app={app} room={room} />
          <HeadBtn n="dotsV" label="Mais opções" onPress={onMenu} />
        </>
      }
    />
  );
}

function GroupHeader({ app, room, onMenu }: Props) {
  const { session, nav } = app;
  const { id, name } = room;
  const isNarrow = useIsNarrow();
  // The user is filtered out, so the pictures and the names in the subtitle show the others. The
  // full list of names goes to `groupMembersText`, while the stack is limited to three pictures
  // and is dropped on a narrow screen.
  const people = useSession(session, (of) => of.members(id)).filter((member) => member.id !== session.userId);
  return (
    <RoomHead
      onBack={nav.back}
      lead={!isNarrow && <AvatarStack people={people} size={30} max={3} />}
      title={name}
      onTitle={onMenu}
      sub={`${groupMembersText(people.map((member) => member.name))} · grupo`}
      right={
        <>
          <CallBtns app={app} room={room} />
          <HeadBtn n="image" label="Fotos e arquivos" onPress={() => nav.push({ k: 'photos', roomId: id })} />
          <HeadBtn n="dotsV" label="Mais opções" onPress={onMenu} />
        </>
      }
    />
  );
}

/**
 * `sealed` must follow `sub` in the style array, because both set `fontFamily` and the later one
 * wins. `ff` may be absent, in which case the theme's font is used.
 */
const makeStyles = styles((t, look) => {
  const { k, ff } = compact(look === 'compact');
  return {
    sub: { flexShrink: 1, fontFamily: ff ?? t.font, fontSize: 12 * k, lineHeight: 14.5 * k },
    ok: { color: t.ok },
    // In the code font of the compact look it would not fit on a phone.
    sealed: { fontFamily: t.font },
    clear: { fontWeight: '700', color: t.wa },
    cipher: { flexDirection: 'row', alignItems: 'center', gap: 4 },
  };
});
