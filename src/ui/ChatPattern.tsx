/*
 * Fills its parent with a small svg tile that repeats, and lets touches through to what lies
 * around it.
 */
import { useId } from 'react';
import { StyleSheet, View } from 'react-native';
import { Circle, Defs, Path, Pattern, Rect, Svg } from '../platform/views/svg';
import type { ThemeSpec } from '../themes/themeOptions';

/**
 * Lines sit on half units so that a stroke of 1 covers one whole row: 27.5 fills 27 to 28.
 */
const TILES = {
  pontos: { size: 18, draw: (color: string) => <Circle cx={1.4} cy={1.4} r={1.2} fill={color} /> },
  grade: { size: 24, draw: (color: string) => <Path d="M0 .5h24M.5 0v24" stroke={color} /> },
  listras: { size: 28, draw: (color: string) => <Path d="M0 27.5h28" stroke={color} /> },
};

/** The pattern behind a conversation; it fills whatever holds it. */
export function ChatPattern({ kind, color }: { kind: ThemeSpec['chatBg']; color: string }) {
  // The id is unique to the instance, so two patterns on a page don't mix. Characters that could
  // break the `url(#…)` reference are removed. The hook must stay above the early return.
  const id = useId().replace(/\W/g, '');
  if (kind === 'liso') return null;
  const { size, draw } = TILES[kind];
  return (
    <View aria-hidden style={[StyleSheet.absoluteFill, { pointerEvents: 'none' }]}>
      <Svg width="100%" height="100%">
        <Defs>
          <Pattern id={id} width={size} height={size} patternUnits="userSpaceOnUse">
            {draw(color)}
          </Pattern>
        </Defs>
        <Rect width="100%" height="100%" fill={`url(#${id})`} />
      </Svg>
    </View>
  );
}
