/*
 * Pins down how alias texts are styled, named, read from a channel's stored content and checked
 * before saving. Expected strings spell out the control codes, so the order in which styles are
 * put together counts as behaviour. Limits are tested at their edges, and one property test feeds
 * arbitrary values to the reader of channel content.
 */
import * as fc from 'fast-check';
import { expect, it } from 'vitest';
import {
  type AliasStyle,
  CHANNEL_ALIASES_MAX,
  channelAliasError,
  channelAliasesOf,
  DEFAULT_ALIASES,
  defaultAliasTexts,
  rainbowText,
  styleAliasText,
  suggestAliasName,
} from './aliases';
import { stripFormat } from './format';

/**
 * Written as raw characters and not taken from `./format`, so a changed code there fails these
 * tests.
 */
const [B, C, I, R] = ['\x02', '\x03', '\x1d', '\x0f'];

// In the third case the text starts with a comma, which would read as the start of a background
// after `04`; `,99` is put in between, so the comma stays text.
it.each<[string, AliasStyle, string]>([
  ['  oi  ', { bold: true, fg: 4 }, `${B}${C}04oi${R}`],
  ['oi', { bg: 2 }, `${C}99,02oi${R}`],
  [',5%', { fg: 4 }, `${C}04,99,5%${R}`],
  ['oi', {}, 'oi'],
  ['  ', { bold: true }, ''],
  ['oi', { rainbow: true, italic: true, bold: true, fg: 2 }, `${I}${B}${C}04o${C}07i${R}`],
])('styles %j with %j', (text, style, styled) => {
  expect(styleAliasText(text, style)).toBe(styled);
});

it('colours whole characters, and no blanks', () => {
  // Four painted characters take 4, 7, 8 and 9; the blank uses up no colour. The skin tone, flag
  // and joined family count as one character each.
  expect(rainbowText('a 👍🏽🇧🇷👩‍👧')).toBe(`${C}04a ${C}07👍🏽${C}08🇧🇷${C}09👩‍👧${R}`);
});

it('suggests names', () => {
  expect(['Ação Já!', 'Risada muito longa', '!!!'].map(suggestAliasName)).toEqual(['acaoja', 'risadamu', '']);
});

it('has ten aliases from the start', () => {
  const texts = [...DEFAULT_ALIASES].map(([name, { text }]) => `${name} ${stripFormat(text)}`);
  expect(texts).toEqual([
    'hua HUAHUAHUAHUA',
    'kkk KKKKKKKKKK',
    'rs rsrsrsrs',
    'ksks ksksksks',
    'haha HAHAHAHA',
    'aff aff...',
    'eita EITA!',
    'uau UAU!',
    'ok beleza!',
    'bye tchau, até mais!',
  ]);
  expect(DEFAULT_ALIASES.get('bye')?.text).toBe(`${I}${C}06tchau, até mais!${R}`);
});

it("reads a channel's aliases", async () => {
  const many = Object.fromEntries(Array.from({ length: 25 }, (_, index) => [`a${index}`, 'oi']));
  // Bad names, a blank text and a number drop out. The brackets make `__proto__` an own key;
  // written plainly it would set the prototype. Two kept entries plus `a0` to `a17` reach the
  // limit of 20.
  const aliases = { me: 'x', 'kkk!': 'x', vazio: ' ', numero: 5, HUA: 'h'.repeat(500), ['__proto__']: 'eu', ...many };
  const table = channelAliasesOf({ aliases });
  expect(table.size).toBe(CHANNEL_ALIASES_MAX);
  expect([...table].slice(0, 3)).toEqual([
    ['hua', 'h'.repeat(400)],
    ['__proto__', 'eu'],
    ['a0', 'oi'],
  ]);
  await fc.assert(
    fc.property(fc.anything(), (content) => channelAliasesOf({ aliases: content }).size <= CHANNEL_ALIASES_MAX),
  );
});

it('checks what a channel saves', () => {
  const full = new Map(Array.from({ length: 20 }, (_, index) => [`a${index}`, 'oi']));
  // `/A3` passes on a full table because its key `a3` exists already and is merely replaced. The
  // last text is 401 long, as blanks in front count.
  const checks: [string, string, string | null][] = [
    ['/A3', 'novo', null],
    ['outro', 'novo', 'o canal já tem 20 aliases'],
    ['a3', ' ', 'escreva o texto do alias'],
    ['a3', `${' '.repeat(400)}x`, 'texto do alias: até 400 caracteres'],
  ];
  expect(checks.map(([name, text]) => channelAliasError(full, name, text))).toEqual(checks.map(([, , error]) => error));
});

it('lists the texts of the default aliases', () => {
  expect(defaultAliasTexts().get('rs')).toContain('rsrsrsrs');
});
