import { capital } from '../base/strings';
import type { ContrastIssue } from './contrast';
import type { ThemeSpec } from './themeOptions';
import { THEME_PRESETS } from './themePresets';

/** A theme while it is edited. */
export interface ThemeDraft {
  /** Of the own theme that is changed; absent for a new one. */
  id?: string;
  /** As typed. */
  name: string;
  tokens: ThemeSpec;
}

const SWATCHES_MAX = 56;

/** The colours offered for a theme: black and white, then what the ready-made themes are made of. */
export const PICKER_SWATCHES: readonly string[] = [
  ...new Set([
    '#000000',
    '#141414',
    '#ffffff',
    ...THEME_PRESETS.flatMap(({ tokens: { colors } }) =>
      (['pr', 'fg', 'bg', 'card', 'de', 'ok', 'wa'] as const).map((key) => colors[key]),
    ),
  ]),
].slice(0, SWATCHES_MAX);

/** The colour that somebody typed, with or without "#"; undefined while it is none. */
export const typedColor = (text: string): string | undefined => {
  const [, digits] = /^#?([\da-f]{6})$/i.exec(text.trim()) ?? [];
  return digits && `#${digits.toLowerCase()}`;
};

const comma = (value: number | string): string => String(value).replace('.', ',');

/** The actual and the required contrast: "3,9:1 (mín. 4,5)". */
export const contrastText = ({ ratio, min }: ContrastIssue): string =>
  `${comma(ratio.toFixed(1))}:1 (mín. ${comma(min)})`;

/** An error message with a capital letter and a full stop. */
export const sentence = (text: string): string => capital(text) + (/[.!?]$/.test(text) ? '' : '.');
