/*
 * Draws a name on one line, after a small coloured sign if `roleSymbol` gives one for the power
 * level; the theme comes in as a prop, not from a hook.
 */
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { roleSymbol } from '../text/modeTable';
import { MONO, type ThemeTokens } from '../themes/themeTokens';
import { roleColor } from './roleColor';

interface Props {
  power: number;
  name: string;
  style?: StyleProp<TextStyle>;
  t: ThemeTokens;
}

/** A name after its role's IRC sign (`~ & @ % +`), which follows from the power level. */
export function RoleName({ power, name, style, t }: Props) {
  // An empty result draws neither the sign nor the space after it.
  const symbol = roleSymbol(power);
  return (
    <Text numberOfLines={1} style={style}>
      {!!symbol && (
        <Text style={{ fontFamily: MONO, fontSize: 12, fontWeight: '700', color: roleColor(symbol, t) }}>
          {symbol}{' '}
        </Text>
      )}
      {name}
    </Text>
  );
}
