/*
 * Shows what is going on in one channel as a strip of round highlights above a list of cards
 * grouped under headings. Room, voice settings and current talkers feed one activity hook, whose
 * items are then split into highlights and sections. A single minute-based `now` serves both the
 * choice of highlights and the time wording on the cards. Bubbles and cards draw the same items,
 * share their colour, icon and live wording, and get their press handler from `opener`, so an item
 * leads to the same place from either.
 */
import { FlatList, Pressable, ScrollView, Text, View } from 'react-native';
import type { AppContext } from '../../../app/context';
import { MINUTE } from '../../../base/calendar';
import { dotted } from '../../../base/strings';
import { phoneOf } from '../../../calls/services/Phone';
import { useRoom } from '../../../chat/services/useRoom';
import type { ThemeTokens } from '../../../themes/themeTokens';
import { AvatarStack } from '../../../ui/AvatarStack';
import { ChanBadge } from '../../../ui/ChanBadge';
import { Count } from '../../../ui/Count';
import { cardStyle } from '../../../ui/card';
import { EmptyList } from '../../../ui/EmptyList';
import { Failed } from '../../../ui/Failed';
import { fontOf } from '../../../ui/font';
import { Icon } from '../../../ui/Icon';
import { ink } from '../../../ui/ink';
import { RoomHead } from '../../../ui/TopBar';
import { styles, useStyles, useTheme } from '../../../ui/theme';
import { useClock } from '../../../ui/useClock';
import { useSession } from '../../../ui/useSession';
import { Waiting } from '../../../ui/Waiting';
import { type ActivityItem, activityHighlights, activitySections, activityWhen, isVoice } from '../../activity';
import { useChannelActivity } from '../../services/useChannelActivity';
import { useTalking } from '../../services/useTalking';

/**
 * `Bubble` and `Card` index this by an item's kind with no fallback, so a new kind needs an entry
 * here before it can be drawn. `as const` keeps the icon names as literal types instead of
 * widening them to `string`.
 */
const KINDS = {
  call: { icon: 'phone', verb: 'Entrar' },
  voice: { icon: 'volume', verb: 'Entrar' },
  event: { icon: 'calendar', verb: 'Ver' },
  forum: { icon: 'forum', verb: 'Abrir' },
} as const;

/**
 * Only events change colour when live; calls and voice sessions share `t.ok` whatever their state.
 * The result must be a six-digit hex colour, because callers append two alpha digits to it:
 * `#3366cc` becomes `#3366cc24`, about 14% opaque (0x24 = 36 of 255), or `#3366cc80`, about half.
 */
function colorOf({ kind, live }: ActivityItem, t: ThemeTokens): string {
  if (kind === 'event') return live ? t.de : t.prt;
  return kind === 'forum' ? t.wa : t.ok;
}

/**
 * Asked for only when the item is live; anything `isVoice` doesn't accept, such as an event, gets
 * the second wording.
 */
const liveWord = (item: ActivityItem) => (isVoice(item) ? 'AO VIVO' : 'AGORA');

/** What goes on in a channel: voices, events and the forum's latest. */
export default function ChannelFeed({ app, roomId }: { app: AppContext; roomId: string }) {
  const { session, nav } = app;
  const s = useStyles(makeStyles);
  const room = useRoom(session, roomId);
  const hasSessions = useSession(session, (of) => of.community(roomId).voice.on);
  const { items, loaded, error, reload } = useChannelActivity(app, roomId, useTalking(app, room, hasSessions));
  // The minute clock's reading goes through `serverNow` once per render. Highlights and card times
  // use this same value, so they can't disagree about what is current.
  const now = session.serverNow(useClock(MINUTE));
  const highlights = activityHighlights(items, now);

  // Builds a handler for an item instead of acting at once, so it can be called during render.
  // Forum and event items must carry a `ref`, the id of the post or event, as the `!` only
  // silences the type check. For calls and voice it is passed on as it is, even when undefined.
  const opener = ({ kind, ref }: ActivityItem) => {
    if (kind === 'forum') return () => nav.push({ k: 'topic', roomId, postId: ref! });
    if (kind === 'event') return () => nav.push({ k: 'event', roomId, eventId: ref! });
    return () => phoneOf(app).startCall(roomId, false, ref);
  };

  // The list's data mixes strings, drawn as headings, with items, drawn as cards. A heading is
  // keyed by its text behind `h:`, which keeps it apart from an item keyed by the bare word, but
  // two sections with the same heading would collide. The empty notice waits for `loaded`, so a
  // slow first load isn't mistaken for a quiet channel, and an error shows up here only while
  // nothing has loaded yet.
  return (
    <View style={s.screen}>
      <RoomHead
        mono
        onBack={nav.back}
        lead={room && <ChanBadge session={session} name={room.name} avatar={room.avatar} size={28} />}
        title={room?.name ?? 'canal'}
        sub="Agora no canal"
      />
      {!loaded && (error ? <Failed text={error} onRetry={reload} /> : <Waiting />)}
      {loaded && !items.length && (
        <EmptyList
          icon="sparkles"
          title="Nada acontecendo agora"
          text="Voz, eventos e posts do fórum do canal aparecem aqui."
        />
      )}
      <FlatList
        data={activitySections(items)}
        keyExtractor={(item) => (typeof item === 'string' ? `h:${item}` : item.key)}
        initialNumToRender={12}
        maxToRenderPerBatch={12}
        windowSize={7}
        removeClippedSubviews
        contentContainerStyle={s.list}
        ListHeaderComponent={
          highlights.length ? (
            <ScrollView horizontal style={s.top} contentContainerStyle={s.bubbles}>
              {highlights.map((item) => (
                <Bubble key={item.key} item={item} onPress={opener(item)} />
              ))}
            </ScrollView>
          ) : undefined
        }
        renderItem={({ item }) =>
          typeof item === 'string' ? (
            <Text role="heading" aria-level={2} style={s.section}>
              {item}
            </Text>
          ) : (
            <Card item={item} when={activityWhen(item, now)} onPress={opener(item)} />
          )
        }
      />
    </View>
  );
}

