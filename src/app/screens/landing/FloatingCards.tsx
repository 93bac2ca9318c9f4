/*
 * Lays sample cards out in slots computed from the measured space, and swaps their designs on a
 * timer. The parent decides which design each slot should have; each `FloatingSlot` follows by
 * itself, fading the old card out before it shows the new one. With reduced motion there is no
 * timer.
 */
import { useEffect, useState } from 'react';
import { View } from 'react-native';
import { FloatingView } from '../../../platform/views/FloatingView';
import { useReducedMotion } from '../../../ui/useReducedMotion';
import { nextDesigns, nextTurn, type Slot, slotsIn } from '../../cardSlots';
import { CardDesign } from './CardDesign';

/**
 * Leaves room for a whole swap: 420 out and 560 in take 980 ms.
 */
const CHANGE_MS = 2600;
const FADE_OUT_MS = 420;
const FADE_IN_MS = 560;

/** Samples of what happens in the app, floating in the space that they are given. */
export function FloatingCards() {
  // Zero until the first layout, which yields no slots. Changes under one pixel keep the old
  // object, avoiding a needless render.
  const [size, setSize] = useState({ width: 0, height: 0 });
  const [{ designs }, setCards] = useState({ designs: [0, 1, 2, 3, 4], turn: 0 });
  // An answer that is not known yet counts as reduced motion, so nothing moves too early.
  const still = useReducedMotion() !== false;
  const slots = size.height ? slotsIn(size.width, size.height) : [];
  const count = slots.length;

  useEffect(() => {
    if (still || !count) return;
    const timer = setInterval(
      () =>
        setCards((now) => ({
          designs: nextDesigns(now.designs, count, now.turn, Math.random),
          turn: nextTurn(now.turn, count),
        })),
      CHANGE_MS,
    );
    return () => clearInterval(timer);
  }, [still, count]);

  return (
    <View
      style={{ flex: 1 }}
      pointerEvents="none"
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      onLayout={({ nativeEvent: { layout } }) =>
        setSize((old) =>
          Math.abs(old.width - layout.width) < 1 && Math.abs(old.height - layout.height) < 1 ? old : layout,
        )
      }
    >
      {slots.map((slot, place) => (
        <FloatingSlot key={slot.period} slot={slot} design={designs[place]!} still={still} />
      ))}
    </View>
  );
}

function FloatingSlot({ slot, design, still }: { slot: Slot; design: number; still: boolean }) {
  const { left, top, width, tilt, period } = slot;
  // Lags behind `design`: while the two differ, the old card is still drawn and fades out.
  const [shown, setShown] = useState(design);
  useEffect(() => {
    const timer = setTimeout(() => setShown(design), still ? 0 : FADE_OUT_MS);
    return () => clearTimeout(timer);
  }, [design, still]);
  const settled = shown === design;
  return (
    <FloatingView
      style={{ position: 'absolute', left, top, width }}
      tilt={tilt}
      period={period}
      still={still}
      shown={settled}
      fadeMs={settled ? FADE_IN_MS : FADE_OUT_MS}
    >
      <CardDesign design={shown} />
    </FloatingView>
  );
}
