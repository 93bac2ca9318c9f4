/*
 * Handles both ends of live reactions: a button that sends them and a strip where received ones
 * float up. An arriving reaction gets a random place, joins a list through `addFlutuante`, and is
 * drawn by its own animated component, which has itself removed when its animation finishes. The
 * button doesn't touch that list; it only calls `ctl.sendReaction`, once or on an interval while
 * the finger stays down.
 */
import { memo, useCallback, useEffect, useRef, useState } from 'react';
import { Animated, Easing, Platform, Pressable, StyleSheet, View } from 'react-native';
import { ignore } from '../../../base/ignore';
import { SHADE, Words } from '../../../media/screens/Darkroom';
import { Icon } from '../../../ui/Icon';
import { useReducedMotion } from '../../../ui/useReducedMotion';
import { LIVE_REACTIONS } from '../../live';
import { addFlutuante, LIVE_FLOAT_MS } from '../../liveView';
import type { Live } from '../../services/useLive';

const CALM_MS = 900;
const HOLD_MS = 350;
const REPEAT_MS = 220;

interface Floating {
  id: string;
  emoji: string;
  /** Random, from 0 to 1: where the reaction rises, and how far it sways. */
  x: number;
}

/** Everybody's reactions, rising at the right edge. */
export function FloatingReactions({ ctl }: Pick<Live, 'ctl'>) {
  const calm = !!useReducedMotion();
  const [items, setItems] = useState<Floating[]>([]);
  // Must keep its identity: `FloatingOne` has it in its effect's dependencies, so a new function
  // per render would stop and restart each rise.
  const remove = useCallback((id: string) => setItems((list) => list.filter((item) => item.id !== id)), []);
  useEffect(
    () =>
      ctl.onReaction(({ id, emoji }) => {
        // Made outside the updater, so that React may run the updater again without moving the
        // item.
        const item = { id, emoji, x: Math.random() };
        setItems((list) => addFlutuante(list, item));
      }),
    [ctl],
  );
  return (
    <View aria-hidden style={s.strip}>
      {items.map((item) => (
        <FloatingOne key={item.id} r={item} calm={calm} onEnd={remove} />
      ))}
    </View>
  );
}

const FloatingOne = memo(({ r, calm, onEnd }: { r: Floating; calm: boolean; onEnd(id: string): void }) => {
  const [way] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const rise = Animated.timing(way, {
      toValue: 1,
      duration: calm ? CALM_MS : LIVE_FLOAT_MS,
      easing: Easing.out(Easing.quad),
      useNativeDriver: Platform.OS !== 'web',
    });
    // `finished` is false when `stop` cuts the rise short, so the cleanup removes no item. If
    // `calm` changes midway, the next run goes on from the value reached.
    rise.start(({ finished }) => finished && onEnd(r.id));
    return () => rise.stop();
  }, [way, calm, onEnd, r.id]);

  const along = (inputRange: number[], outputRange: number[]) => way.interpolate({ inputRange, outputRange });
  // For x = 0.5 the sway is 14 + 11 = 25 and the distance from the right edge is 14 + 14 = 28. The
  // reaction is 25 to the right at a quarter of the way, centred at half, and 25 to the left at
  // three quarters.
  const sway = 14 + 22 * r.x;
  const motion = calm
    ? { opacity: along([0, 0.2, 0.8, 1], [0, 1, 1, 0]) }
    : {
        opacity: along([0, 0.1, 0.7, 1], [0, 1, 1, 0]),
        transform: [
          { translateY: along([0, 1], [0, -300]) },
          { translateX: along([0, 0.25, 0.5, 0.75, 1], [0, sway, 0, -sway, 0]) },
          { scale: along([0, 0.15, 1], [0.6, 1.1, 1]) },
        ],
      };
  return <Animated.Text style={[s.floating, { right: 14 + 28 * r.x }, motion]}>{r.emoji}</Animated.Text>;
});

/** Opens the choice of reactions. Holding a reaction repeats it; holding this button repeats the last one. */
export function ReactButton({ ctl }: Pick<Live, 'ctl'>) {
  const [isOpen, setOpen] = useState(false);
  // Outlives renders without causing any. The timer has to be shared this way, because press and
  // release may belong to different renders.
  const held = useRef({ emoji: LIVE_REACTIONS[0] as string, isSent: false, timer: undefined as Timer }).current;
  const send = (emoji: string) => {
    held.emoji = emoji;
    ignore(ctl.sendReaction(emoji));
  };
  const release = () => clearInterval(held.timer);
  // Stops a running repeat first, because overwriting `timer` would leave the older interval with
  // no way to clear it. It sends at once and then every 220 ms: a hold of 500 ms sends three
  // times, at 0, 220 and 440.
  const hold = (emoji: string) => {
    release();
    send(emoji);
    held.timer = setInterval(send, REPEAT_MS, emoji);
  };
  useEffect(() => () => clearInterval(held.timer), [held]);

  return (
    <View style={s.set}>
      {isOpen &&
        LIVE_REACTIONS.map((emoji) => (
          <Pressable
            key={emoji}
            role="button"
            aria-label={`Reagir com ${emoji}`}
            onPressIn={() => {
              // Tells `onPress`, which follows the release, that this press has already sent.
              held.isSent = true;
              hold(emoji);
            }}
            onPressOut={release}
            // A screen reader fires `onPress` without `onPressIn`.
            onPress={() => {
              if (!held.isSent) send(emoji);
              held.isSent = false;
            }}
            style={s.button}
          >
            <Words style={s.emoji}>{emoji}</Words>
          </Pressable>
        ))}
      <Pressable
        role="button"
        aria-label={isOpen ? 'Fechar reações' : 'Reagir'}
        aria-expanded={isOpen}
        delayLongPress={HOLD_MS}
        onPress={() => setOpen(!isOpen)}
        onLongPress={() => hold(held.emoji)}
        onPressOut={release}
        style={s.button}
      >
        {isOpen ? <Icon n="x" s={22} c="#fff" /> : <Words style={s.emoji}>{LIVE_REACTIONS[0]}</Words>}
      </Pressable>
    </View>
  );
}

type Timer = ReturnType<typeof setInterval> | undefined;

const s = StyleSheet.create({
  strip: { position: 'absolute', right: 0, bottom: 110, width: 90, height: 320, pointerEvents: 'none' },
  floating: { position: 'absolute', bottom: 0, fontSize: 28, color: '#fff' },
  set: { flexDirection: 'row', alignSelf: 'flex-end', maxWidth: '100%', borderRadius: 22, backgroundColor: SHADE },
  button: { alignItems: 'center', justifyContent: 'center', flexShrink: 1, width: 44, minHeight: 44, borderRadius: 22 },
  emoji: { fontSize: 22, userSelect: 'none' },
});
