import { type ReactNode, useEffect, useState } from 'react';
import { AccessibilityInfo, Animated } from 'react-native';
import { addListener } from '../../base/listeners';

const shown = new Set<(offsets: number[], ms: number) => void>();

/** Shakes the app sideways through these offsets, unless the device has reduced motion on. */
export async function shake(offsets: number[], ms: number): Promise<void> {
  if (await AccessibilityInfo.isReduceMotionEnabled().catch(() => false)) return;
  for (const move of shown) move(offsets, ms);
}

/** Moves its children with `shake`. A modal is a native window of its own, and needs a `Shakeable` of its own. */
export function Shakeable({ children }: { children: ReactNode }): ReactNode {
  const [offset] = useState(() => new Animated.Value(0));
  useEffect(
    () =>
      addListener(shown, (offsets, ms) => {
        const duration = ms / offsets.length;
        // This also stops a shake that still runs.
        offset.setValue(0);
        const moves = offsets.map((toValue) => Animated.timing(offset, { toValue, duration, useNativeDriver: true }));
        Animated.sequence(moves).start();
      }),
    [offset],
  );
  return <Animated.View style={{ flex: 1, transform: [{ translateX: offset }] }}>{children}</Animated.View>;
}
