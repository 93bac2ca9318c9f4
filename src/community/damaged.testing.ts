import * as fc from 'fast-check';
import { isRecord } from '../base/json';

const junk = fc.oneof(
  fc.jsonValue({ maxDepth: 2 }),
  fc.constantFrom<unknown>(
    null,
    1e308,
    -1,
    0.5,
    '',
    '  ',
    '__proto__',
    'constructor',
    [null],
    { toString: 5 },
    '\ud83d',
  ),
);

/** Fuzzing: `sample` as a broken or hostile client would write it, with fields missing or of another type. */
export function damaged(sample: unknown): fc.Arbitrary<unknown> {
  let whole: fc.Arbitrary<unknown> = fc.constant(sample);
  if (Array.isArray(sample)) whole = fc.tuple(...sample.map(damaged));
  if (isRecord(sample)) {
    const fields = Object.entries(sample).map(([name, value]) => [name, damaged(value)]);
    whole = fc.record(Object.fromEntries(fields), { requiredKeys: [] });
  }
  return fc.oneof({ arbitrary: whole, weight: 12 }, { arbitrary: junk, weight: 1 });
}

const kindOf = (value: unknown) => (Array.isArray(value) ? 'list' : value === null ? 'null' : typeof value);

/** Where the type of a part of `value` differs from `model`, in words; empty when nowhere. */
export function misfit(value: unknown, model: unknown, place = 'it'): string {
  if (value === undefined || model === undefined || model === null) return '';
  if (kindOf(value) !== kindOf(model)) return `${place} is a ${kindOf(value)}, not a ${kindOf(model)}`;
  if (Array.isArray(value))
    return value.map((item, i) => misfit(item, (model as unknown[])[0], `${place}[${i}]`)).join('');
  if (!isRecord(value) || !isRecord(model)) return '';
  return Object.keys(model)
    .map((name) => misfit(value[name], model[name], `${place}.${name}`))
    .join('');
}
