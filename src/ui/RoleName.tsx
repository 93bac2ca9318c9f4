import { type StyleProp, Text, type TextStyle } from 'react-native';
import { roleSymbol } from '../text/modes';
import { MONO, type ThemeTokens } from './theme';

const ROLE_COLOR = new Map([
  ['~', '#b27411'],
  ['&', '#8a5cc4'],
  ['%', '#4d79c7'],
]);

export const roleColor = (symbol: string, t: ThemeTokens): string =>
  symbol === '@' ? t.prt : (ROLE_COLOR.get(symbol) ?? t.mf);

interface Props {
  power: number;
  name: string;
  style?: StyleProp<TextStyle>;
  t: ThemeTokens;
}

/** A name behind the sign of the role that its power level gives. */
export function RoleName({ power, name, style, t }: Props) {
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
