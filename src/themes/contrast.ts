import type { ThemeColor, ThemeSpec } from './themeOptions';

const INK = '#141414';
const PAPER = '#ffffff';
const READABLE = 4.5;

interface ContrastRule {
  fg: ThemeColor;
  bg: ThemeColor;
  min: number;
  label: string;
}

export interface ContrastIssue extends ContrastRule {
  ratio: number;
}

const RULES: readonly ContrastRule[] = [
  { fg: 'fg', bg: 'card', min: READABLE, label: 'Texto na conversa' },
  { fg: 'fg', bg: 'bg', min: READABLE, label: 'Texto no fundo' },
  { fg: 'fg', bg: 'sb', min: READABLE, label: 'Texto no menu' },
  { fg: 'fg', bg: 'sec', min: READABLE, label: 'Texto em botões e seleção' },
  { fg: 'mf', bg: 'card', min: READABLE, label: 'Texto secundário na conversa' },
  { fg: 'mf', bg: 'sb', min: READABLE, label: 'Texto secundário no menu' },
  { fg: 'onpr', bg: 'pr', min: READABLE, label: 'Texto do botão principal' },
  { fg: 'prt', bg: 'card', min: READABLE, label: 'Destaque como texto' },
  { fg: 'de', bg: 'card', min: READABLE, label: 'Texto de erro' },
  { fg: 'ok', bg: 'card', min: 3, label: 'Sinal de deu certo' },
  { fg: 'wa', bg: 'card', min: 3, label: 'Sinal de atenção' },
];

const channels = (color: string): number[] => [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));

/** Relative luminance as WCAG 2 defines it. */
export const luminance = (color: string): number => {
  const [r, g, b] = channels(color).map((value) => {
    const c = value / 255;
    return c <= 0.03928 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4;
  }) as [number, number, number];
  return 0.2126 * r + 0.7152 * g + 0.0722 * b;
};

export const contrastRatio = (a: string, b: string): number => {
  const [one, other] = [luminance(a), luminance(b)];
  return (Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05);
};

/** A theme's colour pairs with too little contrast, worst first. */
export const contrastIssues = ({ colors }: ThemeSpec): ContrastIssue[] =>
  RULES.map((rule) => ({ ...rule, exact: contrastRatio(colors[rule.fg], colors[rule.bg]) }))
    .filter(({ exact, min }) => exact < min)
    .map(({ exact, ...rule }) => ({ ...rule, ratio: Math.round(exact * 100) / 100 }))
    .sort((a, b) => a.ratio / a.min - b.ratio / b.min);

/** The text colour for a background. */
export const readableOn = (color: string): string =>
  contrastRatio(INK, color) >= contrastRatio(PAPER, color) ? INK : PAPER;

/** Accent colours to choose from. Dormant, like `withAccent`. */
export const ACCENT_SWATCHES = ['#ffc800', '#0d7a6c', '#ce1750', '#4f5bd5', '#c2560c', '#9b6bd6', '#39d97f'];

/** Blends two colours; `weight` is the share of `other`. */
export const mix = (color: string, other: string, weight: number): string => {
  const target = channels(other);
  const mixed = channels(color).map((value, index) => Math.round(value * (1 - weight) + target[index]! * weight));
  return `#${mixed.map((value) => value.toString(16).padStart(2, '0')).join('')}`;
};

/** The accent as a text colour, moved towards `fg` until its contrast on cards is enough. */
export const readableAccent = (accent: string, { fg, card }: Pick<ThemeSpec['colors'], 'fg' | 'card'>): string => {
  for (let step = 0; step < 20; step++) {
    const color = mix(accent, fg, step / 20);
    if (contrastRatio(color, card) >= READABLE) return color;
  }
  return fg;
};

/** The theme with another accent colour; unchanged when that is not "#rrggbb". Dormant: no screen offers it yet. */
export const withAccent = (spec: ThemeSpec, accent: string): ThemeSpec => {
  const pr = accent.toLowerCase();
  if (!/^#[0-9a-f]{6}$/.test(pr)) return spec;
  return { ...spec, colors: { ...spec.colors, pr, onpr: readableOn(pr), prt: readableAccent(pr, spec.colors) } };
};
