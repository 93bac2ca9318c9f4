import { StyleSheet, View, type ViewStyle } from 'react-native';
import type * as native from './SlideIn';

/**
 * Can be focused as a whole, so that a screen reader begins with the dialog. As a group it has no name of its own: a
 * plain view's would be all that is in it.
 */
export const SlideIn: typeof native.SlideIn = ({ style, ...props }) => {
  const still = matchMedia('(prefers-reduced-motion: reduce)').matches;
  return <View role="group" tabIndex={-1} {...props} style={[s.whole, !still && s.coming, style]} />;
};

const s = StyleSheet.create({
  whole: { outlineWidth: 0 },
  coming: {
    animationKeyframes: { from: { transform: 'translateY(40vh)', opacity: 0 } },
    animationDuration: '220ms',
    animationTimingFunction: 'cubic-bezier(0.33, 1, 0.68, 1)',
  } as ViewStyle,
});
