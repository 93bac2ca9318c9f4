import type { ReactNode } from 'react';
import { Linking, Platform, Text, type TextProps } from 'react-native';
import { useTheme } from './theme';

const NEW_TAB = { target: '_blank', rel: 'noopener noreferrer' };

interface Props extends Pick<TextProps, 'style'> {
  url: string;
  color?: string;
  children: ReactNode;
}

/**
 * What makes a text or a row lead to a web address; in a browser it is a real link, whose own press keeps what it stands
 * in from being pressed too.
 */
export const leadingTo = (url: string): Pick<TextProps, 'role' | 'onPress'> =>
  Platform.OS === 'web'
    ? ({ href: url, hrefAttrs: NEW_TAB, onPress: () => {} } as object)
    : { role: 'link', onPress: () => Linking.openURL(url).catch(() => {}) };

/** A web address inside a text. One that nothing opens does nothing. */
export function Link({ url, color, style, children }: Props) {
  const { prt } = useTheme();
  return (
    <Text {...leadingTo(url)} style={[{ color: color ?? prt, textDecorationLine: 'underline' }, style]}>
      {children}
    </Text>
  );
}
