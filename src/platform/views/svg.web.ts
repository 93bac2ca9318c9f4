// A browser has SVG elements of its own; the library that a phone needs would be a twelfth of the first bundle.
import type { ReactNode } from 'react';
// @ts-expect-error: only the browser's React Native has it
import { unstable_createElement as createElement } from 'react-native';

const element =
  (tag: string) =>
  (props: object): ReactNode =>
    createElement(tag, props);

export const Svg = element('svg');
export const Text = ({ fontFamily, ...props }: { fontFamily?: string }): ReactNode =>
  createElement('text', { ...props, style: { fontFamily } });

export const [Circle, Ellipse, Line, Path, Rect] = ['circle', 'ellipse', 'line', 'path', 'rect'];
export const [Defs, Pattern] = ['defs', 'pattern'];
export const [LinearGradient, RadialGradient, Stop] = ['linearGradient', 'radialGradient', 'stop'];
