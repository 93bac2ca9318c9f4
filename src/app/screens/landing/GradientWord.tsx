/*
 * Draws one headline word as SVG text filled with a horizontal gradient. The drawing is hidden
 * from screen readers, so the surrounding `View` carries the word as a heading.
 */
import { useId } from 'react';
import { View } from 'react-native';
import { Defs, LinearGradient, Stop, Svg, Text } from '../../../platform/views/svg';
import { DISPLAY } from '../../../themes/themeTokens';

const SIZE = 40;

/** A word of the headline, from cream to yellow. */
export function GradientWord({ word }: { word: string }) {
  // React's ids can contain punctuation such as colons; without it the id is plain enough for
  // `url(#…)`.
  const id = useId().replace(/\W/g, '');
  return (
    <View role="heading" aria-level={1} aria-label={word}>
      <Svg width={260} height={SIZE * 1.1} aria-hidden>
        <Defs>
          <LinearGradient id={id} x1="0" x2="1" y1="0" y2="0">
            <Stop offset="0" stopColor="#fff3c2" />
            <Stop offset="1" stopColor="#ffc800" />
          </LinearGradient>
        </Defs>
        <Text x={0} y={SIZE * 0.82} fontFamily={DISPLAY} fontSize={SIZE} fill={`url(#${id})`}>
          {word}
        </Text>
      </Svg>
    </View>
  );
}
