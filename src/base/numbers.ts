/** The value within its range; a missing or broken one takes the lower end. */
export const clamp = (value: number | undefined, min: number, max: number): number =>
  Number.isFinite(value) ? Math.min(max, Math.max(min, value!)) : min;
