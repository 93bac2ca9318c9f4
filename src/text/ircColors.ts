/** The classic sixteen in the app's own shades, then six rows of twelve hues from dark to pale, then greys. */
export const IRC_COLORS: readonly string[] = `
  ffffff 24201e 2f5d8a 3d9b7a d36a6a 9a5a44 a46fc4 d9825b e3b54f 6fbf73 3f8f8f 6aa5b8 5b8bd9 c46fa0 8a8580 cfc9c3
  470000 472100 474700 324700 004700 00472c 004747 002747 000047 2e0047 470047 47002a
  740000 743a00 747400 517400 007400 007449 007474 004074 000074 4b0074 740074 740045
  b50000 b56300 b5b500 7db500 00b500 00b571 00b5b5 0063b5 0000b5 7500b5 b500b5 b5006b
  ff0000 ff8c00 ffff00 b2ff00 00ff00 00ffa0 00ffff 008cff 0000ff a500ff ff00ff ff0098
  ff5959 ffb459 ffff71 cfff60 6fff6f 65ffc9 6dffff 59b4ff 5959ff c459ff ff66ff ff59bc
  ff9c9c ffd39c ffff9c e2ff9c 9cff9c 9cffdb 9cffff 9cd3ff 9c9cff dc9cff ff9cff ff94d3
  000000 131313 282828 363636 4d4d4d 656565 818181 9f9f9f bcbcbc e2e2e2 ffffff`
  .trim()
  .split(/\s+/)
  .map((hex) => `#${hex}`);

/**
 * Must equal the length of `IRC_COLORS`: 16 + 6 × 12 + 11 greys. Valid colours are 0 to 98, which
 * leaves 99 free to mean the default colour in a code.
 */
export const IRC_COLOR_COUNT = 99;

/**
 * The position is the colour's number, so the order must follow the first row of `IRC_COLORS`.
 */
export const IRC_COLOR_NAMES: readonly string[] = [
  'branco',
  'preto',
  'azul-marinho',
  'verde',
  'vermelho',
  'marrom',
  'roxo',
  'laranja',
  'amarelo',
  'verde-claro',
  'ciano',
  'ciano-claro',
  'azul',
  'rosa',
  'cinza',
  'cinza-claro',
];

/**
 * Numbers from 16 up have no name and show as the number itself, such as "cor 16".
 */
export const ircColorName = (color: number): string => IRC_COLOR_NAMES[color] ?? `cor ${color}`;
