import { type ReactNode, useEffect } from 'react';
import { Animated, Easing, useAnimatedValue, type ViewStyle } from 'react-native';

interface Props {
  /** In degrees. */
  tilt: number;
  /** From one end of the drift to the other, in ms. */
  period: number;
  still: boolean;
  /** Fades out while false, within `fadeMs`. */
  shown: boolean;
  fadeMs: number;
  style: ViewStyle;
  children: ReactNode;
}

/** Lets its children float gently and fade in and out, by native animations that cost the JavaScript thread nothing. */
export function FloatingView({ tilt, period, still, shown, fadeMs, style, children }: Props) {
  const float = useAnimatedValue(0.5);
  const fade = useAnimatedValue(1);

  useEffect(() => {
    if (still) return;
    const leg = (toValue: number, duration: number) =>
      Animated.timing(float, { toValue, duration, easing: Easing.inOut(Easing.sin), useNativeDriver: true });
    const loop = Animated.loop(Animated.sequence([leg(1, period / 2), leg(0, period), leg(0.5, period / 2)]));
    loop.start();
    return () => {
      loop.stop();
      float.setValue(0.5);
    };
  }, [float, period, still]);

  useEffect(() => {
    if (still) return fade.setValue(1);
    Animated.timing(fade, {
      toValue: shown ? 1 : 0,
      duration: fadeMs,
      easing: shown ? Easing.out(Easing.cubic) : Easing.in(Easing.quad),
      useNativeDriver: true,
    }).start();
  }, [fade, fadeMs, shown, still]);

  const between = (value: Animated.Value, from: number | string, to: number | string) =>
    value.interpolate({ inputRange: [0, 1], outputRange: [from, to] as string[] });
  const transform = [
    { translateY: Animated.add(between(float, -6, 6), between(fade, 14, 0)) },
    { rotate: between(float, `${tilt - 0.9}deg`, `${tilt + 0.9}deg`) },
    { scale: between(fade, 0.94, 1) },
  ];
  return <Animated.View style={[style, { opacity: fade, transform }]}>{children}</Animated.View>;
}
