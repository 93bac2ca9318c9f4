/*
 * Holds the colour adjustments with their ranges and the ready-made filters, and reduces an edit
 * to one set of numbers. An edit names its filter by id; the filter's values are scaled by its
 * strength, added to the user's own and clamped. Whether a photo needs colour work at all is then
 * judged from that sum.
 */
import { clamp } from '../base/numbers';

/**
 * `Adjust` takes its keys from this list, which works because `as const` keeps them as literals,
 * and `adjustOf` clamps to the ranges given here.
 */
export const ADJUSTMENTS = [
  { key: 'exposure', label: 'Exposição', min: -100, max: 100 },
  { key: 'brightness', label: 'Brilho', min: -100, max: 100 },
  { key: 'contrast', label: 'Contraste', min: -100, max: 100 },
  { key: 'highlights', label: 'Realces', min: -100, max: 100 },
  { key: 'shadows', label: 'Sombras', min: -100, max: 100 },
  { key: 'saturation', label: 'Saturação', min: -100, max: 100 },
  { key: 'warmth', label: 'Temperatura', min: -100, max: 100 },
  { key: 'tint', label: 'Matiz', min: -100, max: 100 },
  { key: 'fade', label: 'Desbotado', min: 0, max: 100 },
  { key: 'sharpen', label: 'Nitidez', min: 0, max: 100 },
  { key: 'vignette', label: 'Vinheta', min: 0, max: 100 },
  { key: 'grain', label: 'Granulação', min: 0, max: 100 },
] as const;

export type Adjustment = (typeof ADJUSTMENTS)[number];
export type Adjust = Record<Adjustment['key'], number>;

/** All twelve adjustments, each clamped to its range. */
export const adjustOf = (value: (key: keyof Adjust) => number): Adjust =>
  Object.fromEntries(ADJUSTMENTS.map(({ key, min, max }) => [key, clamp(value(key), min, max)])) as Adjust;

export const NO_ADJUST: Readonly<Adjust> = adjustOf(() => 0);

export interface Filter {
  id: string;
  label: string;
  adjust: Partial<Adjust>;
  /**
   * Scaled by the strength like `adjust`, but it bypasses the clamping in `adjustOf`; left out, it
   * counts as 0.
   */
  mono?: number;
  sepia?: number;
}

/**
 * The neutral filter has to stay first, since `filterOf` falls back to entry 0 for an id it
 * doesn't find.
 */
export const FILTERS: readonly Filter[] = [
  { id: 'none', label: 'Original', adjust: {} },
  { id: 'vivid', label: 'Vívido', adjust: { saturation: 40, contrast: 15, sharpen: 20 } },
  { id: 'warm', label: 'Cálido', adjust: { warmth: 35, saturation: 10, brightness: 5 } },
  { id: 'cool', label: 'Frio', adjust: { warmth: -35, saturation: 5, tint: -8 } },
  { id: 'golden', label: 'Dourado', adjust: { warmth: 50, exposure: 8, highlights: -10, vignette: 20 } },
  { id: 'mono', label: 'P&B', adjust: { contrast: 12 }, mono: 1 },
  { id: 'noir', label: 'Noir', adjust: { contrast: 45, shadows: -20, vignette: 35, grain: 20 }, mono: 1 },
  { id: 'vintage', label: 'Vintage', adjust: { warmth: 25, fade: 30, saturation: -15, vignette: 30, grain: 25 } },
  { id: 'film', label: 'Filme', adjust: { contrast: 10, saturation: -8, warmth: 8, grain: 35, fade: 10 } },
  { id: 'matte', label: 'Fosco', adjust: { fade: 45, contrast: -10, saturation: -10 } },
  {
    id: 'cinema',
    label: 'Cinema',
    adjust: { contrast: 20, warmth: 12, tint: -14, saturation: -5, shadows: 12, vignette: 25 },
  },
  { id: 'soft', label: 'Suave', adjust: { contrast: -15, brightness: 8, saturation: -5, fade: 10 } },
  {
    id: 'drama',
    label: 'Drama',
    adjust: { contrast: 40, highlights: -20, shadows: -25, saturation: 15, sharpen: 30, vignette: 20 },
  },
  { id: 'sepia', label: 'Sépia', adjust: { contrast: 5 }, sepia: 1 },
  { id: 'fade', label: 'Esmaecido', adjust: { fade: 60, brightness: 8, saturation: -25 } },
];

/** The filter of that id; "Original" for one that is not known. */
export const filterOf = (id: unknown): Filter => FILTERS.find((filter) => filter.id === id) ?? FILTERS[0]!;

/** Dormant: the editor lists the filters themselves. */
export const filterLabel = (id: string): string => filterOf(id).label;

/** The part of an edit that changes colours. */
export interface ColorEdit {
  filter: string;
  /** The filter's strength, from 0 to 1. */
  filterAmount: number;
  /**
   * The user's own values, which the filter's strength doesn't weaken.
   */
  adjust: Adjust;
}

export interface ColorParams extends Adjust {
  mono: number;
  sepia: number;
}

/** The filter at its strength and the user's own adjustments, added up. */
export function effectiveParams({ filter, filterAmount, adjust: own }: ColorEdit): ColorParams {
  const { adjust, mono = 0, sepia = 0 } = filterOf(filter);
  const amount = clamp(filterAmount, 0, 1);
  // Clamping comes after the addition: `vivid` at 0.5 with an own saturation of 90 gives 40 * 0.5
  // + 90 = 110, hence 100, while an own -20 cancels the filter's 20.
  return {
    ...adjustOf((key) => (adjust[key] ?? 0) * amount + (own[key] ?? 0)),
    mono: mono * amount,
    sepia: sepia * amount,
  };
}

/**
 * Rests on 0 being the neutral value of each parameter.
 */
export const hasColorWork = (params: ColorParams): boolean => Object.values(params).some((value) => value !== 0);

/**
 * `noir` at strength 0 without own adjustments needs no work, just as `none` does; the filter's id
 * alone decides nothing.
 */
export const needsColor = (edit: ColorEdit): boolean => hasColorWork(effectiveParams(edit));
