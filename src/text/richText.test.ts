/*
 * Exercises the parser of posts and the editor commands that write its marks. Tables pair a source
 * with the exact tree it yields, while floods and random input check that parsing stays quick and
 * makes up no text. The editor cases write the selection into the text itself, so that one string
 * shows both. The two halves meet in a property test, which formats random text and then parses it
 * to see that the marks took effect.
 */
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { cpuTime } from '../base/cpuTime.testing';
import { parseInline, parseRich, type RichBlock, type RichInline, richPlain, safeUrl } from './richText';
import { applyFormat, continueList, continueTyped, type FormatKind } from './richTextEdit';

const text = (value: string): RichInline => ({ t: 'text', text: value });
const p = (value: string): RichBlock => ({ t: 'p', children: [text(value)] });
const link = (url: string, label = url): RichInline => ({ t: 'link', url, children: [text(label)] });

describe('blocks', () => {
  // Only a bare fence closes a code block, so "```js" inside one is content, and a block never
  // closed runs to the end of the text. A heading needs a character after its space: "#  " is an
  // empty heading, "# " a paragraph.
  it.each<[string, RichBlock[]]>([
    ['a\r\nb\n \nc', [p('a\nb'), p('c')]],
    ['```c++ \n # x\n\n``` \nfim', [{ t: 'code', lang: 'c++', text: ' # x\n' }, p('fim')]],
    ['```js x', [p('```js x')]],
    ['```js\na = `b```\nc\n```\nfim', [{ t: 'code', lang: 'js', text: 'a = `b```\nc' }, p('fim')]],
    ['a\n```\nb\n```js', [p('a'), { t: 'code', text: 'b\n```js' }]],
    ['### a ', [{ t: 'h', level: 3, children: [text('a')] }]],
    ['#  ', [{ t: 'h', level: 1, children: [] }]],
    ...['#### x', ' # x', '#x', '# '].map((line): [string, RichBlock[]] => [line, [p(line)]]),
    ['> a\n>> b', [{ t: 'quote', blocks: [p('a'), { t: 'quote', blocks: [p('b')] }] }]],
    [
      '1. a\n 2) b\n- c',
      [
        { t: 'ol', items: [[text('a')], [text('b')]] },
        { t: 'ul', items: [[text('c')]] },
      ],
    ],
  ])('parses %j', (source, blocks) => {
    expect(parseRich(source)).toEqual(blocks);
  });

  // Each level strips one ">", so 60,000 less 20 are left as a paragraph. Without the limit the
  // recursion would go as deep as the input is long.
  it('nests quotes 20 deep and leaves the rest as text', () => {
    let [block] = parseRich('>'.repeat(60_000));
    let depth = 0;
    for (; block?.t === 'quote'; [block] = block.blocks) depth += 1;
    expect([depth, block]).toEqual([20, p('>'.repeat(59_980))]);
  });
});

describe('running text', () => {
  // In "**a*b***" the text before the first closing pair holds one asterisk, an odd count, so the
  // bold closes one character later and leaves that asterisk to the italics. In "**a***b*" it
  // holds none, and the bold closes at once. A label that looks like some other address, even with
  // marks inside, gives way to the real one, while "Node.js" may stay.
  it.each<[string, RichInline[]]>([
    ['**a** e *b*', [{ t: 'bold', children: [text('a')] }, text(' e '), { t: 'italic', children: [text('b')] }]],
    [
      '~~a~~`*b*`',
      [
        { t: 'strike', children: [text('a')] },
        { t: 'code', text: '*b*' },
      ],
    ],
    ...['snake_case_name', '_ a_', '**', '``', '[site](javascript:x)', '[a](https://b<c)', 'xhttps://a.br'].map(
      (plain): [string, RichInline[]] => [plain, [text(plain)]],
    ),
    ['**a*b***', [{ t: 'bold', children: [text('a'), { t: 'italic', children: [text('b')] }] }]],
    [
      '**a***b*',
      [
        { t: 'bold', children: [text('a')] },
        { t: 'italic', children: [text('b')] },
      ],
    ],
    ['\\*x\\*', [text('*x*')]],
    ['[o site](https://a.br)', [link('https://a.br', 'o site')]],
    ['[**b**.br](https://a.br)', [link('https://a.br')]],
    ['[Node.js](https://a.br)', [link('https://a.br', 'Node.js')]],
    ['(https://a.br/b).', [text('('), link('https://a.br/b'), text(').')]],
  ])('parses %j', (source, nodes) => {
    expect(parseInline(source)).toEqual(nodes);
  });

  // The parser looks for code and bare addresses before it tests the depth, so these still work
  // where emphasis no longer does.
  it('leaves emphasis plain at the fifth level, but no address', () => {
    expect(parseInline('*a* https://a.br', 4)).toEqual([text('*a* '), link('https://a.br')]);
  });
});

