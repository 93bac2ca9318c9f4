/*
 * Draws a slider and turns dragging, arrow keys and accessibility actions into values between
 * `min` and `max`. It keeps no value of its own: onChange reports each move, the owner passes the
 * new value back, and onEnd closes the change.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { clamp } from '../../../base/numbers';
import { sliderFraction, sliderValue } from '../../range';
import { ACCENT } from '../Darkroom';
import { dragged, onArrows, useDrag } from './useDrag';

export interface SliderProps {
  value: number;
  min: number;
  max: number;
  step?: number;
  label: string;
  /** While it moves. */
  onChange(value: number): void;
  /**
   * When a drag ends or after a single nudge, with the last value that onChange was given.
   */
  onEnd(value: number): void;
}

const ACTIONS = [{ name: 'increment' }, { name: 'decrement' }];

/** Its track is filled from zero to the value. */
export function Slider({ value, min, max, step = 1, label, onChange, onEnd }: SliderProps) {
  const [width, setWidth] = useState(0);
  const drag = useDrag((x) => {
    // Kept outside React state, so that `end` can report the last value without waiting for a
    // render.
    let reached = value;
    const move = (dx: number) => {
      reached = sliderValue(x + dx, width, min, max, step);
      onChange(reached);
    };
    // Moves at first touch, so a tap on the track already sets the value there.
    move(0);
    return { move, end: () => onEnd(reached) };
  });
  const nudge = (by: number) => {
    const next = clamp(value + by, min, max);
    onChange(next);
    onEnd(next);
  };
  // A twentieth of the range, but no less than one step: from -180 to 180 it is 18.
  const stride = Math.max(step, (max - min) / 20);

  // Zero may lie inside the track, so the fill runs left of it for negative values and right of it
  // for positive ones.
  const zero = sliderFraction(0, min, max) * width;
  const at = sliderFraction(value, min, max) * width;
  return (
    <View
      {...drag}
      {...onArrows((dx, dy) => nudge((dx - dy) * step))}
      accessible
      role="slider"
      aria-label={label}
      aria-valuemin={min}
      aria-valuemax={max}
      aria-valuenow={Math.round(value)}
      accessibilityActions={ACTIONS}
      onAccessibilityAction={({ nativeEvent }) => nudge(nativeEvent.actionName === 'increment' ? stride : -stride)}
      onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
      style={[s.area, dragged('pointer')]}
    >
      <View style={s.track} />
      <View style={[s.track, s.fill, { left: Math.min(zero, at), width: Math.abs(at - zero) }]} />
      <View style={[s.thumb, { left: at - 11 }]} />
    </View>
  );
}

const s = StyleSheet.create({
  area: { flex: 1, height: 40, marginHorizontal: 11, borderRadius: 8 },
  track: {
    position: 'absolute',
    top: 18,
    width: '100%',
    height: 4,
    borderRadius: 2,
    backgroundColor: '#3a3c44',
    pointerEvents: 'none',
  },
  fill: { backgroundColor: ACCENT },
  thumb: {
    position: 'absolute',
    top: 9,
    width: 22,
    height: 22,
    borderRadius: 11,
    backgroundColor: '#fff',
    pointerEvents: 'none',
  },
});
