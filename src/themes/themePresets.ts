/*
 * Holds the ready-made themes and finds them by id. Each entry names only its colours and what
 * differs from a common base, and a helper expands that into full tokens when the module loads.
 * The order of the list matters elsewhere: the first entry is the fallback when a default is
 * missing, and the colour picker collects its swatches from the start of the list until it is
 * full.
 */
import { THEME_COLOR_KEYS, type ThemeColors, type ThemeSpec } from './themeOptions';

export interface ThemePreset {
  /**
   * Stored in a theme choice as `preset`, so it has to stay stable: a choice with an id that no
   * longer exists falls back to the device's theme. It must also be unique, because the lookup
   * stops at the first match.
   */
  id: string;
  /**
   * Shown as the name of the theme in use. It shouldn't begin with "Do aparelho", since
   * `useThemeName` shortens such names to those two words.
   */
  name: string;
  description: string;
  /**
   * `resolveTheme` hands out this very object, not a copy, so treat it as read-only: a change
   * would reach everyone who uses the preset.
   */
  tokens: ThemeSpec;
}

/**
 * What a preset has unless its `own` options say otherwise. `as const` keeps the literal types;
 * without it "inter" would widen to string and no longer fit ThemeSpec.
 */
const BASE = {
  font: 'inter',
  mono: 'codigo',
  textSize: 14,
  density: 'normal',
  controls: 'm',
  radius: 14,
  icons: 'linha',
  chatBg: 'liso',
} as const;

/** `colors`: one "rrggbb" for each colour key, in order. */
const preset = (
  id: string,
  name: string,
  description: string,
  scheme: ThemeSpec['scheme'],
  colors: string,
  own: Partial<ThemeSpec> = {},
): ThemePreset => {
  // Pairs codes with keys by position: for "claro" the first, "f5f3f1", becomes `bg: '#f5f3f1'`,
  // and the eighth, "ffc800", becomes `pr`. The string therefore needs thirteen lower-case codes
  // with single spaces between them. A second space would count as an empty code and shift the
  // rest, and the cast below keeps the compiler from noticing. `own` is spread last, so its
  // options win over the base.
  const codes = colors.split(' ').map((code, index) => [THEME_COLOR_KEYS[index], `#${code}`]);
  return {
    id,
    name,
    description,
    tokens: { ...BASE, scheme, colors: Object.fromEntries(codes) as ThemeColors, ...own },
  };
};

