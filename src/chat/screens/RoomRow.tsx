/*
 * Draws one conversation as a pressable row with its picture, name, last message, time and unread
 * count. The room record supplies most of it, while typing and presence are read from the session
 * through `useSession`. Typing text takes the place of the last message as long as there is some.
 * The spoken label is built separately from the same record, so a new visual mark needs its own
 * words in `rowLabel`.
 */
import { memo } from 'react';
import { Pressable, Text, View } from 'react-native';
import { shortWhen } from '../../base/dates';
import { counted } from '../../base/strings';
import type { ChatSession } from '../../session/ChatSession';
import type { RoomEntry } from '../../session/records';
import { typingText } from '../../text/chatTexts';
import { Avatar } from '../../ui/Avatar';
import { ChanBadge } from '../../ui/ChanBadge';
import { Count } from '../../ui/Count';
import { compact } from '../../ui/compact';
import { Icon } from '../../ui/Icon';
import { Tag } from '../../ui/Tag';
import { styles, useStyles, useTheme } from '../../ui/theme';
import { useSession } from '../../ui/useSession';

interface Props {
  room: RoomEntry;
  session: ChatSession;
  /** A call is going on in the room. */
  live?: boolean;
  /** The beginning of the day: what was said before it shows a date. */
  today: number;
  /** Where the list has the name twice: the account of the other person, or the partner network. */
  account?: string;
  /**
   * Receives the room's id, so a list can hand the same function to its rows. A new function on
   * each render would defeat the `memo` around the row.
   */
  onOpen(roomId: string): void;
}

/** One conversation of a list. Memoized: it renders again only when its own record, typing or presence changes. */
export const RoomRow = memo(function RoomRow({ room, session, live = false, today, account, onOpen }: Props) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Typing is reduced to its display text inside the selector. An empty text falls through to the
  // preview branch, where the account, the author and the last body are drawn.
  const typing = useSession(session, (of) => typingText(of.typing(room.id)));
  const isChannel = room.kind === 'channel';
  // Muting doesn't hide unread messages: the count is still shown, in the muted colour, and the
  // preview still brightens. What it takes away is the highlight on the time.
  const isMuted = room.notify === 'mute';
  const isUnread = room.unread > 0;
  return (
    <Pressable
      role="button"
      aria-label={rowLabel(room, live, account)}
      onPress={() => onOpen(room.id)}
      style={({ pressed }) => [s.row, pressed && s.pressed]}
    >
      <Picture room={room} session={session} />
      <View style={s.middle}>
        <View style={s.line}>
          <Text numberOfLines={1} style={[s.name, isChannel && s.channel]}>
            {room.name}
          </Text>
          {room.kind === 'dm' && room.encrypted && <Icon n="lock" s={12} c={t.mf} />}
          {room.partner && (
            <View style={!!account && s.network}>
              <Tag label={account ?? 'Parceiro'} name={`Rede parceira ${room.partner}`} tone="accent" />
            </View>
          )}
        </View>
        {typing ? (
          <Text numberOfLines={1} style={[s.preview, s.typing]}>
            {typing}
          </Text>
        ) : (
          <Text numberOfLines={1} style={[s.preview, isUnread && s.unread]}>
            {!!account && !room.partner && <Text style={s.author}>{room.lastBody ? `${account} · ` : account}</Text>}
            <Author room={room} me={session.userId} />
            {room.lastBody}
          </Text>
        )}
      </View>
      <View style={s.right}>
        <View style={s.line}>
          {live && <Icon n="volume" s={14} c={t.ok} />}
          <Text style={[s.time, isUnread && !isMuted && s.fresh]}>
            {room.lastTs ? shortWhen(room.lastTs, today) : ''}
          </Text>
        </View>
        <View style={s.badge}>
          {isUnread && (
            <Count n={room.unread} label={room.highlight ? '@' : undefined} color={isMuted ? t.mf : undefined} />
          )}
        </View>
      </View>
    </Pressable>
  );
});

