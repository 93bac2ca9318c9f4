/*
 * Pins down how format codes are parsed, stripped and written, and how web addresses become links.
 * Tables give exact results for edge cases, a property test ties `stripFormat` to `parseFormat`,
 * and a timed test keeps the link search fast on long repetitive text.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import { cpuTime } from '../base/cpuTime.testing';
import {
  FMT,
  type FormatSpan,
  hasFormat,
  type LinkPart,
  parseFormat,
  plainLinks,
  splitLinks,
  stripFormat,
  withWriteColor,
  writeColorOf,
} from './format';
import { IRC_COLOR_COUNT, IRC_COLORS, ircColorName } from './ircColors';

const { bold, color, reset, reverse } = FMT;

// A colour takes two digits at most, so `12,345` is 12 on 34 followed by the text "5". A
// foreground alone keeps the earlier background, while a bare code clears both. Reverse swaps the
// colours, with 0 on 1 when none are set.
it.each<[string, FormatSpan[]]>([
  [`${bold}a${bold}b${bold}${bold}`, [{ text: 'a', bold: true }, { text: 'b' }]],
  [`${color}4,8x`, [{ text: 'x', fg: 4, bg: 8 }]],
  [`${color}12,345`, [{ text: '5', fg: 12, bg: 34 }]],
  [`${color}4,8a${color},5x`, [{ text: 'a', fg: 4, bg: 8 }, { text: ',5x' }]],
  [
    `${color}1,2a${color}5,x`,
    [
      { text: 'a', fg: 1, bg: 2 },
      { text: ',x', fg: 5, bg: 2 },
    ],
  ],
  [`${color}4,8a${color}99,99b`, [{ text: 'a', fg: 4, bg: 8 }, { text: 'b' }]],
  [`${reverse}a${color}4b${reset}c`, [{ text: 'a', fg: 0, bg: 1 }, { text: 'b', fg: 0, bg: 4 }, { text: 'c' }]],
])('styles %j', (text, spans) => {
  expect(parseFormat(text)).toEqual(spans);
});

it('strips exactly what it styles', async () => {
  // Loose digits and commas beside the codes let random joins lengthen a colour code or break it
  // off.
  const units = fc.constantFrom(...Object.values(FMT), '0', '4', '99', ',', 'a', ' ');
  await fc.assert(
    fc.property(fc.array(units), (parts) => {
      const text = parts.join('');
      expect(stripFormat(text)).toBe(
        parseFormat(text)
          .map((span) => span.text)
          .join(''),
      );
    }),
  );
});

it('has a colour for every number', () => {
  expect(IRC_COLORS.filter((value) => /^#[\da-f]{6}$/.test(value))).toHaveLength(IRC_COLOR_COUNT);
  // The rows of twelve start at 16, so 52 = 16 + 3 × 12 opens the fourth.
  expect([IRC_COLORS[16], IRC_COLORS[52], IRC_COLORS[98]]).toEqual(['#470000', '#ff0000', '#ffffff']);
  expect([ircColorName(15), ircColorName(16)]).toEqual(['cinza-claro', 'cor 16']);
});

const site = 'https://site.br/a(b)';
const junior = 'https://site.br/(Jr.)';
const search = 'https://site.br/(a?q="b"';
/**
 * One character over the longest label that a link may have.
 */
const long = 'a'.repeat(201);

// A closing bracket belongs to an address only while the address has an open one of its own.
it.each<[string, LinkPart[]]>([
  [`(${site}c).`, [{ text: '(' }, { text: `${site}c`, url: `${site}c` }, { text: ').' }]],
  [`(${site}).`, [{ text: '(' }, { text: site, url: site }, { text: ').' }]],
  [`(${junior}),`, [{ text: '(' }, { text: junior, url: junior }, { text: '),' }]],
  [`'${site}'a`, [{ text: "'" }, { text: site, url: site }, { text: "'a" }]],
  [`[o site](${site})`, [{ text: 'o site', url: site }]],
  [`[busca](${search})`, [{ text: 'busca', url: search }]],
  ['[b\u034f.\u034fbr](https://c.br)', [{ text: 'https://c.br', url: 'https://c.br' }]],
  ['xhttp://site.br http://a', [{ text: 'xhttp://site.br http://a' }]],
  ['HTTP://SITE.BR', [{ text: 'HTTP://SITE.BR', url: 'HTTP://SITE.BR' }]],
  ['a [o site](https://b.br) c', [{ text: 'a ' }, { text: 'o site', url: 'https://b.br' }, { text: ' c' }]],
  ['[x](javascript:alert)', [{ text: '[x](javascript:alert)' }]],
  [`[${long}](https://b.br)`, [{ text: `[${long}](` }, { text: 'https://b.br', url: 'https://b.br' }, { text: ')' }]],
])('finds the links of %j', (text, parts) => {
  expect(splitLinks(text)).toEqual(parts);
});

// Each unit starts a new attempt at a link, so rescanning the rest every time would take quadratic
// time.
it.each(['[', '[a](http://b"', '[a](', 'http://"', 'http://.'])(
  'finds links in a flood of %j without delay',
  (unit) => {
    const text = unit.repeat(400_000 / unit.length);
    const start = cpuTime();
    expect(plainLinks(text)).toBe(text);
    expect(cpuTime() - start).toBeLessThan(3000);
  },
);

// Two digits are written so that the 5 of "5 reais" stays text. A leading comma and digit would
// read as a background, so 99 is put before it.
it.each([
  ['oi', 4, null, `${color}04oi${reset}`],
  ['oi', null, 2, `${color}99,02oi${reset}`],
  ['5 reais', 4, null, `${color}045 reais${reset}`],
  [',50 reais', 4, null, `${color}04,99,50 reais${reset}`],
  ['  ', 4, 2, '  '],
  [`${color}3oi`, 4, 2, `${color}3oi`],
  ['oi', null, null, 'oi'],
])('writes %j in the colours %j and %j', (text, fg, bg, sent) => {
  expect(withWriteColor(text, fg, bg)).toBe(sent);
  expect(stripFormat(sent)).toBe(stripFormat(text));
});

// 99 stands for the default colour in a code, so as a stored colour it gives null.
it('reads only colours that exist', () => {
  const contents = [
    { color: 0 },
    { color: 98 },
    { color: 99 },
    { color: 4.5 },
    { color: '4' },
    { color: -1 },
    {},
    null,
  ];
  expect(contents.map(writeColorOf)).toEqual([0, 98, null, null, null, null, null, null]);
});

it('finds formatting, also twice in a row, and takes a line break for none', () => {
  // A pattern with the `g` flag would resume after the first match and miss the second text.
  expect(['\x02a', '\x02a', 'a\nb'].map(hasFormat)).toEqual([true, true, false]);
});