// biome-ignore format: the colours of all themes stand under each other
export const THEME_PRESETS: readonly ThemePreset[] = [
  preset('claro', 'Claro', 'O padrão do Vorla: amarelo com preto.', 'light',
    'f5f3f1 ffffff efece9 24201e 655e5a e0dbd6 ebe7e3 ffc800 141414 7a5f00 2b7d56 9a6a17 c3373a'),
  preset('escuro', 'Escuro', 'O padrão do Vorla no escuro.', 'dark',
    '181716 222020 1d1c1b f2efec aaa39e 353230 2c2a28 ffc800 141414 ffc800 4cc38a e0a63a ef5b5e'),
  preset('alto-contraste', 'Alto contraste', 'Preto e branco puros, bordas fortes e ícones grossos.', 'dark',
    '000000 000000 000000 ffffff e6e6e6 ffffff 1c1c1c ffd400 000000 ffd400 5ee69a ffc24d ff7a7a',
    { icons: 'grossa', controls: 'g', textSize: 16 }),
  preset('alto-contraste-claro', 'Alto contraste claro', 'Branco e preto puros para muita luz.', 'light',
    'ffffff ffffff ffffff 000000 1f1f1f 000000 e8e8e8 0033cc ffffff 0033cc 006b2e 7a4a00 b00012',
    { icons: 'grossa', controls: 'g', textSize: 16 }),
  preset('irc', 'IRC clássico', 'Verde no preto, letra de código e cantos retos.', 'dark',
    '0a0c0a 0e110e 0c0f0c b9f3b9 7fb07f 1d2a1d 142014 39d97f 000000 39d97f 39d97f e3c84a ff6b6b',
    { font: 'codigo', radius: 3, density: 'compacta', icons: 'reta', controls: 'p', textSize: 13 }),
  preset('mirc', 'mIRC', 'Cinza do Windows clássico, azul-marinho e Tahoma.', 'light',
    'd4d0c8 ffffff d4d0c8 000000 404040 808080 e6e3dc 000080 ffffff 000080 006400 7a5200 b00000',
    { font: 'tahoma', mono: 'consolas', radius: 0, density: 'compacta', icons: 'reta', controls: 'p', textSize: 13 }),
  preset('pastel', 'Pastel', 'Lilás suave, cantos bem redondos.', 'light',
    'fbf6ff ffffff f4ecff 3b2f4a 6c5e80 e7dcf5 f1e8fb 8452c7 ffffff 7444b0 2b7d56 8f5f0e c3373a',
    { radius: 20, density: 'confortavel' }),
  preset('meia-noite', 'Meia-noite', 'Azul bem escuro com destaque ciano.', 'dark',
    '0d1321 131b2e 0f1627 e6ecf7 9aa8c2 24304a 1b2540 4cc9f0 06121c 4cc9f0 4cc38a e0a63a ef5b5e'),
  preset('oceano', 'Oceano', 'Claro, azul e calmo.', 'light',
    'eef5fa ffffff e3eef6 13293d 4a6276 cfdfeb e0ebf3 1565c0 ffffff 1565c0 2b7d56 9a6a17 c3373a'),
  preset('floresta', 'Floresta', 'Verde-musgo escuro, destaque folha.', 'dark',
    '101a14 16231b 132019 e4f1e7 9db8a5 2a3d31 1e3026 7bd88f 0b1a10 7bd88f 4cc38a e0a63a ef5b5e'),
  preset('areia', 'Areia', 'Bege quente, terracota e Georgia.', 'light',
    'f6efe4 fffaf2 efe5d6 3a2e22 6e5d4b e2d4bf efe4d3 b5562b ffffff a14a22 2b7d56 9a6a17 c3373a',
    { font: 'georgia' }),
  preset('cafe', 'Café', 'Marrom escuro com creme.', 'dark',
    '1a1411 231b17 1e1714 f3e9df bba897 3a2e27 2e2420 d9a066 1a1108 d9a066 4cc38a e0a63a ef5b5e'),
  preset('rosa', 'Rosa', 'Rosa claro com magenta.', 'light',
    'fff4f7 ffffff ffe9ef 3d1f2a 7a5160 f5d6df fde5ec d6336c ffffff b8285b 2b7d56 9a6a17 c3373a',
    { radius: 18 }),
  preset('lavanda', 'Lavanda', 'Roxo escuro com lilás.', 'dark',
    '16131f 1e1a2b 1a1626 ece7f7 aaa1c2 332c48 272138 b794f6 140d22 b794f6 4cc38a e0a63a ef5b5e'),
  preset('solar', 'Solar', 'Creme e laranja, para ler de dia.', 'light',
    'fdf6e3 fffdf5 f5eed6 073642 4f6268 e6dfc6 eee8d5 cb4b16 ffffff b03f0f 2b7d56 9a6a17 c3373a'),
  preset('grafite', 'Grafite', 'Cinza neutro, sem cor, cantos médios.', 'dark',
    '1b1c1e 232427 1f2023 ececed a4a6ab 36383c 2c2e31 e8e8e8 111111 e8e8e8 4cc38a e0a63a ef5b5e',
    { radius: 8 }),
  preset('neon', 'Neon', 'Preto com magenta e ciano.', 'dark',
    '0b0b10 111118 0e0e14 f5f3ff a9a6c7 2a2840 1b1a28 ff4fd8 14000f ff4fd8 3cf2c3 ffd84f ff5c7a',
    { icons: 'grossa' }),
  preset('papel', 'Papel', 'Sépia, serifa e linhas, como um caderno.', 'light',
    'f3ecdc fbf6ea ece3cf 2f2a22 635a4b d9ccb2 ebe2cd 5b4636 ffffff 5b4636 2b7d56 9a6a17 c3373a',
    { font: 'georgia', chatBg: 'listras', radius: 6 }),
  preset('nordico', 'Nórdico', 'Cinza-azulado claro e suave.', 'light',
    'eceff4 ffffff e5e9f0 2e3440 4c566a d8dee9 e5e9f0 4c6d96 ffffff 4c6d96 2b7d56 9a6a17 c3373a',
    { chatBg: 'pontos' }),
  preset('ambar', 'Terminal âmbar', 'Âmbar no preto, como os monitores antigos.', 'dark',
    '0d0a05 120e07 0f0c06 ffcc66 c99a45 2e2410 1e170a ffb000 000000 ffb000 c6e36b ffd27a ff7a50',
    { font: 'codigo', radius: 2, density: 'compacta', icons: 'reta', textSize: 13 }),
];

/** The presets that follow the device's light and dark setting. */
export const DEFAULT_LIGHT = 'claro';
/**
 * Both ids have to exist in the list above. `devicePreset` takes this one when the device is dark,
 * and the first preset if the id isn't found.
 */
export const DEFAULT_DARK = 'escuro';

/**
 * Accepts any value, so a stored id can be passed without a check first. The comparison is strict:
 * undefined, a number or an id in other letter case finds nothing and gives undefined, and callers
 * choose their own fallback.
 */
export const themePreset = (id: unknown): ThemePreset | undefined => THEME_PRESETS.find((preset) => preset.id === id);
