/** Something found in a text, and the piece that stands for it. */
export interface Found<T> {
  start: number;
  end: number;
  piece: T;
}

/** Cuts a text at what was found in it, in order; what lies between becomes plain pieces. */
export const cutAt = <T extends { text: string }>(
  text: string,
  found: readonly Found<T>[],
): (T | { text: string })[] => {
  const pieces: (T | { text: string })[] = [];
  let from = 0;
  for (const { start, end, piece } of found) {
    if (start > from) pieces.push({ text: text.slice(from, start) });
    pieces.push(piece);
    from = end;
  }
  if (from < text.length) pieces.push({ text: text.slice(from) });
  return pieces;
};

/** The code between two fences. Its first line is the name of the language when it is a single word and more follows. */
export const codeOf = (fenced: string): string => fenced.replace(/^[\w+#.-]*[^\S\n]*\n(?=\s*\S)/, '');
