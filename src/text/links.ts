const ADDRESS = /https?:\/\/[^\s<>"']+[^\s<>"'.,;:!?)\]]/iy;

/** The web address that begins here, without the punctuation after it. */
export const addressAt = (text: string, at: number): string | undefined => {
  ADDRESS.lastIndex = at;
  return ADDRESS.exec(text)?.[0];
};

/** Finds the next match at or after positions that only rise, so that the text is searched once whatever is asked. */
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

/**
 * Reads "[label](address)" at positions that only rise. The address ends at ")"; any other match of `addressEnd` inside it
 * makes it no link.
 */
export const labelledLinks = (text: string, addressEnd = /[)\s]/g) => {
  const endOfLabel = finder(text, /[\]\n]/g);
  const endOfAddress = finder(text, addressEnd);
  return (at: number): LabelledLink | undefined => {
    const middle = endOfLabel(at + 1);
    const start = middle + 2;
    const linked = text[at] === '[' && middle > at + 1 && text.startsWith('](', middle);
    if (!linked || !/^https?:\/\/[^)]/i.test(text.slice(start, start + 9))) return undefined;
    const end = endOfAddress(start);
    return text[end] === ')'
      ? { label: text.slice(at + 1, middle), url: text.slice(start, end), end: end + 1 }
      : undefined;
  };
};
