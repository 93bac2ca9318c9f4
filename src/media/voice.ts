import { clamp } from '../base/numbers';

/** A shorter recording was an accidental tap. */
export const MIN_VOICE_MS = 500;

/** Converts the microphone's level from decibels to a range from 0 to 1. */
export const dbToLevel = (decibels?: number): number => clamp(((decibels ?? -50) + 50) / 50, 0, 1);

/** Reduces the values to at most `count`, each the mean of its bucket. */
export function downsample(values: readonly number[], count: number): number[] {
  if (values.length <= count) return [...values];
  return Array.from({ length: count }, (_, bucket) => {
    const start = Math.floor((bucket * values.length) / count);
    const end = Math.max(start + 1, Math.floor(((bucket + 1) * values.length) / count));
    return values.slice(start, end).reduce((sum, value) => sum + value, 0) / (end - start);
  });
}

const CARD_BARS = 16;
const LIVE_BARS = 40;

/** The heights of a voice message's waveform bars. */
export function cardBars(waveform: readonly number[] = []): number[] {
  const peak = waveform.reduce((most, value) => Math.max(most, value), 1);
  return Array.from({ length: CARD_BARS }, (_, bar) => {
    const value = waveform[Math.floor((bar * waveform.length) / CARD_BARS)] ?? 0;
    return Math.max(4, Math.round(6 + (value / peak) * 14));
  });
}

/** The last levels of a recording, padded at the start so that the newest is always at the end. */
export const liveLevels = (levels: readonly number[]): number[] => [
  ...Array(Math.max(0, LIVE_BARS - levels.length)).fill(0),
  ...levels.slice(-LIVE_BARS),
];