// Every unit yields at least one part, so 3000 of them pass the limit of 2000. The whole source
// then comes back unchanged, trailing blanks included.
it.each(['**a** ', '- a\n', '> a\n\n', '`a` '])('takes a text with thousands of %j for code', (unit) => {
  const source = unit.repeat(3000);
  expect(parseRich(source)).toEqual([{ t: 'code', text: source }]);
});

it('makes previews without marks and addresses', () => {
  expect(richPlain('# Título\n- **item** [site](https://a.br)\n> a')).toBe('Título\nitem site\na');
});

const FLOODS = ['[', '>', '*', '**', '_a', '`', '\n>', '[a](https://b"', '[a](', '```\n', 'h', '\\', '(http://)', ' '];

// The flood comes alone, before the end of a valid link, before a link that never closes, and
// after a fence. One limit covers all four, which a scan that starts over at each character would
// far exceed at this length.
it.each(FLOODS)('parses a flood of %j without delay', (unit) => {
  const flood = unit.repeat(400_000 / unit.length);
  const start = cpuTime();
  const unclosed = `${flood}](https://${'a'.repeat(30_000)}`;
  for (const source of [flood, `${flood}](https://a.br)`, unclosed, `\`\`\`${flood}!`]) parseRich(source);
  expect(cpuTime() - start).toBeLessThan(3000);
});

it('parses anything', async () => {
  const units = fc.constantFrom(...'*_~`[]()#>-\\ \n1.h', 'https://a.br', '```', 'texto', '\r', '•');
  await fc.assert(
    fc.property(fc.array(units, { maxLength: 200 }), (parts) => {
      // Marks may vanish, but no text may appear twice, and the line breaks put between blocks may
      // not outnumber the characters dropped.
      expect(richPlain(parts.join('')).length).toBeLessThanOrEqual(parts.join('').length);
    }),
  );
});

/** Writes the selection of an editor into its text, between "‹" and "›". */
const shown = ({ text: edited, start, end }: { text: string; start: number; end: number }) =>
  `${edited.slice(0, start)}‹${edited.slice(start, end)}›${edited.slice(end)}`;

const edit = (marked: string, kind: FormatKind) => {
  const start = marked.indexOf('‹');
  // The opening sign stands before the closing one and is removed as well, hence the 1 less.
  const end = marked.indexOf('›') - 1;
  // The ends go in swapped on purpose: a selection made backwards has to give the same result.
  return shown(applyFormat(marked.replace(/[‹›]/g, ''), end, start, kind));
};

