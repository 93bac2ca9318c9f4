const ADDRESS = /https?:\/\/[^\s<>"']+[^\s<>"'.,;:!?)\]]/iy;

const PUNCTUATION = new Set<string | undefined>('.,;:!?)]');

/** The web address that begins here, without the punctuation after it, but with brackets that close its own. */
export const addressAt = (text: string, at: number): string | undefined => {
  ADDRESS.lastIndex = at;
  const address = ADDRESS.exec(text)?.[0];
  if (!address) return undefined;
  let open = address.split('(').length - address.split(')').length;
  let end = at + address.length;
  for (let next = end; open > 0 && PUNCTUATION.has(text[next]); next += 1) {
    if (text[next] !== ')') continue;
    end = next + 1;
    open -= 1;
  }
  return text.slice(at, end);
};

/**
 * Finds the next match at or after a position. Positions may only rise: the last match is cached, so that the text is
 * searched once (in linear time), however often it is asked.
 */
const finder = (text: string, pattern: RegExp) => {
  let found = -1;
  return (from: number): number => {
    if (found < from) {
      pattern.lastIndex = from;
      found = pattern.exec(text)?.index ?? text.length;
    }
    return found;
  };
};

export interface LabelledLink {
  label: string;
  url: string;
  /** The position after the link. */
  end: number;
}

/** An address with pairs of brackets, up to the bracket after it. */
const BRACKETED = /https?:\/\/[^\s<>"'()]*(?:\([^\s<>"'()]*\)[^\s<>"'()]*)+(?=\))/iy;

/**
 * Reads Markdown links, "[label](address)", at positions that only rise. The address ends at the first ")" that closes no
 * bracket of its own; any other match of `addressEnd` inside it makes it no link.
 */
export const labelledLinks = (text: string, addressEnd = /[)\s]/g) => {
  const endOfLabel = finder(text, /[\]\n]/g);
  const endOfAddress = finder(text, addressEnd);
  let address = { start: -1, end: -1 };
  const endFrom = (start: number): number => {
    if (address.start !== start) {
      BRACKETED.lastIndex = start;
      address = { start, end: BRACKETED.test(text) ? BRACKETED.lastIndex : endOfAddress(start) };
    }
    return address.end;
  };
  return (at: number): LabelledLink | undefined => {
    const middle = endOfLabel(at + 1);
    const start = middle + 2;
    const linked = text[at] === '[' && middle > at + 1 && text.startsWith('](', middle);
    if (!linked || !/^https?:\/\/[^)]/i.test(text.slice(start, start + 9))) return undefined;
    const end = endFrom(start);
    return text[end] === ')'
      ? { label: text.slice(at + 1, middle), url: text.slice(start, end), end: end + 1 }
      : undefined;
  };
};

/** An address as a whole. "Node.js" and "relatório.pdf" are none, so a bare host needs a domain that people know. */
const WHOLE_ADDRESS = /^(?:(?:https?:\/\/|www\.)\S+|[\p{L}\p{N}.-]+\.(?:com|net|org|br)(?:[/:?#]\S*)?)$/u;

/** The text that a link shows. Against phishing, a label that is another address gives way to the link's own. */
export function linkText(label: string, url: string): string {
  const name = label
    .normalize('NFKC')
    .replace(/[\p{Cf}\p{M}]/gu, '')
    .trim()
    .toLowerCase();
  return WHOLE_ADDRESS.test(name) && !`${bare(url.toLowerCase())}/`.startsWith(`${bare(name)}/`) ? url : label;
}

const bare = (address: string) => address.replace(/^https?:\/\//, '');
