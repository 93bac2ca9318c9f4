const oneDecimal = (value: number): string => String(Math.round(value * 10) / 10).replace('.', ',');

/** "950", "1,5 mil", "12 mil", "12,3 mi" */
export const shortCount = (count: number): string => {
  if (count < 1000) return String(count);
  if (count < 10_000) return `${oneDecimal(count / 1000)} mil`;
  return count < 999_500 ? `${Math.round(count / 1000)} mil` : `${oneDecimal(count / 1_000_000)} mi`;
};

/** A count that is written short, with its noun: "1 voto", "1,5 mil votos", "2 mi de votos" */
export const shortCounted = (count: string, one: string, many = `${one}s`): string =>
  `${count} ${count.endsWith('mi') ? 'de ' : ''}${count === '1' ? one : many}`;

/** Clamps the value to its range; undefined and `NaN` become `min`. */
export const clamp = (value: number | undefined, min: number, max: number): number =>
  Number.isFinite(value) ? Math.min(max, Math.max(min, value!)) : min;

/**
 * Parses a typed number. A dot before three digits groups thousands: "1.000" is 1000, "2.5" is two and a half. 0 when
 * empty, `NaN` when it is no number.
 */
export const typedNumber = (typed: string): number => {
  const plain = /^\s*\d{1,3}([.\s]\d{3})+\s*$/.test(typed) ? typed.replace(/\D/g, '') : typed;
  return /^[\s\d.e+-]*$/i.test(plain) ? Number(plain) : Number.NaN;
};
