const NICK_COLORS = [
  '#d9825b',
  '#5b8bd9',
  '#a46fc4',
  '#3d9b7a',
  '#d0a03c',
  '#d36a6a',
  '#6aa5b8',
  '#8a8f3a',
  '#c46fa0',
  '#4f9a5b',
];

/** A colour by the text's hash: the same text always has the same one. */
export const nickColor = (text: string): string => {
  let hash = 0;
  for (let at = 0; at < text.length; at += 1) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) >>> 0;
  return NICK_COLORS[hash % NICK_COLORS.length]!;
};
