import { clamp } from '../base/numbers';

/** The value of a slider at `position` on a track of that `length`. */
export function sliderValue(position: number, length: number, min: number, max: number, step = 1): number {
  if (length <= 0) return min;
  const value = min + clamp(position / length, 0, 1) * (max - min);
  return clamp(Math.round(value / step) * step || 0, min, max);
}

/** How far along its track a value lies, from 0 to 1. */
export const sliderFraction = (value: number, min: number, max: number): number =>
  clamp((value - min) / (max - min), 0, 1);