/**
 * Parts that don't apply come out as false or undefined and are filtered away before the join, so
 * no stray commas are read out. A live channel "geral" with nothing unread and no account gives
 * "canal geral, chamada ao vivo".
 */
const rowLabel = ({ kind, name, unread, highlight }: RoomEntry, live: boolean, account?: string): string =>
  [
    kind === 'channel' ? `canal ${name}` : name,
    account,
    unread > 0 && counted(unread, 'não lida', 'não lidas'),
    highlight > 0 && 'menciona você',
    live && 'chamada ao vivo',
  ]
    .filter(Boolean)
    .join(', ');

/**
 * Channels get a badge, direct conversations an avatar, and the remaining kinds a plain circle
 * with a group icon. All three take their size from `s.picture`, so they stay aligned in both
 * looks.
 */
function Picture({ room: { id, kind, name, avatar, dmUserId }, session }: Pick<Props, 'room' | 'session'>) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // The hook runs for every kind, before the early returns, because hooks must be called in the
  // same order on each render. Without a `dmUserId` it selects undefined.
  const presence = useSession(session, (of) => (dmUserId ? of.presenceOf(dmUserId) : undefined));
  if (kind === 'channel') return <ChanBadge name={name} avatar={avatar} session={session} size={s.picture.width} />;
  // A direct conversation that has no `dmUserId` falls back to the room's own id.
  if (kind === 'dm') return <Avatar id={dmUserId ?? id} name={name} presence={presence} size={s.picture.width} />;
  return (
    <View style={s.picture}>
      <Icon n="users" s={22} c={t.mf} />
    </View>
  );
}

function Author({ room: { kind, lastSender, lastSenderId }, me }: { room: RoomEntry; me: string }) {
  const s = useStyles(makeStyles);
  // This is tested before the kind, so the user's own last message is marked in direct
  // conversations too. The bare string is valid because the component is rendered inside a `Text`.
  if (lastSenderId === me) return 'Você: ';
  // In a direct conversation the other person is already named by the row, so no author is added.
  // A missing or empty `lastSender` leaves out the colon as well.
  return kind !== 'dm' && !!lastSender && <Text style={s.author}>{lastSender}: </Text>;
}

const makeStyles = styles((t, look) => {
  // `k` scales the sizes for the look, and `ff` falls back to the theme's font when `compact`
  // gives none. The picture's side is rounded to a whole number: a `k` of 0.9 would turn 48 into
  // 43.
  const { k, ff = t.font } = compact(look === 'compact');
  return {
    row: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      minHeight: 68 * k,
      paddingHorizontal: 16,
      paddingVertical: Math.round(9 * t.space * k),
    },
    pressed: { backgroundColor: t.sec },
    picture: {
      alignItems: 'center',
      justifyContent: 'center',
      width: Math.round(48 * k),
      height: Math.round(48 * k),
      borderRadius: 24,
      backgroundColor: t.sec,
    },
    middle: { flex: 1, gap: 3 },
    line: { flexDirection: 'row', alignItems: 'center', gap: 5 },
    name: { flexShrink: 1, fontFamily: ff, fontSize: 15.5 * k, fontWeight: '700', color: t.fg },
    channel: { fontFamily: t.mono, fontSize: 15 * k },
    // A long one leaves room for the name.
    network: { flex: 1, alignItems: 'flex-start', minWidth: '40%' },
    preview: { fontFamily: ff, fontSize: 14 * k, lineHeight: 19 * k, color: t.mf },
    unread: { color: t.fg },
    typing: { fontStyle: 'italic', color: t.ok },
    author: { fontWeight: '700' },
    right: { alignItems: 'flex-end', gap: 5 },
    time: { fontFamily: ff, fontSize: 12 * k, color: t.mf },
    fresh: { fontWeight: '600', color: t.prt },
    badge: { minHeight: 18 },
  };
});
