/*
 * Shows the theme fonts as a wrapping row of chips that act as one radio group. The chips come
 * from `THEME_FONTS`, so a font added there appears here without a change. The component keeps no
 * choice of its own: a press reports the font through `onChange`, and the mark moves when `value`
 * changes.
 */
import { Pressable, Text, View } from 'react-native';
import { nativeFont, styles, useStyles } from '../../theme';
import { THEME_FONTS, type ThemeFont } from '../themeOptions';

const FONTS = Object.keys(THEME_FONTS) as ThemeFont[];

/** Chooses a font, each named in itself. */
export function FontChips({ value, onChange }: { value: ThemeFont; onChange(font: ThemeFont): void }) {
  const s = useStyles(makeStyles);
  return (
    <View role="radiogroup" aria-label="Fonte" style={s.fonts}>
      {FONTS.map((font) => {
        const on = font === value;
        return (
          <Pressable
            key={font}
            role="radio"
            aria-checked={on}
            onPress={() => onChange(font)}
            style={[s.font, on && s.chosen]}
          >
            <Text style={[s.name, { fontFamily: nativeFont(font) }, on && s.nameOn]}>{THEME_FONTS[font].label}</Text>
          </Pressable>
        );
      })}
    </View>
  );
}

/**
 * The chosen chip's background is `pr` with the hex digits 24 appended as alpha, about 14% opaque
 * (36 of 255). This needs `pr` to be a six-digit hex colour.
 */
const makeStyles = styles((t) => ({
  fonts: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  font: {
    justifyContent: 'center',
    minHeight: t.control,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderColor: t.bd,
    borderRadius: t.radiusSm,
    backgroundColor: t.card,
  },
  chosen: { borderColor: t.pr, backgroundColor: `${t.pr}24` },
  name: { fontSize: 14, color: t.fg },
  nameOn: { color: t.prt },
}));