/**
 * `onPress` arrives already bound to its item by `opener`, so neither component below has to know
 * about navigation.
 */
interface ItemProps {
  item: ActivityItem;
  onPress(): void;
}

/**
 * The chip on the ring shows the live word if there is one, and otherwise the count. `!!count`
 * matters: a bare 0 would be handed to React Native as text outside a `Text`, which is an error,
 * while `false` draws nothing.
 */
function Bubble({ item, onPress }: ItemProps) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { kind, title, live, count } = item;
  const color = colorOf(item, t);
  return (
    <Pressable role="button" aria-label={title} onPress={onPress} style={s.bubble}>
      <View style={[s.ring, { borderColor: color }]}>
        <View style={[s.disc, { backgroundColor: `${color}24` }]}>
          <Icon n={KINDS[kind].icon} s={24} c={color} />
        </View>
        <View style={s.onRing}>
          {live ? <Count label={liveWord(item)} color={color} /> : !!count && <Count label={`${count}`} color={t.mf} />}
        </View>
      </View>
      <Text numberOfLines={2} style={s.caption}>
        {kind === 'call' ? 'Chamada' : title}
      </Text>
    </Pressable>
  );
}

/**
 * The whole card is one button and the verb at its right is plain text, not a second target. The
 * spoken label skips empty parts: title `Ensaio` with no detail and the time `hoje` reads `Ensaio,
 * hoje`.
 */
function Card({ item, when, onPress }: ItemProps & { when: string }) {
  const s = useStyles(makeStyles);
  const t = useTheme();
  const { kind, title, detail, live, fresh, people } = item;
  const color = colorOf(item, t);
  // Live and fresh are independent, so both chips can stand before the title, which then shrinks
  // to what is left of its single line. The live border comes later in the style array and so
  // overrides the border colour from `s.card`.
  return (
    <Pressable
      role="button"
      aria-label={[title, detail, when].filter(Boolean).join(', ')}
      onPress={onPress}
      style={[s.card, live && { borderColor: `${color}80` }]}
    >
      <View style={[s.tile, { backgroundColor: `${color}24` }]}>
        <Icon n={KINDS[kind].icon} s={19} c={color} />
      </View>
      <View style={s.words}>
        <View style={s.firstLine}>
          {live && <Count label={liveWord(item)} color={color} />}
          {fresh && <Count label="NOVO" color={t.pr} />}
          <Text numberOfLines={1} style={s.title}>
            {kind === 'voice' ? `Sessão: ${title}` : title}
          </Text>
        </View>
        <Text numberOfLines={1} style={s.detail}>
          {dotted(detail, when)}
        </Text>
        {people && <AvatarStack people={people} size={22} max={5} />}
      </View>
      <Text style={[s.verb, { color: ink(color, t) }]}>{KINDS[kind].verb}</Text>
    </Pressable>
  );
}

/**
 * The sizes depend on each other. A ring of 64 with a 2.5 border has 59 inside, so a disc of 53
 * leaves a gap of 3 all round. The chip's box is as wide as the bubble (76) and is centred over
 * the narrower ring. Its -9 counts from inside the border, so it hangs 6.5 below the ring and
 * stays within the gap of 10 above the caption.
 */
const makeStyles = styles((t, look) => {
  const f = fontOf(t, look);
  const centred = { alignItems: 'center', justifyContent: 'center' } as const;
  return {
    screen: { flex: 1, backgroundColor: t.bg },
    list: { paddingBottom: 24 },
    top: { borderBottomWidth: 1, borderBottomColor: t.bd, backgroundColor: t.card },
    bubbles: { gap: 6, padding: 12 },
    bubble: { alignItems: 'center', gap: 10, width: 76, borderRadius: t.radiusSm },
    ring: { ...centred, width: 64, height: 64, borderWidth: 2.5, borderRadius: 32 },
    disc: { ...centred, width: 53, height: 53, borderRadius: 27 },
    onRing: { position: 'absolute', bottom: -9, alignItems: 'center', width: 76 },
    caption: f(11.5, { alignSelf: 'stretch', textAlign: 'center' }),
    section: f(11.5, {
      marginTop: 18,
      marginHorizontal: 16,
      fontWeight: '700',
      letterSpacing: 0.9,
      textTransform: 'uppercase',
      color: t.mf,
    }),
    card: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      marginTop: 8,
      marginHorizontal: 12,
      padding: 12,
      ...cardStyle(t),
    },
    tile: { ...centred, width: 40, height: 40, borderRadius: t.radiusSm },
    words: { flex: 1, gap: 3 },
    firstLine: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    title: f(15, { flexShrink: 1, fontWeight: '700' }),
    detail: f(12.5, { color: t.mf }),
    verb: f(13, { fontWeight: '700' }),
  };
});
