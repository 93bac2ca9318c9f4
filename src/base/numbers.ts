/** From here on a count rounds to a million. */
const MILLION = 999_500;

/** "950", "1,5 mil", "2 mi" */
export const shortCount = (count: number): string => {
  const whole = Number.isFinite(count) ? Math.max(0, Math.round(count)) : 0;
  if (whole < 1000) return String(whole);
  const [unit, name] = whole < MILLION ? [1000, 'mil'] : [1_000_000, 'mi'];
  const decimals = whole < 10 * unit ? 10 : 1;
  return `${String(Math.round((whole * decimals) / unit) / decimals).replace('.', ',')} ${name}`;
};

/** "1 voto", "1,5 mil votos", "2 mi de votos" */
export const shortCounted = (count: number, one: string, many = `${one}s`): string =>
  `${shortCount(count)} ${count >= MILLION ? 'de ' : ''}${count === 1 ? one : many}`;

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
