import { Pill, Pills } from '../../ui/Pill';
import { THEME_FONTS, type ThemeFont } from '../themeOptions';
import { nativeFont } from '../themeTokens';

const FONTS = Object.keys(THEME_FONTS) as ThemeFont[];

/** Chooses a font. The name of each is written in the font itself. */
export function FontChips({ value, onChange }: { value: ThemeFont; onChange(font: ThemeFont): void }) {
  return (
    <Pills role="radiogroup" aria-label="Fonte">
      {FONTS.map((font) => (
        <Pill
          key={font}
          radio
          label={THEME_FONTS[font].label}
          fontFamily={nativeFont(font)}
          on={font === value}
          onPress={() => onChange(font)}
        />
      ))}
    </Pills>
  );
}
