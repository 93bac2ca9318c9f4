/*
 * Splits the motion over two nested views, since the endless drift and the fade both set
 * `transform` and would override each other on one: a browser animation moves the outer view, a
 * CSS transition the inner.
 */
import { type ComponentRef, useEffect, useRef } from 'react';
import { View, type ViewStyle } from 'react-native';
import type * as native from './FloatingView';

export const FloatingView: typeof native.FloatingView = ({ tilt, period, still, shown, fadeMs, style, children }) => {
  const node = useRef<ComponentRef<typeof View>>(null);
  useEffect(() => {
    if (still) return;
    const end = (y: number, lean: number) => ({ transform: `translateY(${y}px) rotate(${tilt + lean}deg)` });
    // The negative delay starts the drift halfway through its first leg, at 0px and the plain
    // tilt: a `period` of 4000 begins as if 2000 ms had passed.
    const float = (node.current as unknown as HTMLElement).animate([end(-6, -0.9), end(6, 0.9)], {
      duration: period,
      delay: -period / 2,
      direction: 'alternate',
      iterations: Number.POSITIVE_INFINITY,
      easing: 'cubic-bezier(0.37, 0, 0.63, 1)',
    });
    return () => float.cancel();
  }, [tilt, period, still]);

  const fade = {
    opacity: shown ? 1 : 0,
    transform: shown ? [] : [{ translateY: 14 }, { scale: 0.94 }],
    transitionProperty: 'opacity, transform',
    transitionDuration: `${still ? 0 : fadeMs}ms`,
    transitionTimingFunction: shown ? 'cubic-bezier(0.33, 1, 0.68, 1)' : 'cubic-bezier(0.11, 0, 0.5, 0)',
  } as ViewStyle;
  return (
    <View ref={node} style={[style, { transform: [{ rotate: `${tilt}deg` }] }]}>
      <View style={fade}>{children}</View>
    </View>
  );
};
