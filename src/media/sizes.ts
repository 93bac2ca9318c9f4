import { twoDigits } from '../base/dates';
import { clamp } from '../base/numbers';

/** The size of a picture in a conversation, reserved before the picture loads: so there is no layout shift. */
export function thumbSize({ w = 0, h = 0 }: { w?: number; h?: number }, max = 230): { width: number; height: number } {
  if (!(w > 0 && h > 0)) return { width: max, height: Math.round(max * 0.7) };
  const width = clamp(w, 60, max);
  return { width, height: clamp(Math.round((width * h) / w), 60, 300) };
}

/** "512 B", "20 KB" or "1,5 MB"; nothing for an unknown size. */
export function fmtSize(bytes?: number): string {
  if (bytes === undefined) return '';
  if (bytes < 1024) return `${bytes} B`;
  if (bytes < 1024 * 1024) return `${Math.round(bytes / 1024)} KB`;
  return `${(bytes / 1024 / 1024).toFixed(1).replace('.', ',')} MB`;
}

/** "1:05" */
export const clock = (seconds: number): string => {
  const whole = Math.max(0, Math.floor(seconds));
  return `${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`;
};

export const fmtDur = (ms: number): string => clock(Math.round(ms / 1000));
