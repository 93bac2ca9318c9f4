// Dormant: syntax highlighting for an editor of mini-apps, which no screen shows yet.

type TokenKind = 'text' | 'com' | 'str' | 'num' | 'kw' | 'fn' | 'punct' | 'prop' | 'tag' | 'attr';

export interface Token {
  text: string;
  kind: TokenKind;
}

const KEYWORDS = (
  'break case catch class const continue debugger default delete do else export extends false finally for function ' +
  'if import in instanceof let new null return super switch this throw true try typeof undefined var void while with ' +
  'yield async await of'
).replaceAll(' ', '|');

type Rule = [kind: TokenKind, pattern: RegExp];

const BLOCK_COMMENT: Rule = ['com', /\/\*[\s\S]*?(?:\*\/|$)/];

const STRINGS: Rule[] = [
  ['str', /"[^"\\\n]*(?:\\[\s\S]?[^"\\\n]*)*"?/],
  ['str', /'[^'\\\n]*(?:\\[\s\S]?[^'\\\n]*)*'?/],
];

/**
 * Joins the rules of a tokenizer into one regular expression, in which the first rule that matches wins. A "text" rule
 * takes the whole of a word that the rule before it refused: trying again from each letter would take quadratic time.
 */
function scanner(...rules: Rule[]) {
  return { kinds: rules.map(([kind]) => kind), source: rules.map(([, { source }]) => `(${source})`).join('|') };
}

const SCRIPT = scanner(
  ['com', /\/\/[^\n]*/],
  BLOCK_COMMENT,
  ...STRINGS,
  ['str', /`[^`\\]*(?:\\[\s\S]?[^`\\]*)*`?/],
  ['num', /\b\d[\d_]*(?:\.\d+)?\b/],
  ['kw', new RegExp(`(?:${KEYWORDS})(?![\\w$])`)],
  ['fn', /[A-Za-z_$][\w$]*(?=\s*\()/],
  ['text', /[A-Za-z_$][\w$]*/],
  ['punct', /[{}()[\];,.=+\-*/<>!&|?:%^~]/],
);

const STYLE = scanner(
  BLOCK_COMMENT,
  ...STRINGS,
  ['num', /#[\da-fA-F]{3,8}\b|\b\d+(?:\.\d+)?(?:%|(?:px|em|rem|vh|vw|s|ms)?\b)/],
  ['prop', /[a-z-]+(?=\s*:)/],
  ['text', /[a-z-]+/],
  ['punct', /[{}();:,]/],
);

const PAGE = scanner(
  ['com', /<!--[\s\S]*?(?:-->|$)/],
  ['tag', /<\/?[A-Za-z][\w-]*/],
  ['attr', /[A-Za-z:-]+(?==)/],
  ['text', /[A-Za-z:-]+/],
  ['str', /"[^"]*"?|'[^']*'?/],
  ['tag', /\/?>/],
);

export const langOf = (fileName: string): 'js' | 'css' | 'html' =>
  fileName.endsWith('.css') ? 'css' : fileName.endsWith('.html') ? 'html' : 'js';

/** Syntax highlighting: splits code into tokens, whose texts joined give the code again. */
export function highlight(code: string, language: string): Token[] {
  const { kinds, source } = language === 'js' ? SCRIPT : language === 'css' ? STYLE : PAGE;
  const tokens: Token[] = [];
  const add = (text: string, kind: TokenKind) => {
    const last = tokens.at(-1);
    if (kind === 'text' && last?.kind === 'text') last.text += text;
    else if (text) tokens.push({ text, kind });
  };
  let done = 0;
  for (const match of code.matchAll(new RegExp(source, 'g'))) {
    add(code.slice(done, match.index), 'text');
    add(match[0], kinds.find((_, rule) => match[rule + 1] !== undefined)!);
    done = match.index + match[0].length;
  }
  add(code.slice(done), 'text');
  return tokens;
}
