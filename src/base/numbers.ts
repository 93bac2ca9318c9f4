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

/** The value within its range; a missing or broken one takes the lower end. */
export const clamp = (value: number | undefined, min: number, max: number): number =>
  Number.isFinite(value) ? Math.min(max, Math.max(min, value!)) : min;

/** A typed decimal number, as in "1.000" or "2.5": 0 when empty, `NaN` when it is none. */
export const typedNumber = (typed: string): number => {
  const plain = /^\s*\d{1,3}([.\s]\d{3})+\s*$/.test(typed) ? typed.replace(/\D/g, '') : typed;
  return /^[\s\d.e+-]*$/i.test(plain) ? Number(plain) : Number.NaN;
};
