/*
 * Draws a blue scalloped seal with a white tick, scaled to `s` from a box of 24 units.
 */
import { View } from 'react-native';
import { Path, Svg } from '../../platform/views/svg';

const SCALLOPS = 8;

/**
 * Nine points make eight arcs: the last, at 382.5°, falls on the first, at 22.5°, and closes the
 * outline. The path begins `M20.87 15.67A4 4 0 0 1 15.67 20.87`.
 */
const SEAL = Array.from({ length: SCALLOPS + 1 }, (_, n) => {
  const angle = (2 * Math.PI * (n + 0.5)) / SCALLOPS;
  const point = [Math.cos(angle), Math.sin(angle)].map((share) => (12 + 9.6 * share).toFixed(2)).join(' ');
  return n ? `A4 4 0 0 1 ${point}` : `M${point}`;
}).join('');

export const VerifiedBadge = ({ s = 16 }: { s?: number }) => (
  <View role="img" accessible aria-label="Verificado" style={{ marginLeft: 4 }}>
    <Svg aria-hidden width={s} height={s} viewBox="0 0 24 24" fill="none">
      <Path d={SEAL} fill="#1d9bf0" />
      <Path d="M7.6 12.3l3 3 5.8-6" stroke="#fff" strokeWidth={2.2} strokeLinecap="round" strokeLinejoin="round" />
    </Svg>
  </View>
);
