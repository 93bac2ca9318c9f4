/*
 * Draws three blurred ellipses and, over them, rows of dots that fade towards the bottom, in one
 * SVG that takes no touches.
 */
import { useId } from 'react';
import { StyleSheet } from 'react-native';
import { Defs, Ellipse, Line, RadialGradient, Stop, Svg } from '../../../platform/views/svg';

/**
 * Each row is a single dashed line: dashes of 0.01 with round caps become dots 2 wide, 22 apart.
 * From x = 11 to 420 that makes 19 dots, the last at 407.
 */
const DOT_STEP = 22;
const DOTS_RIGHT = 420;
const DOTS_BOTTOM = 340;
/**
 * 340 / 22 gives 15 whole rows, from y = 11 to y = 319. Their opacity falls from about 0.087 to
 * 0.006.
 */
const DOT_ROWS = Array.from({ length: Math.floor(DOTS_BOTTOM / DOT_STEP) }, (_, row) => DOT_STEP * (row + 0.5));

/** Soft lights and a grid of dots behind the sign-in page. */
export function Backdrop({ accent }: { accent: string }) {
  // React's ids can hold punctuation, which is removed for use in `url(#…)`. The prefix keeps the
  // gradients of two backdrops apart.
  const id = useId().replace(/\W/g, '');
  const glows = [
    { color: accent, strength: 0.55, cx: '85%', cy: '8%', rx: '108%', ry: '38%' },
    { color: '#4f5bd5', strength: 0.38, cx: '0%', cy: '44%', rx: '92%', ry: '36%' },
    { color: '#e0484b', strength: 0.22, cx: '100%', cy: '62%', rx: '77%', ry: '28%' },
  ];
  return (
    <Svg style={StyleSheet.absoluteFill} width="100%" height="100%" pointerEvents="none" aria-hidden>
      <Defs>
        {glows.map(({ color, strength }, glow) => (
          <RadialGradient key={color} id={`${id}${glow}`}>
            <Stop offset="0" stopColor={color} stopOpacity={strength} />
            <Stop offset="0.7" stopColor={color} stopOpacity="0" />
          </RadialGradient>
        ))}
      </Defs>
      {glows.map(({ color, cx, cy, rx, ry }, glow) => (
        <Ellipse key={color} cx={cx} cy={cy} rx={rx} ry={ry} fill={`url(#${id}${glow})`} />
      ))}
      {DOT_ROWS.map((y) => (
        <Line
          key={y}
          x1={DOT_STEP / 2}
          x2={DOTS_RIGHT}
          y1={y}
          y2={y}
          stroke="#fff"
          strokeOpacity={0.09 * (1 - y / DOTS_BOTTOM)}
          strokeWidth={2}
          strokeLinecap="round"
          strokeDasharray={[0.01, DOT_STEP - 0.01]}
        />
      ))}
    </Svg>
  );
}
