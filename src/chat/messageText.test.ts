/*
 * Checks how a message's text is cut, first into code blocks and paragraphs, then each paragraph
 * into code, links and mentions. The second table compares through `marked`, which writes the
 * pieces back as one string, so that an expected result can be read at a glance. The last test
 * bounds the time that long repetitive input may take.
 */
import { expect, it } from 'vitest';
import { cpuTime } from '../base/cpuTime.testing';
import { messagePieces, splitBlocks } from './messageText';

const code = (text: string) => ({ block: true, text });
const words = (text: string) => ({ block: false, text });

// Three fences make four parts, so the last two are joined again and " e ``` solto" stays plain
// text. In the last case each repetition makes about five runs; 700 of them pass the limit of
// 2500, and the whole text becomes one block of code.
it.each([
  ['sem nada', [words('sem nada')]],
  ['antes\n\n```ts\nlet a;\n\n```\n\ndepois', [words('antes'), code('let a;'), words('depois')]],
  ['```npm install```', [code('npm install')]],
  ['```npm install\nnpm start```', [code('npm install\nnpm start')]],
  ['```ls\n```', [code('ls')]],
  ['```\n\x02a\x02\n``` e ``` solto', [code('a'), words(' e ``` solto')]],
  ['```a`b\nc```', [code('a`b\nc')]],
  ['\x02a `b` @c '.repeat(700), [code('a `b` @c '.repeat(700).trim())]],
])('cuts %j into blocks', (text, blocks) => expect(splitBlocks(text)).toEqual(blocks));

/** Code as `…`, links as [text](address), mentions as <…>. */
const marked = (text: string) =>
  messagePieces(text)
    .map((piece) => {
      if (piece.code) return `\`${piece.text}\``;
      if (piece.url) return `[${piece.text}](${piece.url})`;
      return piece.mention ? `<${piece.text}>` : piece.text;
    })
    .join('');

// A label that looks like an address of another host gives way to the real address, even with a
// zero-width space inside it. "X.org/a" may stay, because its host is the link's own.
it.each([
  ['oi @gato, e (@bia_2)!', 'oi <@gato>, e (<@bia_2>)!'],
  ['fala com @gato:vorla.app:8448.', 'fala com <@gato>.'],
  ['@ ana@casa.com @@', '@ ana@casa.com @@'],
  ['git@github.com:org/app.git e `@bia:vorla`', 'git@github.com:org/app.git e `@bia:vorla`'],
  ['https://x.org/@ana:vorla.app', '[https://x.org/@ana:vorla.app](https://x.org/@ana:vorla.app)'],
  ['[aqui](https://x.org) `https://y.org`', '[aqui](https://x.org) `https://y.org`'],
  ...['https://l.org/banco.br', 'https://banco.br.l.org', 'https://banco.br@l.org'].map((url) => [
    `[banco.\u200bbr](${url})`,
    `[${url}](${url})`,
  ]),
  ['[X.org/a](https://x.org/a/b)', '[X.org/a](https://x.org/a/b)'],
])('reads %j', (text, pieces) => expect(marked(text)).toBe(pieces));

it('reads long hostile texts at once', () => {
  const start = cpuTime();
  for (const piece of ['```a', '`', '@a:', '@', '\n', '[a](http://', '@a.-', 'a']) {
    // `repeat` drops the fraction: the piece of 11 characters comes 5454 times.
    const text = piece.repeat(60_000 / piece.length);
    // The added fence also takes texts without fences of their own down the path for one that is
    // never closed.
    for (const { text: part } of [...splitBlocks(text), ...splitBlocks(`\`\`\`${text}x`)]) messagePieces(part);
  }
  // One budget covers all the pieces together.
  expect(cpuTime() - start).toBeLessThan(2000);
});
