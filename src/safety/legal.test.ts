/*
 * Checks the parser on small samples of Markdown, then the fallback to the bundled notice, the
 * length limit and the version line. The second test reads the real privacy text, so edits to its
 * tables can break it.
 */
import { expect, it } from 'vitest';
import {
  LEGAL_DOCS,
  LEGAL_END_MARK,
  LEGAL_MD_MAX,
  type LegalBlock,
  legalBlocks,
  legalEditError,
  legalVersionLine,
  parseLegal,
} from './legal';

/**
 * Shortens a block to one string, with "," between cells and " / " between rows, to keep the table
 * below readable.
 */
const flat = (block: LegalBlock) =>
  block.kind === 'tabela'
    ? `tabela ${block.rows.map((row) => row.join(',')).join(' / ')}`
    : `${block.kind} ${block.text}`;

// A lone separator row adds no block, so the indented line after it still joins the list item.
// Only the text before the first end mark counts.
it.each([
  ['# A\r\n### B\r\n#c\n####### d', ['h1 A', 'h2 B', 'p #c ####### d']],
  ['**Conta**\n**Conta** e `dados`\nmais [Termos](x)', ['h3 Conta', 'p Conta e dados mais Termos']],
  ['- um\n  segue\nsolto\n* dois\n1. três\n-', ['li um segue', 'p solto', 'li dois', 'p 1. três -']],
  ['a\n> b\n>c\nd\n\ne\n---\n*f*', ['p a', 'aviso b c', 'p d', 'p e', 'p *f*']],
  ['a\n| A | B |\n| --- | :-: |\n| x | **y** |\na | b', ['p a', 'tabela A,B / x,y', 'p a | b']],
  ['- um\n| --- |\n  segue', ['li um segue']],
  [`fica\n${LEGAL_END_MARK}\nsome\n${LEGAL_END_MARK}`, ['p fica']],
])('reads %j', (markdown, blocks) => {
  expect(parseLegal(markdown).map(flat)).toEqual(blocks);
});

it('always has a text to show, without the part for reviewers', () => {
  const own = legalBlocks('privacidade', ' \n');
  expect(own).toEqual(parseLegal(LEGAL_DOCS.privacidade.markdown));
  expect(JSON.stringify(own)).not.toMatch(/revisa|\*\*|\]\(/);
  // Rows of the two tables with their headers, 1 + 7 and 1 + 10; separator rows are not counted.
  expect(own.flatMap((block) => (block.kind === 'tabela' ? block.rows.length : []))).toEqual([8, 11]);
  expect(legalBlocks('termos', 'novo')).toEqual([{ kind: 'p', text: 'novo' }]);
});

it('tells the length limit and the version', () => {
  expect(legalEditError('x'.repeat(LEGAL_MD_MAX))).toBeNull();
  expect(legalEditError('x'.repeat(LEGAL_MD_MAX + 1))).toBe('Texto longo demais (até 120.000 caracteres).');
  expect(legalVersionLine(null)).toBe('texto de fábrica');
  expect(legalVersionLine({ markdown: '', versao: '3' })).toBe('versão 3');
  // 01:00 UTC is still 22:00 of the day before in São Paulo, hence 05/02.
  expect(legalVersionLine({ markdown: '', versao: '3', atualizado_em: '2026-02-06T01:00:00Z' })).toBe(
    'versão 3 · atualizado em 05/02/2026',
  );
});