// Marks move inside the spaces at the edges, since the parser takes no emphasis that begins or
// ends with one. Each block and list item gets its own pair, because emphasis doesn't reach across
// them. Within a word italics use "*", as "_" doesn't count there.
it.each<[FormatKind, string, string]>([
  ['bold', 'a ‹oi› b', 'a **‹oi›** b'],
  ['bold', 'a **‹oi›** b', 'a ‹oi› b'],
  ['bold', 'a ‹**oi**› b', 'a ‹oi› b'],
  ['bold', '‹ oi ›b', ' **‹oi›** b'],
  ['bold', 'a ‹oi\n\n- você \nfim› b', 'a **‹oi**\n\n- **você** \n**fim›** b'],
  ['bold', '‹- oi›', '- **‹oi›**'],
  ['bold', 'a‹ ›b', 'a‹ ›b'],
  ['italic', '‹›', '_‹›_'],
  ['italic', '_‹›_', '‹›'],
  ['italic', 'a ‹›_b_', 'a _‹›__b_'],
  ['italic', 'des‹fazer›', 'des*‹fazer›*'],
  ['italic', 'des*‹fazer›*', 'des‹fazer›'],
  ['link', 'a‹›', 'a[texto](‹https://›)'],
  ['link', '‹oi›', '[oi](‹https://›)'],
  ['codeblock', 'a‹b›\nc', 'a\n```\n‹b›\n```\nc'],
  ['ol', 'x\na‹\n\n›b', 'x\n‹1. a\n\n2. b›'],
  ['ol', '‹1. a\n\n2. b›', '‹a\n\nb›'],
  ['h', '# ‹›x', '‹x›'],
  ['h', '‹# x\ny›', '‹## x\n## y›'],
  ['quote', '\n‹›a', '\n‹> a›'],
])('formats as %s: %j', (kind, before, after) => {
  expect(edit(before, kind)).toBe(after);
});

it('marks any selection so that no mark shows, and takes the marks off again', () => {
  // None of these units holds an emphasis or code mark, so any that shows in the preview was
  // written by the formatting and not understood by the parser.
  const units = fc.constantFrom('a', 'pão', ' ', '\n', '\n\n', '\n- ', '\n1. ', '\n> ', '\n## ', '.');
  const anything = fc.array(units, { maxLength: 12 }).map((parts) => parts.join(''));
  fc.assert(
    fc.property(anything, fc.nat(12), fc.nat(12), fc.constantFrom('bold', 'strike', 'code'), (source, a, b, kind) => {
      // Drops empty selections and those that run past the end of the text.
      fc.pre(a < b && b <= source.length);
      const { text: marked, start, end } = applyFormat(source, a, b, kind);
      expect(richPlain(marked)).not.toMatch(/[*~`]/);
      // The returned selection has to fit the marked text, or the second call couldn't find the
      // marks to remove. Where nothing could be marked, such as a lone space, there is nothing to
      // undo.
      if (marked !== source) expect(applyFormat(marked, start, end, kind).text).toBe(source);
    }),
    { numRuns: 1000 },
  );
});

// "|" is the caret. A new item keeps the indentation and the sign and counts on from 3 to 4.
// Continuing an item without text ends the list instead, and null means that the line is no item:
// "-a" lacks the space.
it.each([
  ['  3) item|fim', '  3) item\n  4) ‹›fim'],
  ['> a|', '> a\n> ‹›'],
  ['a\n- |', 'a\n‹›'],
  ['texto|', null],
  ['-a|', null],
])('continues the list %j', (marked, after) => {
  const result = continueList(marked.replace('|', ''), marked.indexOf('|'));
  expect(result && shown(result)).toBe(after);
});

// The caret is where the line break went in, so 4 fits "9) a" and 5 doesn't, while 0 is taken like
// 4. A change that did more than add a line break continues nothing, as when it also replaced the
// word.
it.each([
  ['- pão', '- pão\n', 5, '- pão\n- '],
  ['- pão\n- ', '- pão\n- \n', 8, '- pão\n'],
  ['9) a\nfim', '9) a\n\nfim', 4, '9) a\n10) \nfim'],
  ['9) a\nfim', '9) a\n\nfim', 5, undefined],
  ['9) a\nfim', '9) a\n\nfim', 0, '9) a\n10) \nfim'],
  ['- pão', '- pãos', 5, undefined],
  ['- pão', '- \n', 5, undefined],
])('continues %j, which a field has made %j at %i', (before, after, caret, text) => {
  expect(continueTyped(before, after, caret)?.text).toBe(text);
});

it('takes as a link only a whole web address', () => {
  // Each holds a valid address but has something before it, a quote or a space, so a pattern that
  // isn't anchored at both ends would let it through.
  const unsafe = ['javascript:alert(1)//https://a.example', 'https://a.example/"onclick', 'https://a.example b'];
  expect([' HTTPS://a.example ', ...unsafe].map(safeUrl)).toEqual(['HTTPS://a.example', null, null, null]);
});
