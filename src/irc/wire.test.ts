/*
 * Checks the decoding of bytes, the splitting of chunks into lines and the cleaning of a line to
 * send. Fixed rows and random texts cover the decoder; random cuts of one stream must give both
 * splitters the same lines.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { DivisorBytes, DivisorLinhas, decodificaLinha, linhaSegura, utf8Estrito } from './wire';

// One stray byte turns a whole line into Windows-1252, as in the second row. The last two pass 200
// bytes: `c3` is dropped after other UTF-8 letters, but `e9` after plain ASCII is read as `é`.
it.each([
  ['c3a9', 'é'],
  ['c3a9e9', 'Ã©é'],
  ['80819f', '€\x81Ÿ'],
  ['eda080', 'í\xa0€'],
  ['e080af', 'à€¯'],
  ['f4908080', 'ô\x90€€'],
  ['253431', '%41'],
  [`${'c3a3'.repeat(100)}c3`, 'ã'.repeat(100)],
  [`${'61'.repeat(320)}e9`, `${'a'.repeat(320)}é`],
])('reads the bytes %s', (hex, text) => {
  expect(decodificaLinha(Buffer.from(hex, 'hex'))).toBe(text);
});

it('takes every well-formed text', () => {
  fc.assert(fc.property(fc.string({ unit: 'binary' }), (text) => utf8Estrito(Buffer.from(text)) === text));
});

it('finds the same lines however the chunks fall, and drops those that are too long', () => {
  const longest = 'x'.repeat(8192);
  const stream = `olá\r\n\r\n${longest}\n${longest}y\n${longest.repeat(3)}\r\nfim\ninacabada`;
  const split = <T extends string | Buffer>(whole: T, cuts: number[], splitter: { push(chunk: T): string[] }) =>
    [0, ...cuts].flatMap((from, at) => splitter.push(whole.slice(from, cuts[at]) as T));
  fc.assert(
    fc.property(fc.array(fc.oneof(fc.nat(9), fc.nat(stream.length))), (cuts) => {
      cuts.sort((a, b) => a - b);
      expect(split<Buffer>(Buffer.from(stream), cuts, new DivisorBytes())).toEqual(['olá', longest, 'fim']);
      expect(split(stream, cuts, new DivisorLinhas())).toEqual(['olá', longest, 'fim']);
    }),
    { numRuns: 30 },
  );
});

it('lets one line out, of a size that fits', () => {
  expect(linhaSegura('a\r\nb\0')).toBe('ab');
  // Two bytes a letter: 5000 shrink to 4500 and then 4050, whose 8100 bytes fit within 8190.
  expect(linhaSegura('é'.repeat(5000))).toHaveLength(4050);
});
