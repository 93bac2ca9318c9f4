/*
 * Runs one value from 1 to 0 on mount and maps it to a downward shift that shrinks to none.
 */
import { useEffect, useState } from 'react';
import { Animated, Easing, useWindowDimensions, type ViewProps } from 'react-native';

/** The content of a dialog, which slides in from below. */
export function SlideIn({ style, ...props }: ViewProps) {
  const { height } = useWindowDimensions();
  const [away] = useState(() => new Animated.Value(1));
  useEffect(() => {
    Animated.timing(away, {
      toValue: 0,
      duration: 220,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: true,
    }).start();
  }, [away]);
  // In a window 800 high the content starts 400 lower. As `away` is only a fraction, a new height
  // needs no new animation.
  const translateY = away.interpolate({ inputRange: [0, 1], outputRange: [0, height / 2] });
  return <Animated.View {...props} style={[style, { transform: [{ translateY }] }]} />;
}
