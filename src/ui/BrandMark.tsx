/*
 * Draws the logo as a single stroke on a rounded square, scaled from `size`: at 34 the corners are
 * 10 and the drawing is 23.8 wide, while the path keeps its coordinates in a 24 by 24 box.
 */
import { View } from 'react-native';
import { Path, Svg } from '../platform/views/svg';

/** The product's logo. */
export function BrandMark({ size = 34 }: { size?: number }) {
  return (
    <View
      role="img"
      aria-label="Vorla"
      style={{
        width: size,
        height: size,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: Math.round(size * 0.3),
        backgroundColor: '#ffc800',
      }}
    >
      <Svg width={size * 0.7} height={size * 0.7} viewBox="0 0 24 24" fill="none">
        <Path d="M4 6l6.2 12.3a2 2 0 0 0 3.6 0L20 6" stroke="#141414" strokeWidth={3} strokeLinecap="round" />
      </Svg>
    </View>
  );
}
