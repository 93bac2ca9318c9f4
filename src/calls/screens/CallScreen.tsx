/*
 * Lays out a call in progress: the head with title and status, an error if there is one, the
 * people, passing reactions, the newest chat line and the controls. What it shows comes from
 * `state` and the props, and presses go to `call` or to the callbacks. Its one piece of upkeep is
 * the timer that clears old reactions. The ticking status is a component apart, so a second
 * passing doesn't redraw the people.
 */
import { Text, View } from 'react-native';
import { withTurnsClosed } from '../../base/strings';
import { roleSymbol } from '../../text/modeTable';
import { Icon } from '../../ui/Icon';
import { IconBtn } from '../../ui/IconBtn';
import { styles, useStyles } from '../../ui/theme';
import { useClock } from '../../ui/useClock';
import { useEvery } from '../../ui/useEvery';
import type { CallState } from '../callState';
import { reactionPlace } from '../layout';
import type { CallController } from '../services/CallController';
import { type CallChatLine, callStatusText } from '../texts';
import { Controls } from './Controls';
import { Grid } from './Grid';
import { CALL } from './palette';
import { Stage } from './Stage';

/**
 * Of nine reactions the last six are drawn, and with fewer than six all of them are. Each is
 * placed from its `id` alone, not from its position in the list, so the others needn't move when
 * an old one goes.
 */
const REACTIONS_SHOWN = 6;
const MEMBERS_ONLY = '#6fd0a8';

interface Props {
  call: CallController;
  state: CallState;
  title: string;
  /**
   * Put in front of the status with a dot between them. When it is missing or empty, the dot goes
   * too.
   */
  subtitle?: string;
  onMinimize(): void;
  /**
   * Without it, each person gets an empty role symbol.
   */
  power?(id: string): number;
  membersOnly?: boolean;
  /** The newest message of the call's room. */
  chat?: CallChatLine | null;
  /**
   * Without it, the controls offer no effects. `Calling` passes it only while the call is
   * connected.
   */
  onEffect?(emoji: string): void;
}

/** A call in progress: who is in it, and its controls. */
export function CallScreen({ call, state, title, subtitle, onMinimize, power, membersOnly, chat, onEffect }: Props) {
  const s = useStyles(makeStyles);
  const { tiles, reactions, error } = state;
  // The third argument switches the timer on while there are reactions, so it rests once
  // `pruneReactions` has removed the last one.
  useEvery(500, () => call.pruneReactions(), reactions.length > 0);
  // One shared screen among the tiles is enough to choose `Stage`. The two are different
  // components, so React mounts the other afresh when sharing starts or ends, and whatever local
  // state the first one held is lost.
  const People = tiles.some(({ screen }) => screen) ? Stage : Grid;
  return (
    <>
      <View style={s.head}>
        <IconBtn n="chevD" label="Minimizar a chamada" size={40} color={CALL.text} onPress={onMinimize} />
        <View style={s.titles}>
          <Text role="heading" numberOfLines={1} style={s.title}>
            {title}
          </Text>
          <Status state={state} subtitle={subtitle} />
        </View>
        {membersOnly && (
          <View role="img" aria-label="Só membros" style={s.badge}>
            <Icon n="lock" s={12} c={MEMBERS_ONLY} />
            <Text style={s.badgeText}>só membros</Text>
          </View>
        )}
      </View>
      {!!error && (
        <Text role="alert" accessibilityLiveRegion="assertive" style={s.error}>
          {error}
        </Text>
      )}
      <People tiles={tiles} symbolOf={(id) => (power ? roleSymbol(power(id)) : '')} />
      <View aria-live="polite" style={s.reactions}>
        {reactions.slice(-REACTIONS_SHOWN).map(({ id, from, emoji }) => (
          <View key={id} style={[s.reaction, { left: `${reactionPlace(id)}%` }]}>
            <Text style={s.emoji}>{emoji}</Text>
            <Sender name={tiles.find((tile) => tile.id === from)?.name} />
          </View>
        ))}
      </View>
      {chat && (
        <Text numberOfLines={1} style={s.chat}>
          {!!chat.who && <Text style={s.who}>{withTurnsClosed(chat.who)}: </Text>}
          {chat.text}
        </Text>
      )}
      <Controls call={call} state={state} onEffect={onEffect} />
    </>
  );
}

/** A component of its own, so that the clock redraws nothing else. */
function Status({ state, subtitle }: Pick<Props, 'state' | 'subtitle'>) {
  // Takes the whole `state`, since the text depends on the status, the number of tiles and the
  // time.
  const s = useStyles(makeStyles);
  const isConnected = state.status === 'connected';
  // Ticks while connected, also when the person is alone and the text is not treated as a clock.
  const now = useClock(1000, isConnected);
  // A screen reader would read out a clock each second.
  const isClock = isConnected && !state.alone;
  // The region is silent only for the running clock. In any other status, or alone in a connected
  // call, a change of the text is announced.
  return (
    <Text accessibilityLiveRegion={isClock ? 'none' : 'polite'} numberOfLines={1} style={s.status}>
      {subtitle && `${subtitle} · `}
      {callStatusText(state, state.tiles.length, now)}
    </Text>
  );
}

/**
 * The name is looked up among the current tiles on each render. Once the sender has left, nothing
 * is found and the emoji stays without a label.
 */
function Sender({ name }: { name?: string }) {
  const s = useStyles(makeStyles);
  if (!name) return null;
  return (
    <Text numberOfLines={1} style={s.sender}>
      {name}
    </Text>
  );
}

/**
 * The colours come from the call's palette and fixed values, so the screen looks the same in each
 * theme; only the font is the theme's. The layer of reactions is positioned over the rest and
 * takes no pointer events, so presses reach what lies beneath it.
 */
const makeStyles = styles((t) => {
  // Spread into the text styles below. The fixed direction keeps a line running from left to right
  // even when a name is in a right-to-left script.
  const font = { fontFamily: t.font, writingDirection: 'ltr' } as const;
  return {
    head: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingLeft: 8, paddingRight: 12, paddingVertical: 10 },
    titles: { flex: 1, gap: 1 },
    title: { ...font, fontSize: 17, fontWeight: '700', color: CALL.text },
    status: { ...font, fontSize: 12.5, fontVariant: ['tabular-nums'], color: CALL.quiet },
    badge: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 4,
      paddingHorizontal: 9,
      paddingVertical: 4,
      borderRadius: 99,
      backgroundColor: 'rgba(47,158,106,0.2)',
    },
    badgeText: { ...font, fontSize: 11.5, fontWeight: '600', color: MEMBERS_ONLY },
    error: { ...font, paddingHorizontal: 16, paddingBottom: 8, fontSize: 13, color: CALL.error },
    reactions: { position: 'absolute', left: 0, right: 0, bottom: 150, height: 120, pointerEvents: 'none' },
    reaction: { position: 'absolute', top: 0, alignItems: 'center', maxWidth: '20%' },
    emoji: { fontSize: 44 },
    sender: {
      ...font,
      maxWidth: '100%',
      paddingHorizontal: 7,
      paddingVertical: 2,
      borderRadius: 9,
      fontSize: 11.5,
      color: '#fff',
      backgroundColor: CALL.shade,
    },
    chat: { ...font, paddingHorizontal: 16, paddingTop: 8, fontSize: 13.5, color: CALL.quiet },
    who: { fontWeight: '700', color: '#fff' },
  };
});
