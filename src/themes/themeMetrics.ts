/*
 * Translates a theme's named options into numbers and CSS. `themeMetrics` looks up sizes, spacing
 * and icon strokes and derives the small radius; `themeCssVars` builds on it and adds colours,
 * fonts and text size. Both are pure functions of the spec and don't check its ranges.
 */
import { readableOn } from './contrast';
import { THEME_COLOR_KEYS, THEME_FONTS, type ThemeSpec } from './themeOptions';

/**
 * Indexed by the spec's `controls`; every size needs all three heights, since the row is spread
 * into the metrics as it is.
 */
const CONTROLS = {
  p: { control: 34, controlSm: 28, iconButton: 30 },
  m: { control: 40, controlSm: 32, iconButton: 34 },
  g: { control: 46, controlSm: 38, iconButton: 40 },
};

/**
 * Multiplied into a base distance: a gap of 6 becomes 7.5, 6 or 4.5 before the caller rounds it.
 */
const SPACE = { confortavel: 1.25, normal: 1, compacta: 0.75 };

interface IconStroke {
  iconStroke: number;
  iconCap: 'round' | 'square';
  iconJoin: 'round' | 'miter';
}

/**
 * The Record type demands an entry for each icon style, so a new style without a stroke doesn't
 * compile.
 */
const ICONS: Record<ThemeSpec['icons'], IconStroke> = {
  linha: { iconStroke: 2, iconCap: 'round', iconJoin: 'round' },
  fina: { iconStroke: 1.5, iconCap: 'round', iconJoin: 'round' },
  grossa: { iconStroke: 2.6, iconCap: 'round', iconJoin: 'round' },
  reta: { iconStroke: 2, iconCap: 'square', iconJoin: 'miter' },
};

export interface ThemeMetrics extends IconStroke {
  /** Heights of controls, of small controls and of icon buttons. */
  control: number;
  controlSm: number;
  iconButton: number;
  /** Factor for vertical spacing and gaps. */
  space: number;
  radius: number;
  /**
   * Seven tenths of `radius`, rounded: 14 gives 9.8 and so 10, 3 gives 2.1 and so 2.
   */
  radiusSm: number;
}

export const themeMetrics = ({ controls, density, radius, icons }: ThemeSpec): ThemeMetrics => ({
  ...CONTROLS[controls],
  space: SPACE[density],
  radius,
  radiusSm: Math.round(radius * 0.7),
  ...ICONS[icons],
});

/** The corner radius of a message's bubble. */
export const bubbleR = ({ radius }: Pick<ThemeMetrics, 'radius'>): number => Math.min(22, radius + 4);

/** The theme as CSS custom properties. */
export const themeCssVars = (spec: ThemeSpec): Record<string, string> => {
  // Lengths get "px" below, while the spacing factor and the stroke width stay bare numbers.
  const size = themeMetrics(spec);
  return {
    ...Object.fromEntries(THEME_COLOR_KEYS.map((key) => [`--${key}`, spec.colors[key]])),
    '--onde': readableOn(spec.colors.de),
    '--sans': THEME_FONTS[spec.font].web,
    '--mono': THEME_FONTS[spec.mono].web,
    '--fs': `${spec.textSize}px`,
    '--r': `${size.radius}px`,
    '--r-sm': `${size.radiusSm}px`,
    '--ctl': `${size.control}px`,
    '--ctl-sm': `${size.controlSm}px`,
    '--ib': `${size.iconButton}px`,
    '--sp': String(size.space),
    '--ico-w': String(size.iconStroke),
    '--ico-cap': size.iconCap,
    '--ico-join': size.iconJoin,
    'color-scheme': spec.scheme,
  };
};

/** The pattern behind a conversation as a CSS background. Dormant: `ChatPattern` draws it. */
export const chatBackgroundCss = ({ chatBg, colors: { bd } }: ThemeSpec): string =>
  ({
    liso: 'none',
    pontos: `radial-gradient(circle, ${bd} 1px, transparent 1px) 0 0 / 18px 18px`,
    grade: `linear-gradient(${bd} 1px, transparent 1px) 0 0 / 24px 24px, linear-gradient(90deg, ${bd} 1px, transparent 1px) 0 0 / 24px 24px`,
    listras: `repeating-linear-gradient(transparent 0 27px, ${bd} 27px 28px)`,
  })[chatBg];
