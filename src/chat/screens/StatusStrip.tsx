/*
 * Shows a horizontal strip of round channel pictures, one for each status that
 * `useChannelStatuses` returns for the given channels. A status is joined to its room record by
 * id, and its tile is ringed when it is live or unseen. Pressing a tile marks the status as seen
 * and then opens the room. With no statuses the strip takes up no space.
 */
import { memo, type ReactNode, useContext, useId } from 'react';
import { Pressable, ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../app/context';
import { Circle, LinearGradient, Stop, Svg } from '../../platform/views/svg';
import type { ChatSession } from '../../session/ChatSession';
import type { RoomEntry } from '../../session/records';
import type { ChannelStatus } from '../../social/posts';
import { readableOn } from '../../themes/contrast';
import { ChanBadge } from '../../ui/ChanBadge';
import { compact } from '../../ui/compact';
import { LookContext, styles, useStyles, useTheme } from '../../ui/theme';
import { markStatusSeen, useChannelStatuses } from '../services/useChannelStatuses';

/** The channels that published something lately. */
export function StatusStrip({ app, channels }: { app: AppContext; channels: readonly RoomEntry[] }) {
  const s = useStyles(makeStyles);
  // Serves both ways: its keys are the ids asked for, and its values give each tile its room. The
  // non-null assertion below relies on statuses coming back for these ids alone.
  const byId = new Map(channels.map((channel) => [channel.id, channel]));
  const statuses = useChannelStatuses(app, [...byId.keys()]);
  // Has to stay below the hooks, which must run on every render even when nothing is drawn.
  if (!statuses.length) return null;
  return (
    <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={s.strip}>
      {statuses.map((status) => (
        <Tile
          key={status.roomId}
          {...status}
          room={byId.get(status.roomId)!}
          session={app.session}
          onOpen={app.nav.openRoom}
        />
      ))}
    </ScrollView>
  );
}

/**
 * The strip spreads a status into the props, so `memo` compares its fields one by one. A new
 * status object with equal values therefore causes no render by itself.
 */
interface TileProps extends ChannelStatus {
  room: RoomEntry;
  session: ChatSession;
  onOpen(roomId: string): void;
}

const Tile = memo(function Tile({ room, session, onOpen, ...status }: TileProps) {
  const s = useStyles(makeStyles);
  // The compact look adds a small dot beside the name of a fresh tile, which takes another colour
  // when the channel is live.
  const isCompact = useContext(LookContext) === 'compact';
  const { live, unseen } = status;
  // A live channel keeps its ring even after it has been seen, because either condition is enough.
  const fresh = unseen || live;
  // The fresh picture is smaller to make room for the ring: 52 plus a gap of 2.5 on both sides is
  // 57, which leaves 2.5 of gradient visible all round in the 62 box. Without a ring the picture
  // grows to 58 in the same box, so the tiles keep their size.
  const badge = <ChanBadge round name={room.name} avatar={room.avatar} session={session} size={fresh ? 52 : 58} />;
  const open = () => {
    // `status` is what remains of the props once the room, session and callback are taken out, so
    // it still carries `roomId`.
    markStatusSeen(session, status);
    onOpen(room.id);
  };
  return (
    <Pressable role="button" aria-label={tileLabel(room.name, status)} onPress={open} style={s.tile}>
      <Ring on={fresh}>
        {fresh ? <View style={s.gap}>{badge}</View> : badge}
        {live && <Text style={s.live}>AO VIVO</Text>}
      </Ring>
      <View style={s.caption}>
        {isCompact && fresh && <View style={[s.dot, live && s.onAir]} />}
        <Text numberOfLines={1} style={[s.name, fresh && s.fresh]}>
          {room.name}
        </Text>
      </View>
    </Pressable>
  );
});

/**
 * Live replaces the count, and novelty is added to either. Three unseen statuses in "geral" read
 * "#geral, 3 status, novo", and a live one already seen reads "#geral, ao vivo".
 */
const tileLabel = (name: string, { live, count, unseen }: ChannelStatus): string =>
  `#${name}, ${live ? 'ao vivo' : `${count} status`}${unseen ? ', novo' : ''}`;

/** A gradient ring around a picture, which marks something unseen. */
function Ring({ on, children }: { on: boolean; children: ReactNode }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  // Each ring needs a gradient id of its own, as several are on screen together. React's ids can
  // contain punctuation, which is stripped so that the `url(#…)` reference stays valid.
  const gradient = useId().replace(/\W/g, '');
  return (
    <View style={s.ring}>
      {on && (
        <Svg aria-hidden viewBox="0 0 1 1" style={s.fill}>
          <LinearGradient id={gradient} x1={0} y1={1} x2={1} y2={0}>
            <Stop offset={0} stopColor={t.pr} />
            <Stop offset={0.5} stopColor="#f0a33a" />
            <Stop offset={1} stopColor={t.pr} />
          </LinearGradient>
          <Circle cx={0.5} cy={0.5} r={0.5} fill={`url(#${gradient})`} />
        </Svg>
      )}
      {children}
    </View>
  );
}

const makeStyles = styles((t, look) => {
  const { k } = compact(look === 'compact');
  return {
    strip: { gap: 6, paddingHorizontal: 12, paddingTop: 12 },
    tile: { alignItems: 'center', width: 76, paddingVertical: 4, borderRadius: t.radiusSm },
    ring: { alignItems: 'center', justifyContent: 'center', width: 62, height: 62 },
    fill: { position: 'absolute', inset: 0 },
    gap: { padding: 2.5, borderRadius: 99, backgroundColor: t.card },
    live: {
      position: 'absolute',
      bottom: -4,
      paddingHorizontal: 5,
      borderWidth: 2,
      borderColor: t.card,
      borderRadius: look === 'compact' ? 3 : 6,
      overflow: 'hidden',
      fontFamily: t.font,
      fontSize: 9,
      fontWeight: '700',
      color: readableOn(t.de),
      backgroundColor: t.de,
    },
    caption: { flexDirection: 'row', alignItems: 'center', gap: 4, maxWidth: '100%', marginTop: 4 },
    dot: { width: 5, height: 5, borderRadius: 3, backgroundColor: t.pr },
    onAir: { backgroundColor: t.de },
    name: { flexShrink: 1, fontFamily: t.mono, fontSize: 11.5 * k, color: t.mf },
    fresh: { color: t.fg },
  };
});
