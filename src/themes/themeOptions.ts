/** The colours of a theme, with what each one is for. */
export const THEME_COLOR_LABEL = {
  bg: 'Fundo',
  card: 'Fundo da conversa e cartões',
  sb: 'Fundo do menu',
  fg: 'Texto (frente)',
  mf: 'Texto secundário',
  bd: 'Bordas',
  sec: 'Fundo de botões e seleção',
  pr: 'Destaque',
  onpr: 'Texto sobre o destaque',
  prt: 'Destaque como texto',
  ok: 'Deu certo',
  wa: 'Atenção',
  de: 'Erro e contadores',
};

/**
 * Derived from the labels, so a new colour starts there and the compiler then asks for it wherever
 * a full ThemeColors is built by hand.
 */
export type ThemeColor = keyof typeof THEME_COLOR_LABEL;
export type ThemeColors = Record<ThemeColor, string>;

/**
 * The order is that of the labels above, and the presets rely on it: their colour strings are
 * matched to these keys by position. Moving a label would recolour every preset. The cast is
 * needed because `Object.keys` returns plain strings.
 */
export const THEME_COLOR_KEYS = Object.keys(THEME_COLOR_LABEL) as ThemeColor[];

/**
 * Each colour key stands in exactly one group. The compiler doesn't check that, so a new colour
 * has to be added here by hand.
 */
export const THEME_COLOR_GROUPS: readonly { label: string; keys: ThemeColor[] }[] = [
  { label: 'Fundo', keys: ['bg', 'card', 'sb', 'sec', 'bd'] },
  { label: 'Frente', keys: ['fg', 'mf'] },
  { label: 'Destaque', keys: ['pr', 'onpr', 'prt'] },
  { label: 'Estados', keys: ['ok', 'wa', 'de'] },
];

export interface FontOption {
  label: string;
  /** CSS families, in order. */
  web: string;
  /** The font family on a phone. Absent for the system's font, and for the one that the app brings. */
  native?: string;
  /**
   * True for the two fixed-width families.
   */
  mono: boolean;
}

export type ThemeFont = 'inter' | 'sistema' | 'arial' | 'verdana' | 'tahoma' | 'georgia' | 'codigo' | 'consolas';

/**
 * Keys are the values that a spec holds in `font` and `mono`. `web` goes unchanged into a CSS
 * variable, so it must stay a valid family list.
 */
export const THEME_FONTS: Record<ThemeFont, FontOption> = {
  inter: {
    label: 'Inter (padrão)',
    web: 'Inter Variable, Inter, Segoe UI Variable, Segoe UI, system-ui, -apple-system, Helvetica Neue, sans-serif',
    mono: false,
  },
  sistema: {
    label: 'Do sistema',
    web: 'system-ui, -apple-system, Segoe UI, Roboto, Helvetica Neue, sans-serif',
    mono: false,
  },
  arial: {
    label: 'Arial',
    web: 'Arial, Helvetica Neue, Helvetica, sans-serif',
    native: 'sans-serif',
    mono: false,
  },
  verdana: {
    label: 'Verdana (leitura fácil)',
    web: 'Verdana, DejaVu Sans, Geneva, sans-serif',
    native: 'Verdana',
    mono: false,
  },
  tahoma: {
    label: 'Tahoma (clássica do mIRC)',
    web: 'Tahoma, Verdana, Segoe UI, sans-serif',
    native: 'sans-serif',
    mono: false,
  },
  georgia: {
    label: 'Georgia (com serifa)',
    web: 'Georgia, Times New Roman, serif',
    native: 'serif',
    mono: false,
  },
  codigo: {
    label: 'Código (JetBrains / Cascadia Mono)',
    web: 'JetBrains Mono, Cascadia Mono, Cascadia Code, SF Mono, ui-monospace, Menlo, Consolas, monospace',
    native: 'monospace',
    mono: true,
  },
  consolas: {
    label: 'Consolas (código clássico)',
    web: 'Consolas, Lucida Console, Courier New, monospace',
    native: 'monospace',
    mono: true,
  },
};

/**
 * In these tables the keys are what a theme holds and the values are what is shown. Rewording a
 * value is harmless; renaming a key invalidates themes that use it.
 */
export const THEME_DENSITY_LABEL = { confortavel: 'Confortável', normal: 'Normal', compacta: 'Compacta' };
export const THEME_CONTROLS_LABEL = { p: 'Pequenos', m: 'Médios', g: 'Grandes' };
export const THEME_ICONS_LABEL = { linha: 'Linha', fina: 'Fina', grossa: 'Grossa', reta: 'Reta (cantos vivos)' };
/** The pattern behind a conversation. */
export const THEME_CHATBG_LABEL = { liso: 'Liso', pontos: 'Pontos', grade: 'Grade', listras: 'Listras' };

export const TEXT_SIZE_MIN = 12;
export const TEXT_SIZE_MAX = 20;
/**
 * Inclusive: 20 is allowed, and 99 is refused with "cantos: de 0 a 20".
 */
export const RADIUS_MAX = 20;

/** All that decides how the app looks. */
export interface ThemeSpec {
  scheme: 'light' | 'dark';
  /** Each "#rrggbb", in lower case. */
  colors: ThemeColors;
  font: ThemeFont;
  /**
   * Takes any ThemeFont, just as `font` does; "irc" uses the code font for both.
   */
  mono: ThemeFont;
  /**
   * In pixels on the web; the theme preview draws messages half a unit larger.
   */
  textSize: number;
  density: keyof typeof THEME_DENSITY_LABEL;
  controls: keyof typeof THEME_CONTROLS_LABEL;
  /**
   * The base for other corners: the small radius is 0.7 of it, and a bubble's is 4 more, up to 22.
   */
  radius: number;
  icons: keyof typeof THEME_ICONS_LABEL;
  chatBg: keyof typeof THEME_CHATBG_LABEL;
}
